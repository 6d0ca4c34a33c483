/*
 * Turns the file lists of patch and diff activities into one presentation shape: a title that
 * tells the number of files and a section that lists them. Both exported builders first drop the
 * entries without a usable name, then take title and rows from what remains, so a count in the
 * title agrees with the rows below it. Both end in createFilesPresentation, which sets the icon,
 * the kind and the text for an empty list.
 */
import { isRecord, readNumber } from "@orvanta/shared/json";
import { FileDiff } from "lucide-react";
import {
  listSection,
  openCodeAction,
  openCodeText,
  presentation,
  readArray,
  readString,
  type ActivityStatus,
  type OpenCodeListEntry,
  type OpenCodeOutputPresentation,
} from "../presentation/index.ts";

export function createPatchPresentation(
  { files }: Record<string, unknown>,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  const entries = readArray(files).flatMap((file) => {
    const label = readString(file);
    return label ? [{ label }] : [];
  });
  const target =
    entries.length > 0
      ? openCodeText("fileCount", { count: entries.length })
      : openCodeText("filesGeneric");
  return createFilesPresentation(
    entries,
    status,
    openCodeAction("updateFiles", status, { target }),
  );
}

export function createDiffPresentation(
  { files }: Record<string, unknown>,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  const changes = readArray(files).flatMap((change) => {
    const label = isRecord(change) ? readString(change["file"]) : undefined;
    // An entry without a file name is dropped before the sums: of a (+3 -1), b without numbers and
    // a nameless +9, two files and "(+3 -1)" remain.
    if (!isRecord(change) || !label) return [];
    const added = readNumber(change["additions"]) ?? 0;
    const removed = readNumber(change["deletions"]) ?? 0;
    return [{ label, added, removed, meta: `+${added} -${removed}` }];
  });
  const added = changes.reduce((sum, change) => sum + change.added, 0);
  const removed = changes.reduce((sum, change) => sum + change.removed, 0);
  const title = openCodeAction("changeFiles", status, {
    target: openCodeText("fileCount", { count: changes.length }),
    totals: changes.length > 0 ? ` (+${added} -${removed})` : "",
  });
  const entries = changes.map(({ label, meta }) => ({ label, meta }));
  return createFilesPresentation(entries, status, title);
}

function createFilesPresentation(
  files: OpenCodeListEntry[],
  status: ActivityStatus,
  title: string,
): OpenCodeOutputPresentation {
  const sections = files.length > 0 ? [listSection(openCodeText("labels.files"), files)] : [];
  const emptyText = openCodeText("noChangedFiles");
  return presentation(FileDiff, "patch", status, title, sections, true, emptyText);
}
