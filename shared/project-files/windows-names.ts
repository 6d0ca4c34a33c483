import { OrvantaLocalizedError } from "@orvanta/shared/i18n";
import { createPortableLocalPathKey } from "@orvanta/shared/project-paths";

/** Windows opens a device in place of such a file, whatever its ending. */
const DEVICE_NAME = /^(?:con|prn|aux|nul|com[1-9¹²³]|lpt[1-9¹²³]|conin\$|conout\$) *(?:\.|$)/i;

const MAX_LENGTH = 255;

export function isWindowsDeviceName(name: string): boolean {
  return DEVICE_NAME.test(name);
}

/** Whether Windows can hold a file or folder of this name, and finds it under the same name again. */
export function isWindowsName(name: string): boolean {
  return (
    !isWindowsDeviceName(name) &&
    !/[<>:"|?*]|[. ]$/.test(name) &&
    ![...name].some((character) => character < " ") &&
    name.length <= MAX_LENGTH
  );
}

/**
 * To be called on every system before the first of the files is written. Paths have "/" between the segments.
 * Of two that differ in their case alone, Windows would keep the last.
 */
export function assertSystemCanHold(paths: readonly string[]): void {
  if (process.platform !== "win32") return;
  const namesakes = Map.groupBy(new Set(paths), createPortableLocalPathKey);
  const refused = paths.filter(
    (path) =>
      !path.split("/").every(isWindowsName) ||
      namesakes.get(createPortableLocalPathKey(path))!.length > 1,
  );
  if (refused.length === 0) return;
  const files = refused.join(", ");
  throw new OrvantaLocalizedError(
    `Windows can't store files of these names: ${files}. They need other names first.`,
    { namespace: "cli", key: "namesWindowsCannotStore", values: { files } },
  );
}
