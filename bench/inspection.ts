/*
 * Times the inspection of workflow code in two ways and reports both as ratios, so that the speed
 * of the machine largely cancels out. The large inspection runs on a copy of the runtime in fresh
 * Node processes, each followed by a compiler run over the same copy; what carries over between
 * them is the cache folder on disk. The nested loops are inspected within this process on
 * generated scripts, each time in a new folder. Both point ORVANTA_CACHE_DIR into their temporary
 * folder, the first in the child's environment, the second in this process's own, which it must
 * clear afterwards.
 */
import { execFileSync } from "node:child_process";
import { appendFileSync, cpSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import path from "node:path";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import { inspectWorkflowScripts } from "orvanta/inspection";
import { median, type Measurement } from "./measurement.ts";

const TRIES = 9;

const ROOT = path.resolve(import.meta.dirname, "..");
const COMPILER = path.join(ROOT, "node_modules/typescript/bin/tsc");

/** Inspecting a few hundred files, the runtime's own, against the compiler's check of the same. */
export async function measureLargeInspection(): Promise<Measurement[]> {
  return withTemporaryFolder(async (directory) => {
    const project = path.join(directory, "project");
    const cache = path.join(directory, "cache");
    cpSync(path.join(ROOT, "runtime"), project, {
      recursive: true,
      // Refusing a folder leaves out everything below it, at whatever depth it stands.
      filter: (file) => !["node_modules", "fixtures"].includes(path.basename(file)),
    });
    // Stands beside the copy, not in it: looking for a package goes up through the parent folders
    // and finds it there, while the project's own folder stays free of it.
    symlinkSync(path.join(ROOT, "node_modules"), path.join(directory, "node_modules"));
    writeFileSync(
      path.join(project, "tsconfig.json"),
      JSON.stringify({ extends: path.join(ROOT, "tsconfig.json"), include: ["."] }),
    );

    const options = JSON.stringify({ cwd: project, workflowName: "runtime", workflowDir: project });
    const inspect = () =>
      timeNode(
        [
          "--input-type=module",
          "--eval",
          `import { inspectWorkflowStructure } from "orvanta/inspection"; inspectWorkflowStructure(${options});`,
        ],
        { ORVANTA_CACHE_DIR: cache, NODE_COMPILE_CACHE: cache },
      );
    // Not counted. It fills the cache, without which the first try of "nothing changed" would meet
    // an empty one.
    inspect();

    // Each try is compared with a run of the compiler right beside it: other work disturbs both.
    const compare = async (what: string, prepare: () => void): Promise<Measurement> => ({
      what: `inspecting the runtime, ${what}`,
      value: await median(TRIES, async () => {
        // Runs before either clock starts, so changing or removing files costs nothing in the
        // result.
        prepare();
        const inspection = inspect();
        return inspection / timeNode([COMPILER, "-p", project]);
      }),
      unit: "× tsc --noEmit",
      atMost: 1,
    });
    // One after the other, since all three share the project and the cache. The last one removes a
    // folder that has to exist, so it relies on the inspection before it having written the folder
    // again.
    return [
      await compare("nothing changed", () => {}),
      await compare("one file changed", () =>
        appendFileSync(path.join(project, "index.ts"), "// One more line.\n"),
      ),
      await compare("every file new", () =>
        rmSync(path.join(cache, "inspection"), { recursive: true }),
      ),
    ];
  });
}

/** A node inside twelve loops must not cost more than twelve loops with a node each. */
export async function measureNestedLoops(): Promise<Measurement[]> {
  const loop = (body: string) =>
    `await workflow.runFor(input, context, { items: [1], run: async () => { ${body} } });`;
  const node = "await workflow.runNode(step, input, context);";
  // nest(2) gives loop(loop(node)), so nest(12) holds one node in twelve loops, whereas
  // loop(node).repeat(12) below holds twelve loops and twelve nodes.
  const nest = (depth: number): string => (depth === 0 ? node : loop(nest(depth - 1)));

  return withTemporaryFolder(async (directory) => {
    process.env["ORVANTA_CACHE_DIR"] = path.join(directory, "cache");
    const timeInspection = (body: string) => {
      // A new folder for each timing, with its scripts written before the clock starts.
      const workflowDir = mkdtempSync(path.join(directory, "project-"));
      const script = `workflow.defineWorkflow({ async run(input, context) { ${body} } });`;
      for (let copy = 1; copy <= 50; copy += 1) {
        writeFileSync(path.join(workflowDir, `${copy}.ts`), script);
      }
      const startedAt = performance.now();
      inspectWorkflowScripts({ cwd: workflowDir, workflowName: "loops", workflowDir });
      return performance.now() - startedAt;
    };
    const value = await median(TRIES, async () => {
      return timeInspection(nest(12)) / timeInspection(loop(node).repeat(12));
    });
    // Else the measurements after this one bring the removed folder back.
    delete process.env["ORVANTA_CACHE_DIR"];
    return [{ what: "12 nested loops", value, unit: "× 12 in a row", atMost: 1 }];
  });
}

/**
 * Blocks until the child has ended, so its start counts too. A child that exits with an error
 * makes this throw, so a failed inspection or type check ends the benchmark instead of passing for
 * a fast one.
 */
function timeNode(args: string[], env: NodeJS.ProcessEnv = {}): number {
  const startedAt = performance.now();
  execFileSync(process.execPath, args, {
    cwd: ROOT,
    env: { ...process.env, ...env },
    stdio: ["ignore", "ignore", "inherit"],
  });
  return performance.now() - startedAt;
}
