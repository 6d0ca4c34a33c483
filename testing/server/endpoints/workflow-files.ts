/*
 * Takes uploaded files into a store below the data folder and gives them back by id. Uploads go
 * through the store, but reading goes straight to the disk, so it depends on how the store lays
 * out a file: a folder named by its id, with `metadata.json` and `content` in it.
 */
import { readFile } from "node:fs/promises";
import path from "node:path";
import { createServerWorkflowFileStore, type WorkflowFileReference } from "orvanta";
import { ApiFailure, type Endpoint } from "../endpoint.ts";
import type { ServerState } from "../state.ts";

export const createWorkflowFile: Endpoint<WorkflowFileReference[]> = async (endpointRequest) => {
  const { request, params, query, state } = endpointRequest;
  const store = createServerWorkflowFileStore({
    rootDir: filesDir(state),
    workflowName: params.workflowName!,
  });
  // The body is the bare content of the file, so everything about it comes in the query.
  const reference = await store.createFile({
    name: query.get("fileName") ?? "",
    mimeType: query.get("mimeType") ?? undefined,
    conversationId: query.get("conversationId") ?? undefined,
    buffer: await request.arrayBuffer(),
  });
  return [reference];
};

export const readWorkflowFile: Endpoint = async ({ params, state }) => {
  const { fileId = "" } = params;
  // The id becomes part of a path, so its form is checked first: an id such as "../x" ends here
  // with a 404, and so does a missing one, which counts as "".
  if (!/^wf_[0-9a-f]{32}$/.test(fileId)) throw new ApiFailure(404, `There is no file "${fileId}".`);
  const directory = path.join(filesDir(state), fileId);
  const metadata = await readFile(path.join(directory, "metadata.json"), "utf8");
  // The type recorded with the file is sent as its content type.
  const { mimeType } = JSON.parse(metadata) as WorkflowFileReference;
  const content = await readFile(path.join(directory, "content"));
  return new Response(content, { headers: { "content-type": mimeType } });
};

function filesDir({ dataDir }: ServerState): string {
  return path.join(dataDir, "files");
}
