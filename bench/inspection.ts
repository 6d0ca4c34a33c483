import { execFileSync } from "node:child_process";
import { appendFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { median, type Measurement } from "./measurement.ts";

const TRIES = 7;
const FILES = 200;

const COMMAND = path.resolve(import.meta.dirname, "../cli/bin/orvanta.js");
const COMPILER = path.resolve(import.meta.dirname, "../node_modules/typescript/bin/tsc");

/** What the structure of a large project costs, against the compiler's check of the same files. */
export async function measureLargeInspection(): Promise<Measurement[]> {
  const directory = mkdtempSync(path.join(tmpdir(), "orvanta-bench-"));
  try {
    const project = path.join(directory, "project");
    const cache = path.join(directory, "cache");
    writeLargeProject(project);
    const inspect = () =>
      timeProcess([COMMAND, "structure", project], { ORVANTA_CACHE_DIR: cache });

    const compiler = await median(TRIES, async () =>
      timeProcess([COMPILER, "--noEmit", "-p", project]),
    );
    const first = await median(TRIES, async () => {
      rmSync(cache, { recursive: true, force: true });
      return inspect();
    });
    const changed = await median(TRIES, async () => {
      appendFileSync(path.join(project, "step7.ts"), "// Another line.\n");
      return inspect();
    });
    const unit = "× tsc --noEmit";
    return [
      { what: `structure of ${FILES} files`, value: first / compiler, unit, atMost: 1 },
      { what: "the same, one file changed", value: changed / compiler, unit, atMost: 1 },
    ];
  } finally {
    rmSync(directory, { recursive: true, force: true });
  }
}

/** Steps with helpers of their own, each running one node, as large projects grow. */
function writeLargeProject(project: string): void {
  mkdirSync(project);
  const write = (name: string, text: string) => writeFileSync(path.join(project, name), text);
  write("package.json", JSON.stringify({ name: "large", type: "module" }));
  write(
    "tsconfig.json",
    JSON.stringify({
      compilerOptions: {
        strict: true,
        noEmit: true,
        module: "nodenext",
        allowImportingTsExtensions: true,
        types: ["node"],
        typeRoots: [path.resolve(import.meta.dirname, "../node_modules/@types")],
      },
    }),
  );
  write("workflow.d.ts", "declare const workflow: any;\n");
  for (let step = 1; step < FILES; step += 1) write(`step${step}.ts`, createStep(step));
  write(
    "index.ts",
    `import { flow1 } from "./step1.ts";
export const executor = workflow.defineExecutor({
  projectType: "workflow",
  defaultEntrypoint: "main",
  entrypoints: [
    workflow.defineEntrypoint({ id: "main", title: "Main", workflow: flow1, createInput: () => ({}) }),
  ],
});
`,
  );
}

function createStep(step: number): string {
  const helpers = Array.from(
    { length: 8 },
    (_, index) => `
/** Shortens a text to what fits beside picture ${index}. */
function fitBeside${index}({ text, count }: Step${step}): string {
  const words = text.trim().split(" ");
  if (words.length <= count) return text;
  return \`\${words.slice(0, count + ${index}).join(" ")} …\`;
}
`,
  ).join("");
  return `import path from "node:path";

export interface Step${step} {
  text: string;
  count: number;
}
${helpers}
const summarize${step} = workflow.createOutputNode({
  name: "summary of step ${step}",
  format: (step: Step${step}) => [${Array.from({ length: 8 }, (_, index) => `fitBeside${index}(step)`).join(", ")}],
});

export const flow${step} = workflow.defineWorkflow({
  name: "flow-${step}",
  async run(input: Step${step}, context: unknown) {
    const summary = await workflow.runNode(summarize${step}, input, context);
    if (path.extname(input.text)) return summary;
    return workflow.runFor(input, context, {
      items: [1, 2, 3],
      run: async () => workflow.runNode(summarize${step}, input, context),
    });
  },
});
`;
}

function timeProcess(args: string[], env: NodeJS.ProcessEnv = {}): number {
  const startedAt = performance.now();
  execFileSync(process.execPath, args, {
    env: { ...process.env, ...env },
    stdio: ["ignore", "ignore", "inherit"],
  });
  return performance.now() - startedAt;
}
