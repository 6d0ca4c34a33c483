import { existsSync } from "node:fs";
import {
  configureBuiltinProjectRegistrationTypes,
  type LocalProjectSummary,
} from "../local-projects/index.ts";
import type { DesktopBuildInfo } from "../runtime-paths/index.ts";
import type {
  BuiltinProjects,
  BuiltinProjectsOptions,
  BuiltinProjectUse,
} from "./builtin-projects.ts";
import { BUILTIN_PROJECTS, registrationOptions } from "./catalog.ts";
import { isLocalBuiltinSourceMode, resolveBuiltinProjectsRoot } from "./places.ts";
import type { BuiltinProjectState } from "./types.ts";

/** The window comes first. */
const INDEX_CHECK_DELAY_MS = 1000;

const NOTHING_NEEDED: BuiltinProjectUse = { env: {}, [Symbol.dispose]() {} };

/** What a test says, in place of what is found here. */
export interface BuiltinProjectSettings extends Partial<
  Pick<BuiltinProjectsOptions, "platform" | "arch" | "desktopVersion">
> {
  /** False where only the test asks the feed: on a busy machine, the start would do so at any moment. */
  isFeedAskedAtStart?: boolean;
}

/** What built-in projects need of the application. */
export interface BuiltinProjectHost {
  readonly options: Pick<
    BuiltinProjectsOptions,
    "userDataDirectory" | "appPath" | "isPackaged" | "env"
  > & {
    buildInfo: DesktopBuildInfo;
    builtinProjects?: BuiltinProjectSettings;
  };
  /** Tells the page. */
  send(event: "onBuiltinProjectStateChanged", payload: BuiltinProjectState): void;
}

/** The built-in projects. They are loaded when there are any, or somebody asks for them. */
export class HostBuiltinProjects {
  readonly #host: BuiltinProjectHost;
  #projects: Promise<BuiltinProjects> | undefined;
  #indexCheck: NodeJS.Timeout | undefined;

  constructor(host: BuiltinProjectHost) {
    this.#host = host;
    // Comes before the first look at the registry: what the catalog says of a project holds over its files.
    configureBuiltinProjectRegistrationTypes(BUILTIN_PROJECTS.map(registrationOptions));
  }

  get(): Promise<BuiltinProjects> {
    const { options } = this.#host;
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
    clearTimeout(this.#indexCheck);
    await (await this.#projects)?.close();
  }
}

/** What the last process has left half installed is put in order. */
async function restoreBuiltinProjects(userDataDirectory: string): Promise<void> {
  if (!existsSync(resolveBuiltinProjectsRoot(userDataDirectory))) return;
  const { restoreInterruptedInstalls } = await import("./interrupted-installs.ts");
  await restoreInterruptedInstalls(userDataDirectory);
}

export async function openBuiltinProjects(
  options: BuiltinProjectsOptions,
): Promise<BuiltinProjects> {
  const { BuiltinProjects } = await import("./builtin-projects.ts");
  const projects = new BuiltinProjects(options);
  await projects.initializeBuiltinProjects();
  return projects;
}
