/** Installs projects after those that they need, each once at a time, whoever asks for it. */
import { getBuiltinProject, type BuiltinProjectCatalogEntry } from "./catalog.ts";
import { describeFailure } from "./failures.ts";
import type { BuiltinProjectSource, PreparedInstall } from "./project-source.ts";
import type { PublishedStates } from "./published-states.ts";
import type {
  BuiltinProjectDependency,
  BuiltinProjectId,
  BuiltinProjectState,
  BuiltinProjectStatus,
} from "./types.ts";
import { compareStableBuiltinVersions } from "./versions.ts";

interface InstallTask {
  result: Promise<BuiltinProjectState>;
  /** The project that has to be installed before this one goes on. */
  waitsFor?: BuiltinProjectId;
}

const USABLE: readonly BuiltinProjectStatus[] = [
  "available",
  "available_offline",
  "update_available",
];

export class InstallTasks {
  readonly #source: BuiltinProjectSource;
  readonly #states: PublishedStates;
  readonly #tasks = new Map<BuiltinProjectId, InstallTask>();
  readonly #removals = new Map<BuiltinProjectId, Promise<unknown>>();

  constructor(source: BuiltinProjectSource, states: PublishedStates) {
    this.#source = source;
    this.#states = states;
  }

  /** The outcome of an install under way. */
  find(id: BuiltinProjectId): Promise<BuiltinProjectState> | undefined {
    return this.#tasks.get(id)?.result;
  }

  async settled(): Promise<void> {
    await Promise.allSettled([...this.#tasks.values()].map(({ result }) => result));
  }

  /** An install that is asked for meanwhile begins after it. Answers whether anything was there. */
  async remove(entry: BuiltinProjectCatalogEntry): Promise<boolean> {
    const { id } = entry;
    if (this.find(id)) throw new Error(`Built-in project "${id}" is currently installing.`);
    const removal = this.#source.remove(entry);
    this.#removals.set(id, removal);
    try {
      return await removal;
    } finally {
      if (this.#removals.get(id) === removal) this.#removals.delete(id);
    }
  }

  /** The stack names those that wait for this one. */
  async install(id: string, stack: readonly BuiltinProjectId[] = []): Promise<BuiltinProjectState> {
    const entry = getBuiltinProject(id);
    const cycle = this.#findCycle(entry.id, stack);
    if (cycle) throw new Error(`Built-in project dependency cycle: ${cycle.join(" -> ")}.`);
    const running = this.find(entry.id);
    if (running) return running;

    const { promise, resolve } = Promise.withResolvers<BuiltinProjectState>();
    const task: InstallTask = { result: promise };
    // On record before anything can wait: two clicks must not download twice.
    this.#tasks.set(entry.id, task);
    resolve(this.#run(entry, task, stack).finally(() => this.#tasks.delete(entry.id)));
    return promise;
  }

  /** The ids of a chain that comes back to one of those that wait. Another install may be part of it. */
  #findCycle(
    id: BuiltinProjectId,
    stack: readonly BuiltinProjectId[],
  ): BuiltinProjectId[] | undefined {
    const chain = [...stack];
    for (
      let next: BuiltinProjectId | undefined = id;
      next;
      next = this.#tasks.get(next)?.waitsFor
    ) {
      chain.push(next);
      if (stack.includes(next)) return chain;
    }
    return undefined;
  }

  async #run(
    entry: BuiltinProjectCatalogEntry,
    task: InstallTask,
    stack: readonly BuiltinProjectId[],
  ): Promise<BuiltinProjectState> {
    let prepared: PreparedInstall;
    await this.#removals.get(entry.id)?.catch(() => {}); // Whoever removes it hears of that.
    try {
      prepared = await this.#source.prepareInstall(entry);
    } catch (error) {
      const state = await this.#states.readBuiltinProjectState(entry);
      if (state.status === "available_offline") return this.#states.publishState(state);
      return this.#publishInstallFailure(entry, error, "builtinInstallFailedDetails");
    }
    try {
      for (const dependency of prepared.dependencies) {
        await this.#provideDependency(dependency, task, [...stack, entry.id]);
      }
    } catch (error) {
      return this.#publishInstallFailure(entry, error, "builtinDependencyInstallFailedDetails");
    }
    return prepared
      .install()
      .catch((error) => this.#publishInstallFailure(entry, error, "builtinInstallFailedDetails"));
  }

  /** One that is installed and new enough is left as it is, whatever its last update has come to. */
  async #provideDependency(
    { id, minVersion }: BuiltinProjectDependency,
    task: InstallTask,
    stack: readonly BuiltinProjectId[],
  ): Promise<void> {
    const isProvided = async () => {
      const version = await this.#source.readUsableVersion(getBuiltinProject(id));
      return version !== undefined && compareStableBuiltinVersions(version, minVersion) >= 0;
    };
    if (await isProvided()) return;
    task.waitsFor = id;
    const { status, error } = await this.install(id, stack).finally(() => delete task.waitsFor);
    if (await isProvided()) return;
    if (USABLE.includes(status)) {
      throw new Error(`Built-in dependency "${id}" requires ${minVersion} or later.`);
    }
    const reason = (error ?? "installation failed").replace(/\.$/, "");
    throw new Error(`Built-in dependency "${id}" is unavailable: ${reason}.`);
  }

  async #publishInstallFailure(
    entry: BuiltinProjectCatalogEntry,
    error: unknown,
    key: "builtinInstallFailedDetails" | "builtinDependencyInstallFailedDetails",
  ): Promise<BuiltinProjectState> {
    const state = this.#source.createProjectState(entry, describeFailure(error, key));
    // What was installed before goes on working; sources are there in one version alone.
    const installedVersion =
      state.source === "installation" && (await this.#source.readUsableVersion(entry));
    return this.#states.publishState({ ...state, ...(installedVersion && { installedVersion }) });
  }
}
