/*
 * Finds the workflow structure behind a schedule's target and tells whether it is still loading or
 * could not be read. A local source, or a target that the desktop store already shows, is answered
 * from the store. Any other target is requested in an effect, and the answer is kept in state
 * beside the target it belongs to.
 */
import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import { useEffect, useState } from "react";
import type { ProjectSource, WorkflowStructureResult } from "../../../model/projects/index.ts";
import { apiClient, isApiSuccess } from "../../../server/index.ts";
import { useDesktopStore } from "../../../store/index.ts";

type Structure = WorkflowStructureResult["structure"];

interface TargetStructure {
  structure?: Structure;
  isLoading: boolean;
  /** Why it could not be read. The last one may still be there, but nothing runs before that is mended. */
  error?: string;
}

/** What the schedule's version consists of. The open project's own is there already; others are asked for. */
export function useTargetStructure(
  projectId: string,
  source: ProjectSource,
  target: string,
): TargetStructure {
  const shown = useDesktopStore((state) => state.structure);
  const isLoading = useDesktopStore((state) => state.structureLoading);
  const structureError = useDesktopStore((state) => state.structureError);
  // With the store at "v2", a remote target "v2" needs no request, while "v3" does. An empty
  // target never counts as shown.
  const isShown = source === "local" || (target !== "" && shown?.resolvedTarget === target);
  // The target is stored with the answer because the state outlives a switch: after going from
  // "v1" to "v2", the answer for "v1" is ignored below and loading is reported.
  const [answer, setAnswer] = useState<{ target: string } & Omit<TargetStructure, "isLoading">>();

  useEffect(() => {
    if (isShown || !target) return undefined;
    // The cleanup clears this flag, so a slow answer for an earlier target can't replace a newer
    // one. The request itself runs on.
    let isWanted = true;
    void readStructure(projectId, target).then((read) => {
      if (isWanted) setAnswer({ target, ...read });
    });
    return () => {
      isWanted = false;
    };
  }, [projectId, target, isShown]);

  if (source === "local") {
    // While the store is loading, a structure that isn't there yet is no error.
    const missing = isLoading ? undefined : i18n.t("schedule.localStructureMissing");
    const error = structureError || (shown ? undefined : missing);
    return { structure: shown?.structure, isLoading: !shown && isLoading, error };
  }
  if (!target) return { isLoading: false, error: i18n.t("schedule.noTarget") };
  // The assertion holds because the local case has returned above, so isShown can only come from a
  // match with shown.resolvedTarget.
  if (isShown) return { structure: shown!.structure, isLoading: false };
  return answer?.target === target ? { ...answer, isLoading: false } : { isLoading: true };
}

/**
 * Turns an unsuccessful answer into an error text instead of throwing, so the effect stores both
 * outcomes in the same way.
 */
async function readStructure(
  projectId: string,
  target: string,
): Promise<Omit<TargetStructure, "isLoading">> {
  const answer = await apiClient.getStructure(projectId, target);
  if (isApiSuccess(answer)) return { structure: answer.data?.structure };
  const fallback = i18n.t("schedule.entrypointsLoadFailed");
  return { error: translateOrvantaError(new Error(answer.errMessage), fallback) };
}
