/** The connections to runs of server projects, by request. They end when somebody else signs in. */
const serverRunAbortControllers = new Map<string, AbortController>();

/** For a run that begins or goes on; what still streams for its request ends. */
export function createServerRunAbortController(requestId: string): AbortController {
  abortServerRun(requestId);
  const controller = new AbortController();
  serverRunAbortControllers.set(requestId, controller);
  return controller;
}

export function abortServerRun(requestId: string): void {
  serverRunAbortControllers.get(requestId)?.abort();
}

export function abortServerRuns(): void {
  for (const controller of serverRunAbortControllers.values()) controller.abort();
}

export function clearServerRunAbortController(
  requestId: string,
  controller: AbortController,
): void {
  if (serverRunAbortControllers.get(requestId) !== controller) return;
  serverRunAbortControllers.delete(requestId);
}
