/*
 * Runs the developer assistant's preparation against a test store, first with the host's real
 * answers and then with some of them replaced. It checks which tools a folder leaves, that a
 * failed update does not stop an installed assistant, and that each kind of failure reaches the
 * caller as its own message.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { BUILTIN_SOURCES } from "@orvanta/testing/builtin-projects";
import { startTestStore } from "@orvanta/testing/store";
import type { DesktopBridge } from "../../../host/bridge/contract.ts";
import { createAssistantPanelContext, useDesktopStore } from "../index.ts";

// The expected messages below are the English texts, so the language is fixed before they are
// translated.
initI18n({ preference: "en" });

const folder = { kind: "folder", folderId: "f" } as const;

test("the assistant opens with what is installed, and says why it can't", async (t) => {
  await startTestStore(t, { WORKFLOW_BUILTIN_PROJECTS_SOURCE_ROOT: BUILTIN_SOURCES });
  const { workflowId, structure } = await createAssistantPanelContext(folder);
  assert.equal(useDesktopStore.getState().localProjects.at(-1)!.origin, "builtin");
  const tools = structure.structure.tools!.map(({ name }) => name);
  // A folder has no board whose configurations could be changed.
  assert.equal(tools.length, 3);
  assert.ok(!tools.includes("workflow-host_host_project_configuration"));

  // Kept once, so that each call of answerWith wraps this host and not the proxy of the call
  // before. The replaced answers therefore don't add up from one case to the next.
  const host = window.orvantaDesktop;
  const answerWith = (answers: Partial<Record<keyof DesktopBridge, object>>) => {
    const orvantaDesktop = new Proxy(host, {
      get: (_host, name: keyof DesktopBridge) =>
        name in answers ? async () => answers[name] : host[name],
    });
    Object.assign(window, { orvantaDesktop });
  };
  // With an installedVersion the failure is passed over and the same project is found; the first
  // refusal below reuses it without one, and there it is thrown.
  const failed = { status: "failed", error: "The disk is full." };
  answerWith({ installBuiltinProject: { ...failed, installedVersion: "1.0.0" } });
  assert.equal((await createAssistantPanelContext(folder)).workflowId, workflowId);

  // A failed inspection that gives no reason. The cases below add one in stderr, which is expected
  // trimmed, or in the diagnostics of the structure; as it stands, it leads to the general
  // message.
  const refused = { exitCode: 1, structure: null, stdout: "", stderr: "" };
  const refusals: [answers: Parameters<typeof answerWith>[0], message: string][] = [
    [{ installBuiltinProject: failed }, "The disk is full."],
    [
      { installBuiltinProject: { status: "failed" } },
      "Failed to install the developer assistant. Please retry.",
    ],
    [{ inspectLocalProjectStructure: { ...refused, stderr: " It is broken.\n" } }, "It is broken."],
    [
      {
        inspectLocalProjectStructure: {
          ...refused,
          structure: { diagnostics: { error: { message: "It has no executor." } } },
          stdout: "{}",
        },
      },
      "It has no executor.",
    ],
    [
      { inspectLocalProjectStructure: refused },
      "Unable to read the developer assistant conversation structure.",
    ],
    [
      { listLocalProjects: [] },
      "The developer assistant was installed, but its local workspace registration is not ready yet. Please retry.",
    ],
  ];
  // The message is compared as a whole, so wording added around a reason would fail the case.
  for (const [answers, message] of refusals) {
    answerWith(answers);
    await assert.rejects(createAssistantPanelContext(folder), { message });
  }
});
