import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import { registerLocalProjectFolder } from "../local-projects/index.ts";
import { createTestHome, workflowFiles } from "../local-projects/home.testing.ts";
import type { LocalRunRecord } from "../store/index.ts";
import {
  executeLocalWorkflowSchedule,
  prepareLocalWorkflowScheduleRun,
  type ScheduledRunHost,
} from "./scheduled-runs.ts";
import type { LocalWorkflowScheduleExecution } from "./types.ts";

/**
 * The spaces around the title are there to show that it is trimmed.
 */
const ENTRYPOINT = {
  id: "main",
  title: " Brew ",
  params: [{ name: "tea", type: "string", flag: "--tea" }],
};

type Structure = Awaited<ReturnType<ScheduledRunHost["inspectLocalProjectStructure"]>>;

/**
 * The given fields override those of a sound workflow; the cast allows structures that hold just
 * what the preparation reads.
 */
function createStructure(fields: object = {}): Structure {
  const structure = { projectType: "workflow", entrypoints: [ENTRYPOINT], ...fields };
  return { exitCode: 0, stderr: "", structure: structure as Structure["structure"] };
}

/**
 * Registered for real, because a schedule knows its project only by id and the packages are
 * checked in its folder. The home is removed when the test ends.
 */
async function registerProject(t: TestContext, packageJson = {}, source?: string) {
  const home = await createTestHome({ after: (remove) => t.after(remove) });
  const folder = await home.write("demo", workflowFiles(packageJson, source));
  return (await registerLocalProjectFolder(folder)).project;
}

/**
 * The host offers nothing but the inspection, so a preparation that tried to start a run would
 * fail.
 */
function prepare(workflowId: string, answer: Structure, fields = {}) {
  const host = { inspectLocalProjectStructure: async () => answer } as Partial<ScheduledRunHost>;
  const input = { entrypointId: "main", resolvedTarget: "dev", paramValues: {}, ...fields };
  return prepareLocalWorkflowScheduleRun(
    host as ScheduledRunHost,
    workflowId,
    input as WorkflowScheduleInput,
  );
}

test("a schedule is prepared against the sources as they are", async (t) => {
  const { id } = await registerProject(t);
  assert.deepEqual(await prepare(id, createStructure(), { paramValues: { tea: "mint" } }), {
    args: ["--tea", "mint"],
    entrypointTitle: "Brew",
  });
  // A title of spaces counts as none, and the entrypoint's id takes its place.
  const untitled = createStructure({ entrypoints: [{ id: "main", title: " " }] });
  assert.deepEqual(await prepare(id, untitled), { args: [], entrypointTitle: "main" });

  // Reported with file and line but without the column, on a line below the general message.
  const violation = { message: "A rule.", locations: [{ file: "index.ts", line: 3, column: 1 }] };
  const error = { message: "Validation failed.", metadata: { violations: [violation] } };
  // When the inspection fails, the reason comes from the diagnostics if there are any, else from
  // the trimmed error output, and a fixed sentence stands in when that is blank too.
  const refusals: [answer: Structure, fields: object, message: string][] = [
    [
      createStructure(),
      { resolvedTarget: "v1" },
      'Desktop workflow schedules must use resolvedTarget "dev".',
    ],
    [
      createStructure(),
      { entrypointId: "gone" },
      'Entrypoint "gone" no longer exists in the local Workflow source.',
    ],
    [createStructure(), { paramValues: { milk: true } }, "Unknown Workflow input(s): milk."],
    [createStructure({ projectType: "kanban" }), {}, "Only Workflow projects can be scheduled."],
    [
      { ...createStructure({ diagnostics: { error } }), exitCode: 1 },
      {},
      "Validation failed.\nindex.ts:3: A rule.",
    ],
    [{ exitCode: 1, stderr: " no memory\n", structure: null }, {}, "no memory"],
    [
      { exitCode: 1, stderr: "\n", structure: null },
      {},
      "Unable to inspect the local Workflow structure.",
    ],
  ];
  for (const [answer, fields, message] of refusals) {
    await assert.rejects(prepare(id, answer, fields), { message });
  }
});

test("a project whose packages are missing is not scheduled", async (t) => {
  // The structure given below is sound, so the refusal can come only from the dependency, which is
  // declared but not installed.
  const { id } = await registerProject(t, { dependencies: { "no-such-package": "1.0.0" } });
  await assert.rejects(prepare(id, createStructure()), /Missing: no-such-package/);
});

test("a fire has ended only when a run of its own id was stored", async (t) => {
  const { id } = await registerProject(t);
  const execution = {
    claim: {
      schedule: { workflowId: id, entrypointId: "main" },
      fire: { id: "f", runId: "r" },
    },
    prepared: { args: ["--tea", "mint"], entrypointTitle: "Brew" },
    source: { source: "schedule", fireId: "f" },
  } as LocalWorkflowScheduleExecution;
  // Without a run id the answer has no record at all, as when a run ends before anything is
  // stored.
  const run = (stderr: string, runId?: string) =>
    executeLocalWorkflowSchedule(
      {
        // Execution must rely on what was prepared; a second inspection fails the test.
        inspectLocalProjectStructure: () => assert.fail(),
        readDisabledTools: () => ({ kettle: { enabled: false } }),
        async runLocalProject(project, args, options) {
          assert.deepEqual([project.id, args], [id, ["--tea", "mint"]]);
          // The run takes over the id that the fire already carries, which is what lets the result
          // be matched to it. The request id is derived from the fire's id, "f" becoming
          // "schedule:f".
          assert.deepEqual(options, {
            requestId: "schedule:f",
            runId: "r",
            entrypointId: "main",
            entrypointTitle: "Brew",
            toolPermissionPolicies: { kettle: { enabled: false } },
            schedule: execution.source,
          });
          return { stderr, ...(runId && { runRecord: { runId } as LocalRunRecord }) };
        },
      },
      execution,
    );

  // Error output alone is no failure: the record with the expected id "r" decides.
  assert.deepEqual(await run("a warning", "r"), { runId: "r" });
  // A record under another id counts like none. The trimmed error output then becomes the message,
  // or the general sentence where there is no output.
  await assert.rejects(run(" killed\n", "local-1"), { message: "killed" });
  const message = "Scheduled Workflow did not produce a run record.";
  await assert.rejects(run("", "local-2"), { message });
  await assert.rejects(run(""), { message });
});
