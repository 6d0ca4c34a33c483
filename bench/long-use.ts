/**
 * A month of use in ten minutes: prints what each part of it has left behind. `node bench/long-use.ts 0.1` does a
 * tenth of it.
 */
import { readdirSync } from "node:fs";
import path from "node:path";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { publishProject, startServer } from "@orvanta/testing/server";
import { registerProjects } from "./home-page.ts";

/**
 * Also the divisor by which openTerminal and openProject go round the boards, so the list of
 * boards must be at least this long.
 */
const PROJECTS = 30;

/** How often each is done; the first time, which loads what it needs, counts for none. */
const PARTS: Record<string, { times: number; use: (use: Use, time: number) => Promise<void> }> = {
  runs: { times: 200, use: runWorkflow },
  boards: { times: 200, use: openBoard },
  terminals: { times: 200, use: openTerminal },
  turns: { times: 300, use: sendMessage },
  "projects opened": { times: 12 * PROJECTS, use: openProject },
  "servers gone and back": { times: 24, use: loseServer },
  windows: { times: 50, use: openWindow },
};

/**
 * What the parts hand on to each other. The page stays the same throughout, while loseServer puts
 * a new server in place of the old one; whoever needs the running server has to read it from here.
 */
interface Use {
  page: TestPage;
  /** By the names of the examples. */
  projects: Record<string, string>;
  /**
   * Ids of the local projects, listed before the two examples are imported, so those aren't among
   * them.
   */
  boards: string[];
  server: Awaited<ReturnType<typeof startServer>>;
}

// The flag has to be set first: only a context made afterwards has the function `gc`, which is why
// it is fetched from a new one.
setFlagsFromString("--expose-gc");
const collectGarbage = runInNewContext("gc") as () => void;

const share = Number(process.argv[2] ?? 1);
const home = await PageTestHome.create();
await registerProjects(home, PROJECTS);
/**
 * Kept apart because a server started again has to find the data of the one before.
 */
const dataDir = path.join(home.folder, "server");
const server = await startServer({ dataDir });
const files = { "index.html": "" };
await publishProject(server, { name: "On the server", projectType: "kanban", files });
const page = await home.open({
  env: { SHELL: "/bin/sh", ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url },
});
const boards = (await page.evaluate(
  "orvantaDesktop.listLocalProjects().then((projects) => projects.map(({ id }) => id))",
)) as string[];
const projects: Record<string, string> = {};
for (const name of ["hailstones", "rubber-duck"]) {
  page.pickExample(await home.copyExample(name));
  const open = "orvantaDesktop.importLocalProjectFolder().then(({ project }) => project.id)";
  projects[name] = String(await page.evaluate(open));
}
await page.reload();
await page.signIn();
const use: Use = { page, projects, boards, server };

console.log("| what | host, MB | page, MB | descriptors | resources of the host |");
console.log("|---|---|---|---|---|");
for (const [what, part] of Object.entries(PARTS)) {
  // Time 0 is the warm-up, and it is also when sendMessage and loseServer go to the place that
  // their later rounds start from. Leaving it out would break those two.
  await part.use(use, 0);
  const before = await measure();
  // Rounded up, so that a small share still does each part at least once: a tenth of 24 is 3
  // rounds.
  const times = Math.ceil(part.times * share);
  for (let time = 1; time <= times; time += 1) await part.use(use, time);
  const after = await measure();
  // The first two columns are megabytes and get a decimal, the other two are whole counts. A
  // negative figure means that less was held afterwards than before.
  const growth = after.map((value, index) => (value - before[index]!).toFixed(index < 2 ? 1 : 0));
  console.log(`| ${times} ${what} | ${growth.join(" | ")} |`);
}
// The server in use by now, which after loseServer is no longer the one in the constant.
await use.server.close();
await home.close();
// Ends the process even if something that was left behind would keep it running.
process.exit();

async function measure(): Promise<number[]> {
  // What has just ended is still being put away.
  await new Promise((resolve) => setTimeout(resolve, 3000));
  // Both heaps are collected before they are read; otherwise garbage that merely waits would count
  // as growth.
  collectGarbage();
  await page.window.command("HeapProfiler.collectGarbage");
  const heap = (await page.window.command("Runtime.getHeapUsage")) as { usedSize: number };
  return [
    process.memoryUsage().heapUsed / 1024 ** 2,
    heap.usedSize / 1024 ** 2,
    process.platform === "win32" ? 0 : readdirSync("/dev/fd").length,
    process.getActiveResourcesInfo().length,
  ];
}

/**
 * The empty callback drops the result, so nothing of a run is carried back over the connection to
 * the page.
 */
async function runWorkflow({ page, projects }: Use): Promise<void> {
  await page.evaluate(
    `orvantaDesktop.runLocalProject("${projects["hailstones"]}", [], { requestId: crypto.randomUUID() }).then(() => {})`,
  );
}

/**
 * Comes back only when the project's address still stands, a tab panel is there and no dialog
 * covers it, so that the next step meets a page that is ready.
 */
async function show(page: TestPage, projectId: string): Promise<void> {
  await page.evaluate(`location.hash = "#/workspace/local/${projectId}"`);
  await page.until(
    `location.hash.includes("${projectId}") && document.querySelector("[role=tabpanel]") && !document.querySelector("dialog")`,
  );
}

/**
 * Takes turns between the first two boards, so each call really changes the project and the frame
 * has to be made anew.
 */
async function openBoard({ page, boards }: Use, time: number): Promise<void> {
  await show(page, boards[time % 2]!);
  await page.until(`document.querySelector("iframe")`);
}

/**
 * The session is ended as soon as its id is known; whatever still grows after that has outlived
 * its terminal.
 */
async function openTerminal({ page, boards }: Use, time: number): Promise<void> {
  const target = JSON.stringify({ kind: "project", projectId: boards[time % PROJECTS] });
  await page.evaluate(
    `orvantaDesktop.createTerminalSession(${target}, 80, 24).then(({ sessionId }) => orvantaDesktop.killTerminal(sessionId))`,
  );
}

/**
 * All messages go into the project that time 0 has opened. The number tells this message from
 * those before it, and the next one isn't sent while the page still says that something is
 * running.
 */
async function sendMessage({ page, projects }: Use, time: number): Promise<void> {
  if (time === 0) await show(page, projects["rubber-duck"]!);
  await page.write("Message", `message ${time}`);
  await page.press("Enter");
  await page.shows(`message ${time}`);
  await page.until(`!document.body.innerText.includes("Running")`);
}

/**
 * 360 times over 30 projects makes 12 rounds.
 */
async function openProject({ page, boards }: Use, time: number): Promise<void> {
  await show(page, boards[time % PROJECTS]!);
}

async function loseServer(use: Use, time: number): Promise<void> {
  const { page, server } = use;
  if (time === 0) {
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Cloud");
    await page.shows("On the server");
  }
  await server.close();
  await pressUntil(page, "Refresh recent tasks", "Server not connected");
  const { port } = new URL(server.url);
  // Same port, key and data folder, so that the address and key the page already has stay valid.
  // Storing the new server in `use` lets the next round, and the end of the program, close the
  // right one.
  use.server = await startServer({ port: Number(port), apiKey: server.apiKey, dataDir });
  await pressUntil(page, "Recheck connection", "Server connected");
}

/** The page may find out by itself, and then offers the button no more. */
async function pressUntil(page: TestPage, button: string, text: string): Promise<void> {
  // Asked again and again until it is true. While the text is missing, the button is clicked if it
  // is there and enabled, and `void` turns that into a false value, so the waiting goes on.
  await page.until(
    `document.body.innerText.includes("${text}") ||
      void document.querySelector("button[aria-label^='${button}']:enabled")?.click()`,
  );
}

/**
 * Closes the only window and then emits the event of a second start of the application, after
 * which a window has to load again. Either a project or the home page counts as loaded.
 */
async function openWindow({ page }: Use): Promise<void> {
  await page.window.close();
  page.shell.emit("second-instance");
  await page.window.loaded;
  await page.until(`document.querySelector("[role=tabpanel], #home-heading")`);
}
