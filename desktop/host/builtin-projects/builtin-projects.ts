/** The built-in projects of this process, from its start to its end. */
import path from "node:path";
import { DEVELOPER_ASSISTANT_BUILTIN_ID } from "@orvanta/shared/developer-assistant";
import { createOrvantaLocalizedError } from "@orvanta/shared/i18n";
import { BUILTIN_PROJECTS, findBuiltinProject, getBuiltinProject } from "./catalog.ts";
import { DevelopmentProjects } from "./development-projects.ts";
import type { ActiveBuiltinProjectDownload } from "./download/index.ts";
import { FeedProjects } from "./feed-projects.ts";
import { readFeedAddress } from "./feed.ts";
import { InstallTasks } from "./install-tasks.ts";
import type { BuiltinProjectOperations } from "./operations.ts";
import { isLocalBuiltinSourceMode, readBuiltinSourceRoot } from "./places.ts";
import type { BuiltinProjectSource } from "./project-source.ts";
import { PublishedStates } from "./published-states.ts";
import type { BuiltinProjectId, BuiltinProjectState } from "./types.ts";

export interface BuiltinProjectsOptions {
  userDataDirectory: string;
  /** The application's own folder. */
  appPath: string;
  isPackaged: boolean;
  env: NodeJS.ProcessEnv;
  desktopVersion: string;
  platform: string;
  arch: string;
  onStateChanged(state: BuiltinProjectState): void;
}

/** Where the programs that a run of the assistant starts are found. */
const BUILTIN_OPENCODE_ENTRY_ENV = "WORKFLOW_BUILTIN_OPENCODE_ENTRY";

const OPENCODE_ID = "opencode";

/** A process that works with the files of built-in projects. None of them are deleted before it is disposed of. */
export interface BuiltinProjectUse extends Disposable {
  /** Variables for the process. */
  env: Record<string, string>;
}

/**
 * Hands each request to one of three parts: the source, which knows where versions come from, the
 * published states, or the install tasks. What it keeps itself is which projects are in use and
 * the signal that ends downloads.
 */
export class BuiltinProjects implements BuiltinProjectOperations {
  readonly #source: BuiltinProjectSource;
  readonly #states: PublishedStates;
  readonly #installs: InstallTasks;
  /**
   * Holds one entry for each use, so the same id can stand here several times. A project counts as
   * in use until its last entry is gone.
   */
  readonly #uses: BuiltinProjectId[] = [];
  readonly #end = new AbortController();

  constructor(options: BuiltinProjectsOptions) {
    const { env, onStateChanged } = options;
    // The states and the source need each other. This closure reads `#source` only when it is
    // called, so nothing may compute a state before the next statement has assigned it.
    this.#states = new PublishedStates({
      compute: (entry) => this.#source.compute(entry),
      onStateChanged,
    });
    this.#source = isLocalBuiltinSourceMode(options)
      ? new DevelopmentProjects(readBuiltinSourceRoot(options), this.#states)
      : new FeedProjects({
          ...options,
          feedAddress: readFeedAddress(env),
          states: this.#states,
          signal: this.#end.signal,
          // Also read late, because `#installs` is built last and takes the source as an argument.
          // A source that called this in its own constructor would find it undefined.
          isInstalling: (id) => this.#installs.find(id) !== undefined,
          isInUse: (id) => this.#uses.includes(id),
        });
    this.#installs = new InstallTasks(this.#source, this.#states);
  }

  initializeBuiltinProjects(): Promise<void> {
    return this.#source.initialize();
  }

  listBuiltinProjects(): Promise<BuiltinProjectState[]> {
    // The states are read side by side but returned in catalog order. If one reading fails, the
    // whole list is rejected.
    return Promise.all(
      BUILTIN_PROJECTS.map((entry) => this.#states.readBuiltinProjectState(entry)),
    );
  }

  async refreshBuiltinProjects(): Promise<BuiltinProjectState[]> {
    await this.#source.refresh();
    const states: BuiltinProjectState[] = [];
    // One entry after the other, so the states are published in catalog order. If the refresh
    // above fails, none is published.
    for (const entry of BUILTIN_PROJECTS) {
      states.push(await this.#states.publishCurrentState(entry));
    }
    return states;
  }

  async installBuiltinProject(id: string): Promise<BuiltinProjectState> {
    return this.#installs.install(id);
  }

  async pauseBuiltinProjectDownload(id: string): Promise<BuiltinProjectState> {
    return this.#requireActiveBuiltinProjectDownload(id).pause();
  }

  async resumeBuiltinProjectDownload(id: string): Promise<BuiltinProjectState> {
    return this.#requireActiveBuiltinProjectDownload(id).resume();
  }

  async cancelBuiltinProjectDownload(id: string): Promise<BuiltinProjectState> {
    // Cancelling only aborts the download. The answer comes from the install task of the same
    // project, and the `!` relies on an active download belonging to such a task.
    this.#requireActiveBuiltinProjectDownload(id).controller.cancel();
    return this.#installs.find(getBuiltinProject(id).id)!;
  }

  async removeBuiltinProject(id: string): Promise<{ id: string; removed: boolean }> {
    const entry = getBuiltinProject(id);
    return { id, removed: await this.#installs.remove(entry) };
  }

  /** For each process that works with a project. Only built-in ones need anything. */
  async prepareRun({ builtinId }: { builtinId?: string }): Promise<BuiltinProjectUse> {
    // The assistant also claims OpenCode, because it starts that project itself. Its files must
    // stay for as long as the assistant runs.
    const ids =
      builtinId === DEVELOPER_ASSISTANT_BUILTIN_ID ? [builtinId, OPENCODE_ID] : [builtinId];
    // Ids outside the catalog vanish here: without a `builtinId` the list is `[undefined]`,
    // nothing is found and `used` is empty.
    const used = ids.flatMap((id) => findBuiltinProject(id)?.id ?? []);
    // Claimed before the first await, so that `isInUse` already holds while the environment is
    // still being worked out.
    this.#uses.push(...used);
    const end = () => {
      // Takes out one entry per id, so a second run of the same project keeps its own. `splice(0)`
      // empties `used`, which makes a second disposal do nothing. Otherwise `indexOf` could give
      // -1, and `splice(-1, 1)` would drop the last entry, which belongs to another use.
      for (const id of used.splice(0)) this.#uses.splice(this.#uses.indexOf(id), 1);
    };
    try {
      const env = await this.resolveBuiltinProjectRuntimeEnv(builtinId);
      return { env, [Symbol.dispose]: end };
    } catch (error) {
      // The caller gets nothing to dispose of when this fails, so the claim has to be given back
      // here.
      end();
      throw error;
    }
  }

  /** The assistant starts another built-in project, which it finds by this. */
  async resolveBuiltinProjectRuntimeEnv(builtinId?: string): Promise<Record<string, string>> {
    if (builtinId !== DEVELOPER_ASSISTANT_BUILTIN_ID) return {};
    const dependency = getBuiltinProject(OPENCODE_ID);
    const root = await this.#source.findRoot(dependency);
    if (root) return { [BUILTIN_OPENCODE_ENTRY_ENV]: path.join(root, "index.ts") };
    throw createOrvantaLocalizedError(
      "OpenCode is not installed. Prepare the developer assistant again.",
      {
        orvantaI18n: {
          namespace: "desktop",
          key: "builtinRuntimeDependencyMissingDetails",
          values: { dependency: dependency.name, project: getBuiltinProject(builtinId).name },
        },
      },
    );
  }

  /** Ends what is under way; the installed versions stay as they are. */
  async close(): Promise<void> {
    // Abort first, then wait: in the other order, closing would last until running downloads had
    // finished by themselves.
    this.#end.abort();
    await this.#installs.settled();
  }

  #requireActiveBuiltinProjectDownload(id: string): ActiveBuiltinProjectDownload {
    const entry = findBuiltinProject(id);
    // An unknown id and a project without a download end in the same error. With
    // `DevelopmentProjects` there is never a download, so pausing, resuming and cancelling are
    // always rejected.
    const download = entry && this.#source.findDownload(entry.id);
    if (download) return download;
    throw new Error(`Built-in project "${id}" is not currently downloading.`);
  }
}
