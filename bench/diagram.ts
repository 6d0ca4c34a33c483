/** What the window does for the diagram of a large workflow while a run goes on. */
import { mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { initI18n } from "@orvanta/shared/i18n";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { inspectLocalWorkflowStructure, type WorkflowProjectStructure } from "orvanta/structure";
import type { RunReport } from "../desktop/ui/model/runs/index.ts";
import {
  layOutDiagram,
  layRunOntoDiagram,
  readDiagramRun,
} from "../desktop/ui/workspace/diagram/graph/index.ts";
import { median, time, type Measurement } from "./measurement.ts";
import { readWorkTime, timeFrame } from "./page-time.ts";

const EXAMPLE_PACKAGE = path.join(import.meta.dirname, "../examples/hailstones/package.json");
const CALLS = 300;
/** The others are drawn, but stand in a path that is not taken. */
const RUN_CALLS = 60;
const EXECUTIONS = 5000;
const TRIES = 21;
/** By then the run has begun, and the diagram is open. The first step takes longer. */
const START_MS = 2000;

export async function measureDiagramGraph(): Promise<Measurement[]> {
  initI18n({ preference: "en" });
  const structure = await withTemporaryFolder(async (folder) => {
    await writeSteps(folder);
    return inspectLocalWorkflowStructure({ workflowDir: folder });
  });
  const layout = await median(TRIES, () => time(() => layOutDiagram(structure)));
  const plan = layOutDiagram(structure);
  const run = readDiagramRun(createReport(structure));
  const build = await median(TRIES, () => time(() => layRunOntoDiagram(plan, run)));
  return [
    { what: `diagram of ${CALLS} calls laid out`, value: layout, unit: "ms" },
    {
      what: `… a run of ${EXECUTIONS} executions laid onto it`,
      value: build,
      unit: "ms",
      atMost: 4,
    },
  ];
}

/** A loop that has gone on for long, before the calls that are not reached yet. */
function createReport({ definitions }: WorkflowProjectStructure): RunReport {
  const startedAt = "2026-01-01T00:00:00.000Z";
  const [, ...steps] = definitions.apiCalls.filter(({ method }) => method.startsWith("run"));
  const nodes = Array.from({ length: EXECUTIONS }, (_, place) => ({
    order: place + 1,
    executionId: `${place}`,
    // Those of one call come from events of their own.
    location: { ...steps[Math.min(place, RUN_CALLS + 1)]!.location },
    metadata: { title: "step" },
    startedAt,
    ...(place === RUN_CALLS
      ? { name: "run-while", kind: "branch-node", metadata: {}, status: "running" }
      : { name: "input", kind: "node", status: "success", endedAt: startedAt }),
  }));
  return { status: "running", nodes, outputs: [], timers: [] } as unknown as RunReport;
}

export async function measureDiagramDrawing(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    // What other programs take from the processor doesn't count.
    await page.window.command("Performance.enable", { timeDomain: "threadTicks" });
    const folder = path.join(home.folder, "steps");
    await writeSteps(folder);
    await page.openProject(folder);
    const alone = await timeRun(page, async () => {});
    const watched = await timeRun(page, async () => {
      await page.click("More actions for");
      await page.use("[role=menuitem]", "Diagram", "element.click()");
      await page.until(`document.querySelectorAll("button[data-kind]").length > ${CALLS}`);
    });
    const json = await timeJson(page);
    return [
      {
        what: `changed status in a diagram of ${CALLS} nodes`,
        // A step begins and ends.
        value: (watched - alone) / (2 * RUN_CALLS),
        unit: "ms",
        atMost: 8,
      },
      { what: "5 MB of JSON opened in the diagram", value: json, unit: "ms", atMost: 300 },
    ];
  } finally {
    await home.close();
  }
}

/** What the page's thread has done while the steps of a run went on. */
async function timeRun(page: TestPage, watch: () => Promise<void>): Promise<number> {
  await page.click("New workflow");
  await page.use("form button:enabled", "Run", "element.click()");
  const ready = sleep(START_MS);
  await watch();
  await ready;
  const before = await readWorkTime(page);
  // To ask for the text of the page would lay it out each time, and cost more than what is measured.
  await page.until(`!document.querySelector("aside [aria-busy=true]")`);
  return (await readWorkTime(page)) - before;
}

/** Opens what the first step has given, until it is on the screen. */
async function timeJson(page: TestPage): Promise<number> {
  await page.use("button[data-kind]", "large", "element.click()");
  const toggle = `[...document.querySelectorAll("button[aria-expanded]")].find((button) => button.innerText.startsWith("output"))`;
  await page.until(toggle);
  return median(5, async () => {
    await timeFrame(page, `${toggle}.click()`);
    return timeFrame(page, `${toggle}.click()`);
  });
}

/** A project whose workflow calls its steps one after the other. */
async function writeSteps(folder: string): Promise<void> {
  const calls = (count: number) => "await workflow.runNode(stepNode, 1, context);\n".repeat(count);
  await mkdir(folder, { recursive: true });
  const packageJson = await readFile(EXAMPLE_PACKAGE, "utf8");
  await writeFile(path.join(folder, "package.json"), packageJson.replace("hailstones", "steps"));
  await writeFile(
    path.join(folder, "index.ts"),
    `const stepNode = workflow.createInputNode({
       name: "step",
       parse: () => new Promise((resolve) => setTimeout(resolve, 30, 1)),
     });
     const largeNode = workflow.createInputNode({
       name: "large",
       parse: async () => {
         await new Promise((resolve) => setTimeout(resolve, ${START_MS}));
         return Array.from({ length: 100_000 }, (_, place) => ({ place, text: "A few words." }));
       },
     });
     const endNode = workflow.createOutputNode({ name: "end", format: () => "The end" });
     const stepsWorkflow = workflow.defineWorkflow({
       name: "steps",
       async run(input, context) {
         await workflow.runNode(largeNode, 1, context);
         ${calls(RUN_CALLS)}
         await workflow.runWhile(0, context, { condition: () => false, run: async () => { ${calls(1)} } });
         await workflow.runIf(0, context, {
           branches: [{ label: "never", condition: () => false, run: async () => { ${calls(CALLS - RUN_CALLS)} } }],
           else: { run: () => 1 },
         });
         await workflow.runNode(endNode, 1, context);
         return { errCode: 0, errMessage: "" };
       },
     });
     export const executor = workflow.defineExecutor({
       projectType: "workflow",
       defaultEntrypoint: "main",
       entrypoints: [
         workflow.defineEntrypoint({ id: "main", title: "Main", workflow: stepsWorkflow, createInput: () => 1 }),
       ],
     });`,
  );
}
