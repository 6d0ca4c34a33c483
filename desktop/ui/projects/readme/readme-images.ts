/** Finds the pictures of a README, which may lie nowhere but in its project. */
import { normalizeSlash, normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import { README_IMAGE_TYPES } from "@orvanta/shared/project-readme";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";

/** Undefined leaves the address as it is written, null means that there is no such picture. */
type ResolvedImage = string | null | undefined;

interface ReadmeImageSources {
  files: readonly WorkflowSourceFile[];
  /** Reads a picture of a project on this machine. */
  readLocalAsset?(path: string): Promise<{ dataUrl: string }>;
}

/** Each picture is asked for once, also one that could not be read. */
export function createProjectReadmeImageResolver({ files, readLocalAsset }: ReadmeImageSources) {
  const reads = new Map<string, Promise<ResolvedImage>>();
  return async (source: string): Promise<ResolvedImage> => {
    const path = resolveProjectReadmeAssetPath(source);
    if (!path) return path;
    const file = files.find(
      (candidate) =>
        candidate.encoding === "base64" && canonicalizeProjectFilePath(candidate.path) === path,
    );
    if (file) return createSafeImageDataUrl(path, file.content);
    if (!readLocalAsset) return null;
    const read =
      reads.get(path) ??
      readLocalAsset(path).then(
        ({ dataUrl }) => dataUrl,
        () => null,
      );
    reads.set(path, read);
    return read;
  };
}

/** The path in the project that an address means. */
function resolveProjectReadmeAssetPath(source: string): ResolvedImage {
  const address = source.trim();
  if (/^(?:$|[#/]|[a-z][a-z0-9+.-]*:)/i.test(address)) return undefined;
  try {
    const path = normalizeWorkflowFilePath(decodeURIComponent(address.replace(/[?#].*$/s, "")));
    return readMimeType(path) ? path : null;
  } catch {
    return null;
  }
}

export function canonicalizeProjectFilePath(path: string): string {
  return normalizeSlash(path).replace(/^\.\/+/, "");
}

function createSafeImageDataUrl(path: string, content: string): string | null {
  const mimeType = readMimeType(path);
  const base64 = content.replace(/\s+/g, "");
  const isSound = base64.length % 4 === 0 && /^[A-Za-z0-9+/]+={0,2}$/.test(base64);
  return mimeType && isSound ? `data:${mimeType};base64,${base64}` : null;
}

function readMimeType(path: string): string | undefined {
  const extension = /\.[^./]+$/.exec(path)?.[0].toLowerCase() ?? "";
  return README_IMAGE_TYPES.get(extension);
}
