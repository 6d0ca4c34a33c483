/** What a project says of itself, here and on its server, where colleagues may change it as well. */
import { readStoredRecord, storeText } from "@orvanta/shared/browser-storage";
import {
  createDefaultWorkflowProjectInfo,
  type WorkflowProjectInfo,
} from "@orvanta/shared/project-info";
import { isSignedInTo } from "../../model/connection/index.ts";
import { hasSameContent, keepOthersChanges } from "../../model/projects/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { readServerBinding } from "./server-binding.ts";

export interface ProjectDescription {
  name: string;
  projectInfo: WorkflowProjectInfo;
}

const STORAGE_KEY = "orvanta:project-descriptions:v1";

/**
 * By project id, the description that was last the same on both sides. It tells on which of them something has
 * changed since, also after a night.
 */
let agreed = readStoredRecord(STORAGE_KEY);

useDesktopStore.subscribe((state, before) => {
  const { workflows, connection } = state;
  if (workflows === before.workflows) return;
  const changed = workflows.flatMap(({ id, local, server }) => {
    const serverUrl = local && readServerBinding(local, state)?.serverUrl;
    if (!server || !serverUrl || !isSignedInTo(connection, serverUrl)) return [];
    const here = pickDescription(local);
    const isAgreed = hasSameContent(here, pickDescription(server));
    return isAgreed && !hasSameContent(here, agreed[id]) ? [[id, here]] : [];
  });
  if (changed.length > 0) noteAgreed(Object.fromEntries(changed));
});

function noteAgreed(descriptions: Record<string, ProjectDescription>): void {
  agreed = { ...agreed, ...descriptions };
  storeText(STORAGE_KEY, JSON.stringify(agreed));
}

/** For a clone that meets its project on the server: it says what both said when it was made. */
export function noteClone({ id, ...clone }: ProjectDescription & { id: string }): void {
  if (!Object.hasOwn(agreed, id)) noteAgreed({ [id]: pickDescription(clone) });
}

/** What is to be saved, with what has changed on the server and not here. */
export function keepColleaguesChanges(
  projectId: string,
  here: ProjectDescription,
  there: ProjectDescription,
): ProjectDescription {
  // One that was made anew there says nothing of itself yet, which takes away nothing here.
  const isDescribed = !hasSameContent(there.projectInfo, createDefaultWorkflowProjectInfo());
  const now = { name: there.name, projectInfo: (isDescribed ? there : here).projectInfo };
  const { name, projectInfo } = keepOthersChanges(agreed[projectId], pickDescription(here), now);
  const { mode } = projectInfo.platformSupport;
  // One side may have named platforms, and the other none any more.
  return {
    name,
    projectInfo: { ...projectInfo, ...(mode === "agnostic" && { platformSupport: { mode } }) },
  };
}

function pickDescription({ name, projectInfo }: ProjectDescription): ProjectDescription {
  return { name, projectInfo };
}
