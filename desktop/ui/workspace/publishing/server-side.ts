/** What the server knows of the project that is to be published: its last version, and whose data it reads. */
import { OrvantaLocalizedError, type MessageKey } from "@orvanta/shared/i18n";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { useEffect, useState } from "react";
import { isWorkflowMissingResponse } from "../../model/projects/index.ts";
import { readWorkflowVersionExecutionTargets } from "../../model/publishing/index.ts";
import {
  apiClient,
  isApiSuccess,
  type ApiResponse,
  type ProjectDependencyStatus,
} from "../../server/index.ts";
import { readServerSide } from "../../store/index.ts";
import type { PreviousPublishSettings } from "./release-plan.ts";

interface ProjectQuestion {
  projectId: string;
  /** Whoever has signed in since is answered anew. */
  apiKey: string;
  /** Whether the project reads data of others. */
  readsOthers: boolean;
}

export async function readDependencyStatus({
  projectId,
  readsOthers,
  isOnServer,
}: ProjectQuestion & {
  /** Without a side on the server there is nothing to ask. */
  isOnServer: boolean;
}): Promise<ProjectDependencyStatus[]> {
  if (!isOnServer || !readsOthers) return [];
  const answer = await apiClient.getProjectDependencies(projectId, "draft");
  // There is no draft yet.
  if (answer.errCode === 404) return [];
  return readData(answer, "dependencyStatusLoadFailed").dependencies;
}

export async function readPreviousSettings({
  projectId,
  projectType,
  readsOthers,
}: ProjectQuestion & { projectType: WorkflowProjectType }): Promise<
  PreviousPublishSettings | undefined
> {
  const answer = await readServerSide(projectId);
  // It was removed there. Publishing it makes a new one.
  if (isWorkflowMissingResponse(answer, projectId)) return undefined;
  const { latest, versions } = readData(answer, "previousPublishSettingsLoadFailed");
  if (!latest) return undefined;
  const entry = versions.find(({ version }) => version === latest);
  if (!entry) throw createError("previousPublishedVersionMissing", { version: latest });
  const { sourceMode = "bundled", executionTargets } = entry;
  const locks = readsOthers
    ? readData(
        await apiClient.getProjectDependencies(projectId, latest),
        "previousPublishDependenciesLoadFailed",
      ).dependencies
    : [];
  return {
    version: latest,
    sourceMode,
    executionTargets: readWorkflowVersionExecutionTargets(
      executionTargets,
      sourceMode,
      projectType,
    ),
    dependencies: locks.map(({ dependency }) => dependency),
  };
}

function readData<Data>(answer: ApiResponse<Data>, fallback: MessageKey<"desktop">): Data {
  const { errMessage, data } = answer;
  if (isApiSuccess(answer) && data) return data;
  throw errMessage ? new Error(errMessage) : createError(fallback);
}

function createError(key: MessageKey<"desktop">, values?: Record<string, string>): Error {
  return new OrvantaLocalizedError(key, { namespace: "desktop", key, values });
}

interface Reading<Value> {
  isLoading: boolean;
  value?: Value;
  error?: unknown;
}

/** Reads again whenever the question is another one; the answers to earlier ones are dropped. */
export function useReading<Question, Value>(
  question: Question,
  read: (question: Question) => Promise<Value>,
): Reading<Value> {
  const [answer, setAnswer] = useState<{ question: Question; value?: Value; error?: unknown }>();
  useEffect(() => {
    let isWanted = true;
    const show = (outcome: { value?: Value; error?: unknown }) => {
      if (isWanted) setAnswer({ question, ...outcome });
    };
    read(question).then(
      (value) => show({ value }),
      (error: unknown) => show({ error }),
    );
    return () => {
      isWanted = false;
    };
  }, [question, read]);
  if (answer?.question !== question) return { isLoading: true };
  return { isLoading: false, value: answer.value, error: answer.error };
}
