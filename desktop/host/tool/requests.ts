/** Something that was asked for under an id, from its preparation to its stored outcome. */
export interface ToolRequest {
  /** Blank for one that only the end of the application cancels. */
  readonly id: string;
  /** Aborted when the request is cancelled. */
  readonly signal: AbortSignal;
  cancel(): void;
  /** Set when a process works on the request. */
  hasProcess: boolean;
  /** Set when that process runs a workflow: the project's id at its start. */
  projectId?: string;
  /** Set when a run of this conversation has ended, and its process is left. */
  leftByConversation?: string;
}

/** The requests that are under way. Each can be cancelled by its id. */
export class ToolRequests {
  readonly #open = new Map<ToolRequest, Promise<unknown>>();
  #isClosed = false;

  /** Works on a request. One of the same id that is still being prepared gives way to it. */
  run<Result>(
    requestId: string | undefined,
    work: (request: ToolRequest) => Promise<Result>,
  ): Promise<Result> {
    const request = createRequest(requestId?.trim() ?? "");
    for (const earlier of this.#find(request.id)) if (!earlier.hasProcess) earlier.cancel();
    if (this.#isClosed) request.cancel();
    const result = work(request);
    this.#open.set(request, result);
    return result.finally(() => this.#open.delete(request));
  }

  isUnderWay(requestId: string): boolean {
    return this.#find(requestId).length > 0;
  }

  isProjectRunning(projectId: string): boolean {
    return [...this.#open.keys()].some((request) => request.projectId === projectId);
  }

  /** Settles when the runs of the project have ended and are stored. */
  async cancelProjectRuns(projectId: string): Promise<void> {
    const isMeant = (request: ToolRequest) => request.projectId === projectId;
    for (const request of this.#open.keys()) if (isMeant(request)) request.cancel();
    await this.awaitEnd(isMeant);
  }

  /** Settles when those of the present requests that are meant have ended, however they end. */
  async awaitEnd(isMeant: (request: ToolRequest) => boolean): Promise<void> {
    const meant = [...this.#open].filter(([request]) => isMeant(request));
    await Promise.allSettled(meant.map(([, result]) => result));
  }

  cancelOrvantaCli(requestId: string): { cancelled: boolean } {
    const requests = this.#find(requestId.trim());
    for (const request of requests) request.cancel();
    return { cancelled: requests.length > 0 };
  }

  /** Cancels everything, later requests included, and settles when all of it has ended. */
  async cancelAllOrvantaCli(): Promise<void> {
    this.#isClosed = true;
    for (const request of this.#open.keys()) request.cancel();
    await Promise.allSettled(this.#open.values());
  }

  #find(id: string): ToolRequest[] {
    if (id === "") return [];
    return [...this.#open.keys()].filter((request) => request.id === id && !request.signal.aborted);
  }
}

function createRequest(id: string): ToolRequest {
  const controller = new AbortController();
  return { id, signal: controller.signal, cancel: () => controller.abort(), hasProcess: false };
}
