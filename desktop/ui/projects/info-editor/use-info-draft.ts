import { translateDesktop } from "@orvanta/shared/i18n";
import { create } from "zustand";
import { registerUnsavedWork } from "../../kit/unsaved-work/index.ts";
import {
  hasSameContent,
  keepOthersChanges,
  type ProjectSummary,
} from "../../model/projects/index.ts";
import { readInfoDraft, type ProjectInfoDraft } from "./info-draft.ts";

interface EnteredInfo {
  /** What the project said when the user last changed something. */
  before: ProjectInfoDraft;
  entered: ProjectInfoDraft;
}

/** What the user has changed and not saved yet, by the places of the projects. */
const useEnteredInfo = create<Record<string, EnteredInfo>>()(() => ({}));

let leave: (() => Promise<void>) | undefined;

/** It stays through every look elsewhere, such as to sign in, but not when the window goes. */
useEnteredInfo.subscribe((entered) => {
  void leave?.();
  leave = undefined;
  if (Object.keys(entered).length === 0) return;
  leave = registerUnsavedWork({
    draft: {
      lostWith: "window",
      title: translateDesktop("discardProjectInfoTitle"),
      describe: (action) => translateDesktop("discardProjectInfoDescription", { action }),
    },
  });
});

/**
 * What the project says of itself, with what the user has changed of it. The rest follows the project: another
 * program may write it, and so may a new cloud app.
 */
export function useInfoDraft(
  project: ProjectSummary,
): [ProjectInfoDraft, (changed: Partial<ProjectInfoDraft>) => void] {
  useEnteredInfo((all) => all[getPlace(project)]);
  const change = (changed: Partial<ProjectInfoDraft>) => {
    const before = readInfoDraft(project);
    const entered = { ...readEnteredInfo(project), ...changed };
    // An image that the user has chosen is like nothing that is stored.
    setEnteredInfo(project, hasSameContent(entered, before) ? undefined : { before, entered });
  };
  return [readEnteredInfo(project), change];
}

/** The same at a moment when the project may be another than the one that is shown. */
export function readEnteredInfo(project: ProjectSummary): ProjectInfoDraft {
  const stored = readInfoDraft(project);
  const info = useEnteredInfo.getState()[getPlace(project)];
  return info ? keepOthersChanges(info.before, info.entered, stored) : stored;
}

/** For what is saved by now, or shall not be. */
export function forgetInfoDraft(project: ProjectSummary): void {
  setEnteredInfo(project, undefined);
}

function setEnteredInfo(project: ProjectSummary, info: EnteredInfo | undefined): void {
  const place = getPlace(project);
  const { [place]: _before, ...others } = useEnteredInfo.getState();
  useEnteredInfo.setState(info ? { ...others, [place]: info } : others, true);
}

/** A project keeps its folder when it gets another id. */
function getPlace({ id, local }: ProjectSummary): string {
  return local?.folderPath ?? id;
}
