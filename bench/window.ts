/*
 * Times how long the desktop application takes from its start to the steps its user sees, and sets
 * this against an empty window of the same browser or against an application with little data.
 * Data folders are prepared by a first start that is not counted, then filled through the store
 * while no application is open. After that the variants take turns, and the middle of their times
 * is compared. The application runs as a process of its own and reports its steps as lines of
 * text.
 */
import { spawn } from "node:child_process";
import path from "node:path";
import { createInterface } from "node:readline";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { findBrowser } from "../desktop/shell/browser/find-browser.ts";
import { launchBrowser } from "../desktop/shell/browser/launch.ts";
import { LocalDesktopStore } from "../desktop/host/store/index.ts";
import { buildPage } from "../scripts/build-page.ts";
import { createConversations } from "./conversations.ts";
import { registerProjects } from "./home-page.ts";
import { middle, type Measurement } from "./measurement.ts";

const TRIES = 5;
/**
 * With the runs of each, 10,000 records, the number that is written out in the name of a row.
 */
const STORED_WORKFLOWS = 100;
const RUNS_PER_WORKFLOW = 100;
const PROJECTS = 100;
/** Of each of 30,000 messages. */
const MESSAGE_KILOBYTES = 4;

/** From the command to the start screen, to the page's first paint and to the host's first answer, against an empty app window. */
export async function measureWindow(): Promise<Measurement[]> {
  await buildPage();
  return withTemporaryFolder(async (directory) => {
    const userData = path.join(directory, "data");
    const usedData = path.join(directory, "used");
    // These two starts set up the folders; their times are dropped, so that no measured start is
    // the first in its folder.
    await openApplication(userData);
    await openApplication(usedData);
    // The application has closed its output by now. What is stored here is there for all the timed
    // starts of `used`.
    storeRuns(path.join(usedData, "orvanta.sqlite"));
    await registerProjects({ folder: directory, userData: usedData }, PROJECTS);
    const empty: number[] = [];
    const started: Record<string, number>[] = [];
    const fresh: Record<string, number>[] = [];
    const used: Record<string, number>[] = [];
    // In turns: whatever else the machine does meanwhile holds up all of them.
    for (let round = 0; round < TRIES; round += 1) {
      empty.push(await openEmptyWindow(path.join(userData, "browser")));
      started.push(await openApplication(userData, { arguments: ["--start-screen"] }));
      fresh.push(await openApplication(userData));
      used.push(await openApplication(usedData));
    }
    // `step` has to be a word that the started program prints; one that is missing in a try would
    // make the figure NaN.
    const readMiddle = (tries: Record<string, number>[], step: string) =>
      middle(tries.map((steps) => steps[step]!));
    // Serves as a value and as a base: with 400 ms for the empty window, 600 for this and 630 with
    // data, the rows show 1.5 and 1.05.
    const painted = readMiddle(fresh, "painted");
    const base = middle(empty);
    const unit = "× empty window";
    return [
      { what: "empty app window of the browser", value: base, unit: "ms" },
      {
        what: "application, start screen",
        value: readMiddle(started, "started") / base,
        unit,
        atMost: 1.35,
      },
      { what: "application, page painted", value: painted / base, unit, atMost: 1.6 },
      {
        what: "application, first answer to the page",
        value: readMiddle(fresh, "answered") / base,
        unit,
      },
      {
        what: `page painted with ${PROJECTS} projects and 10,000 stored runs, against none`,
        value: readMiddle(used, "painted") / painted,
        unit: "×",
        atMost: 1.1,
      },
      {
        what: "first answer to the page with them",
        value: readMiddle(used, "answered") / base,
        unit,
      },
    ];
  });
}

/** How much later the home page is there for somebody who has talked a lot. */
export async function measureWindowAfterManyTalks(): Promise<Measurement[]> {
  await buildPage();
  return withTemporaryFolder(async (directory) => {
    const [fresh, talkative] = [path.join(directory, "fresh"), path.join(directory, "talkative")];
    await openApplication(fresh);
    await openApplication(talkative);
    const store = new LocalDesktopStore(path.join(talkative, "orvanta.sqlite"));
    // Written after the first start and before the timed ones, and only to one of the two folders.
    store.replaceWorkflowConversations(createConversations("project", MESSAGE_KILOBYTES));
    // Closed before the application opens the same file.
    store.close();
    const times: [fresh: number, talkative: number][] = [];
    for (let round = 0; round < TRIES; round += 1) {
      const readHome = async (userData: string) => (await openApplication(userData))["home"]!;
      times.push([await readHome(fresh), await readHome(talkative)]);
    }
    // Each pair holds the fresh time first and the talkative one second: middles of 300 and 330 ms
    // give 1.1.
    const value = middle(times.map(([, time]) => time)) / middle(times.map(([time]) => time));
    // 30,000 messages of 4 kB each; the text does not follow the constant.
    const what = "home page with 120 MB of conversations, against none";
    return [{ what, value, unit: "×", atMost: 1.2 }];
  });
}

/** Starts the application once. Answers when its user sees each step. */
export async function openApplication(
  userData: string,
  { env, arguments: args = [] }: { env?: NodeJS.ProcessEnv; arguments?: string[] } = {},
): Promise<Record<string, number>> {
  // The wall clock, as the program prints times of its own: `performance.now()` counts from
  // another beginning in each process. Started at 1000, the line "painted 1450" becomes 450.
  const startedAt = Date.now();
  const program = path.join(import.meta.dirname, "fixtures", "open-window.js");
  // The data folder comes last in the environment, so that neither the caller's `env` nor the
  // surrounding one can replace it.
  const child = spawn(process.execPath, [program, ...args], {
    env: { ...process.env, ...env, ORVANTA_DESKTOP_USER_DATA_DIR: userData },
    stdio: ["ignore", "pipe", "inherit"],
  });
  const steps: Record<string, number> = {};
  // Ends when the output of the program is closed, so a caller that awaits this can start the next
  // one or write to the store.
  for await (const line of createInterface({ input: child.stdout })) {
    const [step, time] = line.split(" ");
    steps[step!] = Number(time) - startedAt;
  }
  return steps;
}

/**
 * Milliseconds from launching the browser to the first paint of a page with a single word. The
 * clock includes finding the browser, but not stopping it.
 */
async function openEmptyWindow(profileDirectory: string): Promise<number> {
  const startedAt = performance.now();
  const painted = Promise.withResolvers<void>();
  const browser = launchBrowser(
    {
      program: findBrowser(),
      profileDirectory,
      startAddress: "data:text/html,Orvanta",
      width: 1440,
      height: 900,
      headless: true,
    },
    ({ method, params }) => {
      // Lifecycle events are reported only to a session that has asked for them, so each target is
      // asked as soon as it is attached.
      if (method === "Target.attachedToTarget") {
        void browser.pipe.send("Page.enable", {}, params.sessionId);
        void browser.pipe.send(
          "Page.setLifecycleEventsEnabled",
          { enabled: true },
          params.sessionId,
        );
      }
      // Later paints change nothing, since a promise is resolved only once.
      if (method === "Page.lifecycleEvent" && params.name === "firstPaint") painted.resolve();
    },
  );
  // Makes the browser announce its targets to the listener above. `flatten` lets their sessions
  // share this one connection, told apart by the session id; the page is not held up to wait for a
  // debugger.
  await browser.pipe.send("Target.setAutoAttach", {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  });
  await painted.promise;
  const time = performance.now() - startedAt;
  await browser.stop();
  return time;
}

function storeRuns(file: string): void {
  const store = new LocalDesktopStore(file);
  for (let workflow = 0; workflow < STORED_WORKFLOWS; workflow += 1) {
    for (let run = 0; run < RUNS_PER_WORKFLOW; run += 1) {
      // Minutes and seconds above 59 carry over: workflow 75, run 80 lies at 01:16:20. Run 60 of
      // one workflow therefore has the same time as run 0 of the next.
      const createdAt = new Date(Date.UTC(2026, 0, 1, 0, workflow, run)).toISOString();
      // The id names workflow and run, so no record replaces another.
      store.upsertLocalRunRecord(`workflow-${workflow}`, {
        runId: `run-${workflow}-${run}`,
        status: "success",
        createdAt,
        durationMs: 10,
      });
    }
  }
  store.close();
}
