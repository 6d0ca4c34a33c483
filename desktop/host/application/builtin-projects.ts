/*
 * Gives the host one shared access to the built-in projects and answers the page's requests about
 * them. Nothing is opened until the first call of `get`, whose promise then serves page, runs and
 * index check alike. Start-up calls `initialize` before any run, while the delayed index check is
 * separate and ends with `close`. State changes travel back to the page through the host.
 */
import type { HostHandlers } from "../bridge/index.ts";
import {
  configureBuiltinProjects,
  isLocalBuiltinSourceMode,
  openBuiltinProjects,
  restoreBuiltinProjects,
  type BuiltinProjects,
  type BuiltinProjectUse,
} from "../builtin-projects/index.ts";
import type { LocalProjectSummary } from "../local-projects/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** The window comes first. */
const INDEX_CHECK_DELAY_MS = 1000;

/**
 * One object serves all other projects: it holds nothing, so disposing of it repeatedly does no
 * harm.
 */
const NOTHING_NEEDED: BuiltinProjectUse = { env: {}, [Symbol.dispose]() {} };

/** The built-in projects. They are loaded when there are any, or somebody asks for them. */
export class HostBuiltinProjects {
  readonly #host: DesktopHost;
  #projects: Promise<BuiltinProjects> | undefined;
  #indexCheck: NodeJS.Timeout | undefined;

  constructor(host: DesktopHost) {
    this.#host = host;
    configureBuiltinProjects();
  }

  get(): Promise<BuiltinProjects> {
    const { options } = this.#host;
    // The promise itself is kept, not its result, so callers that come while the projects are
    // still opening don't open them twice. Settings may replace the platform and architecture, but
    // not the listener, which comes after them.
    return (this.#projects ??= openBuiltinProjects({
      ...options,
      desktopVersion: options.buildInfo.desktopVersion,
      platform: process.platform,
      arch: process.arch,
      ...options.builtinProjects,
      onStateChanged: (state) => this.#host.send("onBuiltinProjectStateChanged", state),
    }));
  }

  /** Comes before anything is run. */
  async initialize(): Promise<void> {
    const { options } = this.#host;
    if (isLocalBuiltinSourceMode(options)) await this.get();
    else await restoreBuiltinProjects(options.userDataDirectory);
  }

  /** The one look at the feed that happens by itself. */
  startIndexCheck(): void {
    // Only an explicit false turns the check off; a missing setting leaves it on.
    if (this.#host.options.builtinProjects?.isFeedAskedAtStart === false) return;
    this.#indexCheck = setTimeout(() => {
      this.get()
        .then((projects) => projects.refreshBuiltinProjects())
        .catch((error: unknown) => console.warn("[builtin-projects] refresh failed.", error));
    }, INDEX_CHECK_DELAY_MS);
  }

  /** For each process that works with a project: what it needs, until it is disposed of. */
  async prepareRun(project: LocalProjectSummary): Promise<BuiltinProjectUse> {
    return project.origin === "builtin" ? (await this.get()).prepareRun(project) : NOTHING_NEEDED;
  }

  async close(): Promise<void> {
    // The timer goes first, or it could open the projects during shutdown. If they were never
    // opened, there is nothing to wait for or close.
    clearTimeout(this.#indexCheck);
    await (await this.#projects)?.close();
  }
}

export function createBuiltinProjectHandlers({ builtinProjects }: DesktopHost) {
  return {
    listBuiltinProjects: async () => (await builtinProjects.get()).listBuiltinProjects(),
    refreshBuiltinProjects: async () => (await builtinProjects.get()).refreshBuiltinProjects(),
    installBuiltinProject: async (id) => (await builtinProjects.get()).installBuiltinProject(id),
    pauseBuiltinProjectDownload: async (id) =>
      (await builtinProjects.get()).pauseBuiltinProjectDownload(id),
    resumeBuiltinProjectDownload: async (id) =>
      (await builtinProjects.get()).resumeBuiltinProjectDownload(id),
    cancelBuiltinProjectDownload: async (id) =>
      (await builtinProjects.get()).cancelBuiltinProjectDownload(id),
    removeBuiltinProject: async (id) => (await builtinProjects.get()).removeBuiltinProject(id),
  } satisfies Partial<HostHandlers>;
}
