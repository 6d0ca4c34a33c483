/** What the runs of a project have stored: the same values and documents, seen by a person. */
import path from "node:path";
import {
  createKnowledgeDocument,
  createLocalWorkflowPersistentValueContext,
  deleteKnowledgeDocument,
  editKnowledgeDocument,
  getKnowledgeDocument,
  getLocalWorkflowKVEntry,
  listKnowledgeDocumentPage,
  listLocalWorkflowKVEntries,
  readKnowledgeDocumentLines,
  searchKnowledgeDocuments,
  type KnowledgeContext,
  type WorkflowKVStoreInput,
} from "orvanta";
import { ApiFailure, type Endpoint, type EndpointRequest } from "../endpoint.ts";

/**
 * Everything in a query is text. The options named here become numbers, so `pageSize=20` gives 20,
 * while `q=20` stays "20". A new numeric option has to be added here, or the stores get it as a
 * string.
 */
const NUMBERS = ["pageSize", "beforeLines", "afterLines", "maxMatches", "startLine", "endLine"];

/** The options of an address, as the stores take them. */
function readOptions({ query }: EndpointRequest): any {
  return Object.fromEntries(
    [...query].map(([name, value]) => [name, NUMBERS.includes(name) ? Number(value) : value]),
  );
}

/**
 * Has to be the folder that `changePersistentValue` opens, or these endpoints would show other
 * data than the runs have written.
 */
const readRoot = ({ state }: EndpointRequest) => path.join(state.dataDir, "values");

/**
 * The address calls the search text `q`, the store `query`. It is taken out of the options so that
 * it is passed on under the one name only.
 */
export const listKeyValues: Endpoint = (context) => {
  const { q: query, ...options } = readOptions(context);
  const workflowName = context.params["workflowId"];
  // The project and the folder come after the spread options, so a `workflowName` or `rootDir` in
  // the query can't replace them.
  return listLocalWorkflowKVEntries({
    ...options,
    query,
    workflowName,
    rootDir: readRoot(context),
  });
};

/**
 * The query names the entry, its `key` included, but the project comes from the path. An entry
 * that isn't found becomes a 404 that repeats the key.
 */
export const readKeyValue: Endpoint = async (context) => {
  const entry = { ...readOptions(context), workflowName: context.params["workflowId"] };
  const found = await getLocalWorkflowKVEntry({
    ...(entry as WorkflowKVStoreInput),
    rootDir: readRoot(context),
  });
  if (!found) throw new ApiFailure(404, `There is no value "${entry.key}".`);
  return found;
};

/**
 * Binds the knowledge functions to the project in the path. Each endpoint below builds this
 * context anew for its request, so none is shared between projects.
 */
function openKnowledge(context: EndpointRequest): KnowledgeContext {
  const workflowName = context.params["workflowId"]!;
  const rootDir = readRoot(context);
  return { persistentValue: createLocalWorkflowPersistentValueContext({ rootDir, workflowName }) };
}

export const listKnowledge: Endpoint = (context) =>
  listKnowledgeDocumentPage(openKnowledge(context), readOptions(context));

export const searchKnowledge: Endpoint = (context) => {
  const { q: query, ...options } = readOptions(context);
  return searchKnowledgeDocuments(openKnowledge(context), { ...options, query });
};

export const readKnowledge: Endpoint = async (context) => {
  const { documentId } = context.params;
  const document = await getKnowledgeDocument(openKnowledge(context), documentId!);
  // The lookup gives something falsy for an unknown id; without this check the request would
  // succeed with an empty answer.
  if (!document) throw new ApiFailure(404, `There is no document "${documentId}".`);
  return document;
};

/**
 * `startLine` and `endLine` arrive as numbers through `readOptions`. The document of the path wins
 * over a `documentId` in the query, since it is set last.
 */
export const readKnowledgeLines: Endpoint = (context) =>
  readKnowledgeDocumentLines(openKnowledge(context), {
    ...readOptions(context),
    documentId: context.params["documentId"],
  });

export const createKnowledge: Endpoint = async (context) =>
  summarize(context, await createKnowledgeDocument(openKnowledge(context), await read(context)));

/**
 * The id is set after the body is spread, so the path decides which document changes, even if the
 * body has an `id`.
 */
export const editKnowledge: Endpoint = async (context) => {
  const change = { ...(await read(context)), id: context.params["documentId"]! };
  return summarize(context, await editKnowledgeDocument(openKnowledge(context), change));
};

export const deleteKnowledge: Endpoint = (context) =>
  deleteKnowledgeDocument(openKnowledge(context), context.params["documentId"]!);

async function read({ request }: EndpointRequest): Promise<any> {
  return request.json();
}

/** Whoever has sent the text needn't get it back. */
function summarize(
  { query }: EndpointRequest,
  { markdown, ...summary }: Awaited<ReturnType<typeof createKnowledgeDocument>>,
) {
  // The full text is split off in the parameters, so a summary can't contain it by accident. With
  // `?response=summary`, a text of 1000 characters comes back as its first 160.
  return query.get("response") === "summary"
    ? { ...summary, markdownPreview: markdown.slice(0, 160) }
    : { ...summary, markdown };
}
