/*
 * Checks tool approval from the gate down to the merged permissions. One program is run twice:
 * first it ends with a question, then it gets an answer built from that question's id. Other cases
 * call the gate without a wrapped function, and the last one builds the permission context
 * directly, without a run.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { runProgram } from "../control-flow/run.testing.ts";
import type { WorkflowContext } from "../run/index.ts";
import {
  createToolApprovalGate,
  createWorkflowToolPermissionContext,
  type WorkflowToolPermissionPolicyMap,
} from "./index.ts";

/**
 * The first name has spaces around it, yet the tests below find the tool as "delete file", so this
 * also checks that names are trimmed.
 */
const definitions = [{ name: " delete file ", description: "Removes it." }, { name: "mail" }];
const gate = createToolApprovalGate();

describe("approval of a tool", () => {
  // Filled by the wrapped function, so it shows whether the tool really ran. It is not reset
  // between runs, so the assertions on it depend on their order.
  const deleted: string[] = [];
  const deleteFile = gate.wrap("delete file", (path: string) => deleted.push(path), {
    reason: "Cleaning up",
    arguments: (path) => ({ path }),
  });
  const program = async (context: WorkflowContext) => {
    await deleteFile(context, "a.txt");
    await deleteFile(context, "b.txt");
  };

  test("pauses the run; one answer holds for the rest of it", async () => {
    const first = await runProgram(program, { definitions });
    assert.deepEqual(first.steps, ["user_input_requested"]);
    assert.equal(first.report.status, "waiting_for_input");
    assert.deepEqual(deleted, []);
    const request = first.report.pendingUserInput!;
    assert.equal(request.requestId, "demo:run-1:tool-approval:delete%20file");
    assert.equal(request.title, "批准工具：delete file");
    assert.equal(request.description, "Cleaning up");
    assert.deepEqual(request.metadata, {
      type: "tool-approval",
      title: request.title,
      version: "1.0.0",
      toolName: "delete file",
      toolArguments: { path: "a.txt" },
    });

    const { requestId, nodeName } = request;
    const answer = { requestId, nodeName, values: { approved: true }, submittedAt: new Date() };
    const second = await runProgram(program, { definitions, answers: [answer] });
    // One answer is resolved twice: both calls ask under the same id, which holds the tool's name
    // but not its arguments.
    assert.deepEqual(second.steps, [
      "user_input_resolved",
      "user_input_resolved",
      "workflow_succeeded",
    ]);
    assert.deepEqual(deleted, ["a.txt", "b.txt"]);

    // The text "true" is not the boolean true and counts as a refusal.
    const refusal = { ...answer, values: { approved: "true" } };
    const refused = await runProgram(program, { definitions, answers: [refusal] });
    assert.equal(refused.report.result.data.errCode, 403);
  });

  // Each row holds the test's name, the user's policies, the name given to the gate and the
  // expected error type; undefined stands for approval.
  const cases: [string, WorkflowToolPermissionPolicyMap, string, string | undefined][] = [
    ["disabled by the user", { mail: { enabled: false } }, "mail", "tool_permission_denied"],
    ["let through by the user", { " mail ": { autoApprove: true } }, " mail ", undefined],
    ["not declared", { other: { autoApprove: true } }, "other", "input_validation"],
    ["without a name", {}, " ", "input_validation"],
  ];
  for (const [name, policies, tool, type] of cases) {
    test(`a tool ${name}`, async () => {
      const { result, steps } = await runProgram(
        (context) => gate.approve({ name: tool }, context),
        { definitions, policies },
      );
      assert.equal(steps.length, 1);
      // An unexpected success makes the first operand false, which equals no error type, so the
      // assertion fails.
      if (type) assert.equal(!result.ok && result.error.type, type);
      else assert.deepEqual(result, { ok: true, data: { approved: true } });
    });
  }

  test("tools with similar names don't share an approval", async () => {
    // If special characters simply became hyphens, the first three names would all end as
    // "db-read", and one approval would count for three tools.
    const names = ["db read", "db/read", "db-read", "删除文件", "发送邮件"];
    const requests = names.map(async (name) => {
      const { report } = await runProgram((context) => gate.approve({ name }, context), {
        definitions: names.map((tool) => ({ name: tool })),
      });
      return report.pendingUserInput!.requestId;
    });
    assert.equal(new Set(await Promise.all(requests)).size, names.length);
  });
});

test("of a policy only its two switches count", () => {
  const policies = {
    mail: { enabled: "no", autoApprove: true, secret: 1 },
    other: { enabled: false },
  } as unknown as WorkflowToolPermissionPolicyMap;
  const tools = createWorkflowToolPermissionContext({
    definitions: [...definitions, { name: "mail", enabled: false }, { name: " " }],
    policies,
    workflowName: "demo",
    runId: "run-1",
  });
  assert.deepEqual(
    tools.definitions.map((tool) => tool.name),
    ["delete file", "mail"],
  );
  // "no" is not a boolean, so that switch is dropped, and "other" goes because no definition has
  // that name.
  assert.deepEqual(tools.policies, { mail: { autoApprove: true } });
  // Enabled comes out true because the first "mail" counts; the repeated one would have turned it
  // off.
  assert.deepEqual(tools.getTool(" mail "), { name: "mail", enabled: true, autoApprove: true });
});
