import { readOrvantaI18nDescriptor, translateDesktop } from "@orvanta/shared/i18n";
import type { EditedTextFile } from "../../../host/local-projects/types.ts";
import { requestDesktopConfirm } from "../../kit/question/index.ts";

/**
 * Saves, and where another program has changed the same files meanwhile, once more over its texts if the user
 * wants that. Otherwise it fails as the first attempt did.
 */
export async function saveOrOverwrite<Result>(
  files: EditedTextFile[],
  save: (files: EditedTextFile[]) => Promise<Result>,
): Promise<Result> {
  try {
    return await save(files);
  } catch (error) {
    const reason = readOrvantaI18nDescriptor(error);
    if (reason?.key !== "filesChangedByOthers") throw error;
    if (!(await confirmOverwriting(String(reason.values?.["files"])))) throw error;
    return save(files.map(({ path, content }) => ({ path, content })));
  }
}

/** `names` tells of what somebody else has changed since the user began to edit it. */
export function confirmOverwriting(names: string): Promise<boolean> {
  return requestDesktopConfirm({
    tone: "danger",
    title: translateDesktop("overwriteOthersChangesTitle"),
    description: translateDesktop("overwriteOthersChangesDescription", { files: names }),
    confirmLabel: translateDesktop("confirmOverwrite"),
    cancelLabel: translateDesktop("keepEditing"),
  });
}
