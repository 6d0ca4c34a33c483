/** What a board costs the host that shows it: to be opened, and for each thing that its page asks for. */
import { randomBytes } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import path from "node:path";
import { openNewProject, startTestApplication } from "@orvanta/testing/application";
import { PageTestHome } from "@orvanta/testing/page";
import core from "../runtime/package.json" with { type: "json" };
import { asInTest, median, time, type Measurement } from "./measurement.ts";

const PROJECTS = 100;
const FILES = 3000;
/**
 * Has to be a multiple of AT_ONCE, since the reads go out in whole batches: 161 would send 176
 * reads and still divide by 161.
 */
const READS = 160;
const AT_ONCE = 16;
const IMAGES = 5;
const IMAGE_BYTES = 1024 * 1024;
const STEP_MS = 10;

export async function measureBoards(): Promise<Measurement[]> {
  return asInTest(async (t) => {
    const application = await startTestApplication(t);
    const { call, home, shell } = application;
    for (let project = 0; project < PROJECTS; project += 1) await openNewProject(application, "");
    const folder = path.join(home, "board");
    writeProject(folder, "kanban", { "index.html": "<head></head>" });
    mkdirSync(path.join(folder, "notes"));
    for (let file = 0; file < FILES; file += 1) writeFileSync(`${folder}/notes/${file}.md`, "Note");
    shell.picks.push([folder]);
    const { project } = (await call("importLocalProjectFolder"))!;

    const opened = await median(9, () => time(() => call("openKanban", project.id)));
    // Opened once more outside the timing, for the session id and the nonce that the reads have to
    // carry.
    const { preview } = await call("openKanban", project.id);
    const input = { key: "tasks" };
    const read = () =>
      call("invokeKanbanBridge", preview.sessionId, preview.nonce, {
        requestId: "1",
        operation: "kv.getValue",
        input,
      });
    // Sends 160 reads in ten batches of 16; a batch starts when the slowest read of the one before
    // has answered. The elapsed time is divided by all reads, so 80 ms for a round counts as 0.5
    // ms a read, though a single one may wait longer.
    const readAll = async () => {
      for (let done = 0; done < READS; done += AT_ONCE) {
        await Promise.all(Array.from({ length: AT_ONCE }, read));
      }
    };
    return [
      {
        what: `board of ${FILES} files opened, beside ${PROJECTS} projects`,
        value: opened,
        unit: "ms",
        atMost: 300,
      },
      {
        what: `value read by a board, ${AT_ONCE} at once`,
        value: (await median(9, () => time(readAll))) / READS,
        unit: "ms",
        atMost: 2,
      },
    ];
  });
}

/** The host hands over each file in one piece, and stands still meanwhile. */
export async function measureBoardImages(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    // The folder is written and picked before the click that takes it in. The wait for the
    // project's button keeps the next step from starting too early.
    const open = async (name: string, type: string, files: Record<string, string | Buffer>) => {
      writeProject(path.join(home.folder, name), type, files);
      page.shell.picks.push([path.join(home.folder, name)]);
      await page.click("Open folder");
      await page.until(`document.querySelector("[aria-label='Open project ${name}']")`);
    };
    const images = Array.from({ length: IMAGES }, (_, place) => `${place}.png`);
    await open("steps", "workflow", { "index.ts": STEPS });
    // The entry is written after the last image has been read, which makes it the sign of the end.
    // Reading a blob decodes nothing, so random bytes will do for a PNG.
    await open("board", "kanban", {
      "index.html": `<head></head><script type="module">
        await Promise.all(${JSON.stringify(images)}.map(async (file) => (await fetch(file)).blob()));
        await orvantaKanban.kv.setValue("done", true);
      </script>`,
      ...Object.fromEntries(images.map((file) => [file, randomBytes(IMAGE_BYTES)])),
    });
    // Listens before it starts the run, so that no early event is missed, and doesn't await the
    // run, which has to go on while the board opens.
    await page.evaluate(`(async () => {
      const { orvantaDesktop: host } = window;
      const projects = await host.listLocalProjects();
      const find = (name) => projects.find((project) => project.name === name).id;
      window.board = find("board");
      window.arrivals = [];
      host.onLocalProjectRuntimeEvent(() => arrivals.push(performance.now()));
      void host.runLocalProject(find("steps"), [], { requestId: "steps" });
    })()`);
    await page.until("arrivals.length > 50");
    // Taken from the page's clock, as the arrivals are, so that the two can be compared.
    const startedAt = Number(await page.evaluate("performance.now()"));
    await page.click("Open project board");
    await page.until(
      `orvantaDesktop.listLocalProjectKVEntries(board).then(({ items }) => items.length > 0)`,
    );
    // The time of the end closes the list: a pause that lasts until then would otherwise not be
    // counted.
    const arrivals = (await page.evaluate("[...arrivals, performance.now()]")) as number[];
    const during = arrivals.filter((time) => time >= startedAt);
    // Pairs an arrival with the one before it, as slice has shifted the places by one: 100, 110,
    // 150 gives pauses of 10 and 40.
    const pauses = during.slice(1).map((time, place) => time - during[place]!);
    return [
      {
        what: `board with ${IMAGES} MB of images opened while a run goes on`,
        value: during.at(-1)! - startedAt,
        unit: "ms",
        atMost: 2000,
      },
      {
        what: "… longest time without an event of the run",
        value: Math.max(...pauses),
        unit: "ms",
        atMost: 300,
      },
    ];
  } finally {
    await home.close();
  }
}

/**
 * The parent folder must exist and the folder itself must not, or mkdirSync throws. No subfolders
 * are made, so a file name that contains one would fail.
 */
export function writeProject(
  folder: string,
  type: string,
  files: Record<string, string | Buffer>,
): void {
  mkdirSync(folder);
  const name = path.basename(folder);
  const packageJson = {
    id: "",
    name,
    version: "1.0.0",
    devDependencies: { orvanta: core.version },
    orvanta: { projectType: type },
  };
  writeFileSync(path.join(folder, "package.json"), JSON.stringify(packageJson));
  for (const [file, content] of Object.entries(files)) {
    writeFileSync(path.join(folder, file), content);
  }
}

/**
 * A thousand steps that wait 10 ms one after the other take about ten seconds or more, well beyond
 * the 2,000 ms allowed to the board, so events keep coming while it opens. The last argument of
 * setTimeout is what the promise resolves to.
 */
export const STEPS = `const stepNode = workflow.createInputNode({
  name: "step",
  parse: () => new Promise((resolve) => setTimeout(resolve, ${STEP_MS}, 1)),
});
const stepsWorkflow = workflow.defineWorkflow({
  name: "steps",
  async run(input, context) {
    for (let count = 0; count < 1000; count += 1) await workflow.runNode(stepNode, 1, context);
    return { errCode: 0, errMessage: "" };
  },
});
export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "main",
  entrypoints: [
    workflow.defineEntrypoint({ id: "main", title: "Main", workflow: stepsWorkflow, createInput: () => 1 }),
  ],
});`;
