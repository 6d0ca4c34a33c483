/*
 * Finds the application's icons by trying several `build` folders in order and taking the first
 * that holds the file. Where none does, the result is undefined.
 */
import { existsSync } from "node:fs";
import path from "node:path";

interface BrandAssetPlaces {
  /** The folder of the host's own script. */
  dirname: string;
  appPath?: string;
  resourcesPath?: string;
}

export function createBrandAssetPathCandidates(
  fileName: string,
  { dirname, appPath, resourcesPath }: BrandAssetPlaces,
): string[] {
  // The order is the preference. From /app/desktop/host come /app/build and /build; an `appPath`
  // of /app gives /app/build once more, which the set below drops.
  const folders = [
    path.join(dirname, "..", "..", "build"),
    path.join(dirname, "..", "..", "..", "build"),
    ...[appPath, resourcesPath].flatMap((place) => (place ? [path.join(place, "build")] : [])),
  ];
  return [...new Set(folders.map((folder) => path.join(folder, fileName)))];
}

export function resolveBrandAssetPath(
  fileName: string,
  places: BrandAssetPlaces,
): string | undefined {
  return createBrandAssetPathCandidates(fileName, places).find((file) => existsSync(file));
}

export function resolveOrvantaDesktopIconPath(places: BrandAssetPlaces): string | undefined {
  return resolveBrandAssetPath("orvanta-icon.png", places);
}

export function resolveOrvantaTrayIconPath(places: BrandAssetPlaces): string | undefined {
  return resolveBrandAssetPath("orvanta-tray-template.png", places);
}
