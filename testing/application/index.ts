/** The real application for tests, on a scripted desktop and in a home of its own. */
import { mkdir, mkdtemp, realpath, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import type { TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { inspect } from "node:util";
import {
  startApplication,
  type DesktopHost,
  type StartOptions,
} from "../../desktop/host/application/index.ts";
import type { DesktopBridge, HostEvents, HostOperations } from "../../desktop/host/bridge/index.ts";
import type { LocalProjectSummary } from "../../desktop/host/local-projects/index.ts";
import type { ShellPagePort } from "../../desktop/shell/index.ts";
import {
  createScriptedShell,
  type ScriptedShell,
  type ScriptedWindow,
} from "../../desktop/shell/scripted-shell.testing.ts";

const mainScript = path.resolve(import.meta.dirname, "../../desktop/host/main.ts");
const examples = path.resolve(import.meta.dirname, "../../examples");

/** What a developer's `.env` in this repository says is not meant for tests. */
export const WITHOUT_SERVERS = {
  ORVANTA_DESKTOP_DEFAULT_SERVER_URL: "",
  ORVANTA_DESKTOP_PAGE_SERVER_URL: "",
  WORKFLOW_BUILTIN_PROJECTS_URL: "",
};

export interface TestApplication {
  home: string;
  shell: ScriptedShell;
  host: DesktopHost;
  /** Asks the host as a page would. */
  call<Name extends keyof HostOperations>(
    name: Name,
    ...args: Parameters<HostOperations[Name]>
  ): ReturnType<HostOperations[Name]>;
  /** What the page has heard so far. */
  events<Name extends keyof HostEvents>(name: Name): HostEvents[Name][];
  /** Ends it and starts it again with the same data. */
  restart(): Promise<TestApplication>;
}

export async function startTestApplication(
  t: Pick<TestContext, "after">,
  env: NodeJS.ProcessEnv = {},
  stated: Pick<StartOptions, "updates" | "builtinProjects"> = {},
): Promise<TestApplication> {
  const home = await realpath(await mkdtemp(path.join(tmpdir(), "orvanta-application-")));
  const settings = {
    PATH: process.env["PATH"],
    HOME: home,
    TMPDIR: home,
    ORVANTA_DESKTOP_USER_DATA_DIR: path.join(home, "user-data"),
    // Run processes start from the sources, which no build has to precede.
    WORKFLOW_LOCAL_SOURCE_MODE: "1",
    ...WITHOUT_SERVERS,
    ...env,
  };
  let shell: ScriptedShell;
  t.after(async () => {
    await shell.quit();
    await rm(home, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  });

  async function start(): Promise<TestApplication> {
    shell = createScriptedShell({ home });
    const host = await startApplication({
      shell,
      mainScript,
      args: [],
      env: { ...settings },
      ...stated,
    });
    if (!host) throw new Error("The application did not start.");
    const window = shell.windows[0]!;
    const bridge = await installBridge(window);
    return {
      home,
      shell,
      host,
      call: (name, ...args) => (bridge[name] as (...args: unknown[]) => never)(...args),
      events: (name) =>
        window.sent.filter(({ event }) => event === name).map(({ payload }) => payload as never),
      async restart() {
        await shell.quit();
        return start();
      },
    };
  }
  return start();
}

/** Waits until the page has heard this of a run. One that ends before would be waited for without end. */
export async function untilHeard(
  { events }: TestApplication,
  run: Promise<unknown>,
  isMeant: (heard: HostEvents["onLocalProjectRuntimeEvent"]) => boolean,
): Promise<void> {
  let end: string | undefined;
  const noteEnd = (outcome: unknown) => (end = inspect(outcome));
  run.then(noteEnd, noteEnd);
  while (!events("onLocalProjectRuntimeEvent").some(isMeant)) {
    if (end !== undefined) throw new Error(`The run has ended before: ${end}`);
    await pause(5);
  }
}

/** Opens an example as the user does. */
export function openExample(
  application: TestApplication,
  name: string,
): Promise<LocalProjectSummary> {
  return openProject(application, path.join(examples, name));
}

/** Opens a new project whose one workflow does what the given lines say. */
export async function openNewProject(
  application: TestApplication,
  lines: string,
): Promise<LocalProjectSummary> {
  const folder = path.join(application.home, crypto.randomUUID());
  await mkdir(folder);
  const packageJson = {
    id: "",
    name: "Test",
    version: "1.0.0",
    devDependencies: { orvanta: application.host.options.buildInfo.coreVersion },
  };
  await writeFile(path.join(folder, "package.json"), JSON.stringify(packageJson));
  await writeFile(
    path.join(folder, "index.ts"),
    `const main = workflow.defineWorkflow({
      name: "main",
      run: async (args, context) => {
        ${lines}
        return { errCode: 0, errMessage: "" };
      },
    });
    export const executor = workflow.defineExecutor({
      projectType: "workflow",
      defaultEntrypoint: "main",
      entrypoints: [workflow.defineEntrypoint({ id: "main", title: "Main", workflow: main, createInput: ({ args }) => args })],
    });`,
  );
  return openProject(application, folder);
}

async function openProject(
  { shell, call }: TestApplication,
  folder: string,
): Promise<LocalProjectSummary> {
  shell.picks.push([folder]);
  const opened = await call("importLocalProjectFolder");
  if (!opened) throw new Error("The picker was closed.");
  return opened.project;
}

/** The bridge as a page of the application finds it, for tests of the page's own code. */
export async function openTestBridge({ shell }: TestApplication): Promise<DesktopBridge> {
  const window = shell.windows[0]!;
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  const { send } = window;
  window.send = (event, payload) => {
    send(event, payload);
    for (const listener of listeners.get(event) ?? []) listener(payload);
  };
  return installBridge(window, {
    // A page goes with its window, here its timers go on.
    call: async (operation, args) =>
      window.isClosed ? new Promise(() => {}) : window.call(operation, ...args),
    listen(event, listener) {
      const all = listeners.get(event) ?? new Set();
      listeners.set(event, all.add(listener));
      return () => void all.delete(listener);
    },
  });
}

/** Does what the browser does before a page's own scripts. */
async function installBridge(
  window: ScriptedWindow,
  ownPort: Partial<ShellPagePort> = {},
): Promise<DesktopBridge> {
  const { preload, startArguments } = await window.options.page;
  const port: ShellPagePort = {
    startArguments,
    call: (operation, args) => window.call(operation, ...args),
    send: (operation, args) => void window.call(operation, ...args),
    listen: () => () => {},
    ...ownPort,
  };
  const page = {} as { orvantaDesktop: DesktopBridge };
  new Function("window", `return ${preload}`)(page)(port);
  return page.orvantaDesktop;
}
