/** Boards: their pages, what those ask for, the values that they are shown with, and word of new data. */
import { parseKanbanBridgeCall } from "@orvanta/shared/kanban-project";
import { createStreamResponse, type Endpoint, type EndpointRequest } from "../endpoint.ts";
import type { ConfigurationChange, ServerBoards } from "../projects/boards.ts";
import type { ServerState } from "../state.ts";

/** Most who start a server have no boards. */
function openBoards(state: ServerState): Promise<ServerBoards> {
  // The promise is kept, not the boards, so requests that come in while the module still loads
  // share one ServerBoards instead of making their own.
  return (state.boards ??= import("../projects/boards.ts").then(
    ({ ServerBoards }) => new ServerBoards(state),
  ));
}

export const readBoard: Endpoint = async ({ params, query, state }) =>
  (await openBoards(state)).open(params.workflowId!, query.get("target")!);

export const showBoardPage: Endpoint = async ({ request, state }) =>
  (await openBoards(state)).showPage(request.url);

export const carryOutBoardCall: Endpoint = async ({ request, params, state }) => {
  const { target, call } = (await request.json()) as { target: string; call: unknown };
  const boards = await openBoards(state);
  // The call comes from a page as unknown data, so it goes through the parser before the boards
  // see it.
  return boards.carryOut(params.workflowId!, target, parseKanbanBridgeCall(call));
};

export const followBoardData: Endpoint = async ({ params, query, state }) => {
  const boards = await openBoards(state);
  // Nothing is awaited here: the events are drawn one by one as the response's stream is read.
  const events = boards.followData(params.workflowId!, query.get("target")!);
  return createStreamResponse(writeEvents(events), "text/event-stream");
};

/**
 * Server-sent events end with a blank line. JSON.stringify escapes line breaks, so the data stays
 * on its one line: ["saved", {"n":1}] becomes "event: saved", then "data: {"n":1}", then the blank
 * line.
 */
async function* writeEvents(events: AsyncIterable<[name: string, data: unknown]>) {
  for await (const [name, data] of events) {
    yield Buffer.from(`event: ${name}\ndata: ${JSON.stringify(data)}\n\n`);
  }
}

/** An endpoint that changes the board's configurations and answers what they are then. */
function configure(
  readChange: (context: EndpointRequest, body: any) => ConfigurationChange,
): Endpoint {
  return async (context) => {
    const { request, params, query, state } = context;
    // A DELETE has no body to parse, so its target has to come from the query. Elsewhere the
    // target in the body wins over the query's.
    const body = request.method === "DELETE" ? {} : ((await request.json()) as any);
    const target = body.target ?? query.get("target");
    const boards = await openBoards(state);
    return boards.configure(params.workflowId!, target, readChange(context, body));
  };
}

export const createBoardConfiguration = configure((_context, { sourceConfigurationId }) => ({
  type: "create",
  sourceConfigurationId,
}));

/**
 * The path names the configuration. A name or values that the body leaves out reach the boards as
 * undefined.
 */
export const updateBoardConfiguration = configure(({ params }, { name, values }) => ({
  type: "update",
  id: params.configurationId!,
  name,
  values,
}));

/**
 * Here the id comes from the body, while updating and deleting take it from the path.
 */
export const selectBoardConfiguration = configure((_context, { configurationId }) => ({
  type: "select",
  id: configurationId,
}));

export const deleteBoardConfiguration = configure(({ params }) => ({
  type: "delete",
  id: params.configurationId!,
}));
