/*
 * Keeps a list of data sources for each session and one watch for each project that any list
 * names. When a watch reports a change, the project's revision is raised once and the new value
 * goes to every session source of that project. Watches are not counted: each release works out
 * from the remaining sessions which projects are still wanted and closes the rest.
 */
import type { DataSourceRevision, KanbanDataSource } from "@orvanta/shared/kanban-project";
import type { KanbanDataSourceRevision } from "./operations.ts";
import { WorkflowValuesWatch } from "./workflow-values-watch.ts";

interface KanbanKvRevisionWatcherOptions {
  /** The folder in which a project's workflows keep their values. */
  findFolder(projectId: string): Promise<string>;
  /** How often the values have changed so far, as a text. */
  readRevision(projectId: string): string;
  incrementRevision(projectId: string): string;
  onRevision(revision: KanbanDataSourceRevision): void;
}

/** Tells open boards when data that they read has changed: one watch for a project, however many read it. */
export class KanbanKvRevisionWatcher {
  readonly #options: KanbanKvRevisionWatcherOptions;
  readonly #sessions = new Map<string, readonly KanbanDataSource[]>();
  readonly #watches = new Map<string, WorkflowValuesWatch>();

  constructor(options: KanbanKvRevisionWatcherOptions) {
    this.#options = options;
  }

  /** From its answer on, every change is told. What the board read before is replaced. */
  async retainSession(
    sessionId: string,
    dataSources: readonly KanbanDataSource[],
  ): Promise<DataSourceRevision[]> {
    await this.releaseSession(sessionId);
    // The array itself marks this call. After each wait, a different array or none means that the
    // session was retained anew or released meanwhile.
    this.#sessions.set(sessionId, dataSources);
    try {
      for (const projectId of listProjects(dataSources)) {
        await this.#watch(projectId).ready;
        if (this.#sessions.get(sessionId) !== dataSources) {
          throw new Error("Workflow KV watcher was released before becoming ready.");
        }
      }
    } catch (error) {
      // Cleans up only what is still this call's own; otherwise a newer call for the same session
      // would lose its sources.
      if (this.#sessions.get(sessionId) === dataSources) await this.releaseSession(sessionId);
      throw error;
    }
    // Read after all watches are ready, so a change after this reading is told as an event and
    // none falls in between.
    return dataSources.map(({ id, projectId }) => ({
      sourceId: id,
      revision: this.#options.readRevision(projectId),
    }));
  }

  async releaseSession(sessionId: string): Promise<void> {
    this.#sessions.delete(sessionId);
    // If sessions A and B both read project P, releasing A leaves P wanted and its watch open;
    // releasing B then closes it.
    const wanted = new Set([...this.#sessions.values()].flatMap(listProjects));
    const left = [...this.#watches].filter(([projectId]) => !wanted.has(projectId));
    // Taken out before closing is awaited, so a session that arrives meanwhile gets a new watch
    // and not one that is ending.
    for (const [projectId] of left) this.#watches.delete(projectId);
    await Promise.all(left.map(([, watch]) => watch.close()));
  }

  async clear(): Promise<void> {
    const watches = [...this.#watches.values()];
    this.#sessions.clear();
    this.#watches.clear();
    await Promise.all(watches.map((watch) => watch.close()));
  }

  #watch(projectId: string): WorkflowValuesWatch {
    const current = this.#watches.get(projectId);
    if (current) return current;
    const watch = new WorkflowValuesWatch({
      findFolder: () => this.#options.findFolder(projectId),
      onChange: () => this.#tell(projectId),
    });
    // Stored before it is ready, so sessions that open at the same time wait for the same watch.
    this.#watches.set(projectId, watch);
    return watch;
  }

  #tell(projectId: string): void {
    // Raised once, outside the loops, so all boards are told the same revision.
    const revision = this.#options.incrementRevision(projectId);
    for (const [sessionId, dataSources] of this.#sessions) {
      for (const source of dataSources) {
        if (source.projectId !== projectId) continue;
        this.#options.onRevision({ sessionId, sourceId: source.id, revision });
      }
    }
  }
}

function listProjects(dataSources: readonly KanbanDataSource[]): string[] {
  return [...new Set(dataSources.map(({ projectId }) => projectId))];
}
