import { randomUUID } from "node:crypto";
import { setTimeout as pause } from "node:timers/promises";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import { packArchive } from "../archives/index.ts";
import type { ApiResponse } from "./endpoint.ts";
import type { StandInServer } from "./index.ts";

interface PublishedProject {
  name: string;
  projectType: WorkflowProjectType;
  /** By path; `package.json` is made of the fields that it adds. */
  files: Record<string, string>;
  packageJson?: object;
  /** An earlier one gets a new version. */
  id?: string;
  /** Leaves it at the draft. */
  isDraft?: boolean;
}

/** A step that is held back, or lost with a server that was changed meanwhile, must not hold a test for ever. */
const PATIENCE_MS = 60_000;

/** Puts a project onto the server, as its owner does with the command-line tool or the application. Answers its id. */
export async function publishProject(
  { url, apiKey }: Pick<StandInServer, "url" | "apiKey">,
  project: PublishedProject,
): Promise<string> {
  const { name, projectType, id = randomUUID(), isDraft = false } = project;
  const signal = AbortSignal.timeout(PATIENCE_MS);
  const ask = async <Data>(method: string, path: string, body?: string | Uint8Array) => {
    const headers = { authorization: `Bearer ${apiKey}` };
    const response = await fetch(url + path, { method, headers, body: body as BodyInit, signal });
    const { errCode, errMessage, data } = (await response.json()) as ApiResponse<Data>;
    if (errCode !== 0) throw new Error(errMessage);
    return data!;
  };
  await ask("POST", "/api/workflows", JSON.stringify({ workflowId: id, name, projectType }));

  const address = `/api/workflows/${id}`;
  const packageJson = { id, name, version: "1.0.0", orvanta: { projectType } };
  const files = {
    ...project.files,
    "package.json": JSON.stringify({ ...packageJson, ...project.packageJson }),
  };
  const archive = await packArchive(
    Object.entries(files).map(([path, text]) => [`workspace/workflow/${name}/${path}`, text]),
  );
  let job = await ask<{ jobId: string; status: string; stage: string; failureReason?: string }>(
    "POST",
    `${address}/package`,
    archive,
  );
  while (!["success", "failed"].includes(job.status)) {
    await pause(20);
    if (signal.aborted) throw new Error(`"${name}" is still ${job.status}: ${job.stage}.`);
    job = await ask("GET", `${address}/preparations/${job.jobId}`);
  }
  if (job.status === "failed") throw new Error(job.failureReason);
  if (!isDraft) await ask("POST", `${address}/publish`, "{}");
  return id;
}
