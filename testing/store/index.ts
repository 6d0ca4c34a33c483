/** The page's store over the real host, for tests. */
import assert from "node:assert/strict";
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import type { TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import {
  openTestBridge,
  startTestApplication,
  type TestApplication,
} from "../application/index.ts";
import {
  setDesktopConfirmHandler,
  type DesktopConfirmOptions,
} from "../../desktop/ui/kit/question/index.ts";
import {
  applyLocalProjectFilesChanged,
  applyLocalWorkspaceFolderFileChanged,
  enqueueLocalRuntimeEvent,
  setConnection,
  useDesktopStore,
  type DesktopState,
} from "../../desktop/ui/store/index.ts";
import { startServer, type ServerOptions } from "../server/index.ts";

/** Far longer than anything takes here: a busy machine must not fail a test. */
const PATIENCE_MS = 30_000;

const initialState = useDesktopStore.getState();

export interface TestStore {
  application: TestApplication;
  /** What the user was asked, and what they do then; they agree unless told otherwise. */
  questions: DesktopConfirmOptions[];
  /** The operations that the host was asked for. */
  calls: string[];
  answer: () => boolean | Promise<boolean>;
  /** Holds back the answers to an operation of the host, until the function that is given back is called. */
  hold(operation: string): () => void;
  until(isReached: (state: DesktopState) => unknown): Promise<void>;
}

export async function startTestStore(
  t: Pick<TestContext, "after">,
  env?: NodeJS.ProcessEnv,
): Promise<TestStore> {
  const application = await startTestApplication(t, env);
  const bridge = await openTestBridge(application);
  const held = new Map<string, Promise<void>>();
  const orvantaDesktop = new Proxy({} as typeof bridge, {
    get(_target, name: string) {
      // Server projects can't be brought onto every system on which tests run.
      if (name === "desktopPlatform") return "macos";
      const member = bridge[name as keyof typeof bridge];
      if (typeof member !== "function" || name.startsWith("on")) return member;
      return async (...args: unknown[]) => {
        store.calls.push(name);
        const answer = await (member as (...args: unknown[]) => unknown)(...args);
        await held.get(name);
        return answer;
      };
    },
  });
  Object.assign(globalThis, { window: Object.assign(new EventTarget(), { orvantaDesktop }) });
  useDesktopStore.setState(
    { ...initialState, connection: createNextConnection(useDesktopStore.getState()) },
    true,
  );
  bridge.onLocalProjectRuntimeEvent(enqueueLocalRuntimeEvent);
  bridge.onLocalProjectFilesChanged(applyLocalProjectFilesChanged);
  bridge.onLocalWorkspaceFolderFileChanged(applyLocalWorkspaceFolderFileChanged);

  const store: TestStore = {
    application,
    questions: [],
    calls: [],
    answer: () => true,
    hold(operation) {
      const { promise, resolve } = Promise.withResolvers<void>();
      held.set(operation, promise);
      return () => {
        held.delete(operation);
        resolve();
      };
    },
    async until(isReached) {
      const end = Date.now() + PATIENCE_MS;
      while (!isReached(useDesktopStore.getState())) {
        if (Date.now() > end) {
          const state = JSON.stringify(useDesktopStore.getState(), undefined, 2);
          assert.fail(`The store never came to ${isReached}:\n${state}`);
        }
        await pause(10);
      }
    },
  };
  t.after(
    setDesktopConfirmHandler(async (question) => {
      store.questions.push(question);
      return store.answer();
    }),
  );
  return store;
}

/** Answers that an earlier test still waits for must not take the connection of this one for theirs. */
function createNextConnection({ connection }: DesktopState): DesktopState["connection"] {
  const dataCacheGeneration = connection.dataCacheGeneration + 1;
  return { ...initialState.connection, dataCacheGeneration };
}

/** The same, signed in to a server of its own. */
export async function startSignedInStore(
  t: Pick<TestContext, "after">,
  options?: ServerOptions,
): Promise<TestStore> {
  const server = await startServer(options);
  t.after(() => server.close());
  const store = await startTestStore(t, server.env);
  const user = { userId: "u", email: "ada@example.com", displayName: "Ada" };
  const { url: serverUrl, apiKey } = server;
  setConnection({ mode: "remote", serverUrl, apiKey, user, status: "connected" });
  return store;
}

/** Gives a new project the id under which it goes on, as the command-line tool does in a terminal. */
export async function givePackageId(folderPath: string): Promise<string> {
  const file = path.join(folderPath, "package.json");
  const id = crypto.randomUUID();
  await writeFile(file, (await readFile(file, "utf8")).replace('"id":""', `"id":"${id}"`));
  return id;
}
