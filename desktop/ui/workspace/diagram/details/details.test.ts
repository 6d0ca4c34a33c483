/*
 * Follows a workflow from its source text to the finished graph: a temporary project is written,
 * inspected and drawn without a run. The static details of the nodes are then checked in three
 * ways: no marked secret is left anywhere, each node has the expected sections in the expected
 * order, and one value is compared in full.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { inspectLocalWorkflowStructure } from "orvanta/structure";
import { createProject } from "../../../../../runtime/runner/temporary-project.testing.ts";
import { buildDiagramGraph } from "../graph/index.ts";

// The section titles are translated, and the test expects them in English, so this must run before
// the graph is built.
initI18n({ preference: "en" });

const SOURCE = `
  const apiKey = "SECRET-constant";
  const account = { id: "mill", token: "SECRET-in-object", nested: { password: ["SECRET-in-list"] } };
  const thinking = workflow.createLLMNode({
    name: "think",
    provider: account,
    mapInput: async (day) => ({ headers: { Authorization: "SECRET-header" }, accessToken: 'SECRET-token' }),
    settings: { temperature: 1, key: apiKey, secret: process.env.KEY || "SECRET-fallback" },
  });
  const talking = workflow.createOutputNode({
    name: "talk",
    async *stream(input, context) {
      yield* workflow.getLLMProvider(context, "talk", workflow.createLLMProviderFromEnv({ apiKey: "SECRET-env" })).stream({});
    },
  });
  const main = workflow.defineWorkflow({
    name: "main",
    async run(input, context) {
      await workflow.runNode(thinking, input, context);
      await workflow.runWhile(0, context, {
        condition: (x) => x.password === "" || login({ password: "SECRET-condition", auth: ["SECRET-user", 'SECRET-list'] }),
        run: async () => { await workflow.runStreamNode(talking, { password: "SECRET-input" }, context); },
      });
    },
  });
  export const executor = workflow.defineExecutor({ projectType: "conversation", workflow: main, createInput: () => 1 });`;

test("the details tell how a node is configured, and no secret", (t) => {
  const workflowDir = createProject(t, { "index.ts": SOURCE, "package.json": "{}" });
  const { nodes } = buildDiagramGraph(inspectLocalWorkflowStructure({ workflowDir }));
  const shown = JSON.stringify(nodes);
  // `match` gives null only if nothing is found. Otherwise the failure shows each secret with up
  // to 80 characters before it, which tell where it came from.
  assert.deepEqual(shown.match(/.{0,80}SECRET-.{0,20}/g), null);
  const sections = nodes.map(({ label, staticDetails = [] }) => [
    label,
    ...staticDetails.map(({ title, defaultOpen }) => title + (defaultOpen ? " (open)" : "")),
  ]);
  // The node `talk` names no provider in its options. Its sections and those of its provider node
  // both come from the `getLLMProvider` call inside `stream`.
  const bindingCall = ["Provider source (open)", "Runtime binding call", "Env fallback (open)"];
  assert.deepEqual(sections, [
    ["Input"],
    ["Provider", "Provider source (open)", "Provider fields (open)"],
    [
      "think",
      "Map input / prompt source (open)",
      "settings",
      "Provider source (open)",
      "Provider fields (open)",
    ],
    ["Run while", "condition (open)", "Loop body"],
    ["Provider", ...bindingCall],
    ["talk", ...bindingCall],
    ["Result"],
  ]);
  // The first section of the provider node that belongs to `think`. `id` stays readable, while
  // `token` and the list under `password` are masked, both in the resolved value and in the
  // definition.
  const account = nodes[1]!.staticDetails![0]!.value;
  assert.deepEqual(account, {
    type: "variable",
    name: "account",
    resolved: { id: "mill", token: "SEC...ct", nested: { password: ["SEC...st"] } },
    definition: {
      location: "index.ts:3:9",
      value: { id: "mill", token: "SEC...ct", nested: { password: ["SEC...st"] } },
    },
  });
});
