import { translateDesktop } from "@orvanta/shared/i18n";
import { create } from "zustand";
import { registerUnsavedWork } from "../../kit/unsaved-work/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { readInfoDraft, type ProjectInfoDraft } from "./info-draft.ts";

type EnteredInfo = Partial<ProjectInfoDraft>;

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
): [ProjectInfoDraft, (changed: EnteredInfo) => void] {
  const place = getPlace(project);
  const entered = useEnteredInfo((all) => all[place]);
  const change = (changed: EnteredInfo) => {
    const stored = readInfoDraft(project);
    const all = useEnteredInfo.getState();
    const changes = Object.entries({ ...all[place], ...changed }).filter(
      ([field, value]) => !isSame(value, stored[field as keyof ProjectInfoDraft]),
    );
    setEnteredInfo(place, Object.fromEntries(changes));
  };
  return [{ ...readInfoDraft(project), ...entered }, change];
}

/** The same at a moment when the project may be another than the one that is shown. */
export function readEnteredInfo(project: ProjectSummary): ProjectInfoDraft {
  return { ...readInfoDraft(project), ...useEnteredInfo.getState()[getPlace(project)] };
}

/** For what is saved by now, or shall not be. */
export function forgetInfoDraft(project: ProjectSummary): void {
  setEnteredInfo(getPlace(project), {});
}

function setEnteredInfo(place: string, entered: EnteredInfo): void {
  const { [place]: _before, ...others } = useEnteredInfo.getState();
  const isEmpty = Object.keys(entered).length === 0;
  useEnteredInfo.setState(isEmpty ? others : { ...others, [place]: entered }, true);
}

/** An image that the user has chosen is like nothing that is stored. */
function isSame(value: unknown, stored: unknown): boolean {
  return JSON.stringify(value) === JSON.stringify(stored);
}

/** A project keeps its folder when it gets another id. */
function getPlace({ id, local }: ProjectSummary): string {
  return local?.folderPath ?? id;
}
