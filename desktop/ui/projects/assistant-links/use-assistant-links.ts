/*
 * Loads a project's links from the desktop host, keeps the user's ticks beside them and writes the
 * ticks back. Each request passes through the same steps: the kind of work is set, then `take` or
 * `fail` clears it and stores the outcome. Ticks change `selection` alone; `links` change when the
 * host answers.
 */
import type { DeveloperAssistantLinks } from "@orvanta/shared/developer-assistant";
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useEffect, useEffectEvent, useState } from "react";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import type { LinkSelection, LinkTarget } from "./link-targets.ts";

/** The links of a project as the host follows them, and those that the user ticks. */
export function useAssistantLinks(project: LocalProjectSummary) {
  const [links, setLinks] = useState<DeveloperAssistantLinks>();
  // Starts with the ids in the project summary, so there are ticks before the first answer. React
  // runs this function on the first render only; later answers replace both sets.
  const [selection, setSelection] = useState<LinkSelection>(() => ({
    projectIds: new Set(project.assistantLinkedProjectIds),
    folderIds: new Set(project.assistantLinkedFolderIds),
  }));
  // Begins as "load" because the effect below reads on mount without calling `begin`. One value
  // for both kinds means that loading and saving can't be reported together.
  const [work, setWork] = useState<"load" | "save" | undefined>("load");
  const [error, setError] = useState<string>();

  // Serves loading and saving alike. The answer replaces the ticks too, so an id that the host
  // left out loses its tick.
  function take(answer: DeveloperAssistantLinks): void {
    setWork(undefined);
    setLinks(answer);
    setSelection({
      projectIds: new Set(answer.directManualProjectIds),
      folderIds: new Set(answer.directManualFolderIds),
    });
  }

  /** Everything else stays as it was. */
  function fail(failure: unknown): void {
    setWork(undefined);
    setError(translateOrvantaError(failure));
  }

  // A rejection is handled here by `fail`, which is why the callers can drop the promise.
  const read = () => window.orvantaDesktop.getDeveloperAssistantLinks(project.id).then(take, fail);
  const readFirst = useEffectEvent(read);
  useEffect(() => void readFirst(), []);

  function begin(kind: "load" | "save"): void {
    setWork(kind);
    setError(undefined);
  }

  return {
    links,
    selection,
    error,
    isLoading: work === "load",
    isSaving: work === "save",
    load(): void {
      begin("load");
      void read();
    },
    /** Only the host's answer tells what the ticks lead to. */
    tick({ kind, id }: LinkTarget, isTicked: boolean): void {
      const field = kind === "project" ? "projectIds" : "folderIds";
      setSelection((current) => {
        // State must not be changed in place, so the set is copied. Starting from `current` lets
        // several quick ticks build on each other.
        const ids = new Set(current[field]);
        if (isTicked) ids.add(id);
        else ids.delete(id);
        return { ...current, [field]: ids };
      });
    },
    /** Answers whether it went well. */
    async save(): Promise<boolean> {
      begin("save");
      // Sorted so that the order of ticking doesn't matter: ticking "b" and then "a" sends "a",
      // "b".
      const projectIds = [...selection.projectIds].sort();
      const folderIds = [...selection.folderIds].sort();
      const { orvantaDesktop: host } = window;
      try {
        take(await host.updateDeveloperAssistantLinks(project.id, projectIds, folderIds));
        return true;
      } catch (failure) {
        fail(failure);
        return false;
      }
    },
  };
}
