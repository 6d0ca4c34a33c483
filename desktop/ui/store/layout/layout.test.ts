/*
 * Drives the layout setters against the page's one shared store and reads the outcome back from
 * its state. The first test differs: it hands a raw object straight to the normalizer and touches
 * no store. Within a test the steps build on each other, so their order matters, while between
 * tests the state is put back.
 */
import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import { normalizeWorkspaceLayout } from "../record/layout.ts";
import { useDesktopStore } from "../record/index.ts";
import {
  closeTerminal,
  openTerminal,
  openWorkspaceDiagnostic,
  readShownDiagnostic,
  setTerminalHeight,
  setWorkspaceCenterView,
  setWorkspaceDiagnosticWidth,
  setWorkspacePanelWidth,
} from "./index.ts";

const initialState = useDesktopStore.getState();
// The second argument replaces the state instead of merging into it, so keys left by an earlier
// test vanish too. Project "p" is what the terminal test expects as its target.
beforeEach(() => useDesktopStore.setState({ ...initialState, selectedWorkflow: "p" }, true));

test("a stored layout is taken as far as it makes sense", () => {
  // A width of 1000 is cut to 420. The text "300" and the hidden value "yes" have the wrong type,
  // so the defaults 248 and false stand in. The absent diagnostics panel gets its defaults whole.
  const { fileList, resourceExplorer, diagnostics } = normalizeWorkspaceLayout({
    fileList: { width: 1000, hidden: true },
    resourceExplorer: { width: "300", hidden: "yes" },
    unknown: { width: 1 },
  });
  assert.deepEqual(fileList, { width: 420, hidden: true });
  assert.deepEqual(resourceExplorer, { width: 248, hidden: false });
  assert.deepEqual(diagnostics, { width: 520, hidden: true });
});

test("widths and heights are whole and keep their limits", () => {
  const readWidth = () => useDesktopStore.getState().workspaceLayout.developerAssistant.width;
  for (const [given, kept] of [
    [300.4, 320],
    [479.6, 480],
    [900, 480],
  ] as const) {
    setWorkspacePanelWidth("developerAssistant", given);
    assert.equal(readWidth(), kept);
  }
  setTerminalHeight(179.5);
  assert.equal(useDesktopStore.getState().terminalHeight, 180);
  setWorkspaceDiagnosticWidth(100);
  assert.equal(useDesktopStore.getState().workspaceLayout.diagnostics.width, 360);
});

test("the drawer closes when it is asked for what it shows", async () => {
  // Asking for logs twice opens and then hides the drawer. Asking for the diagram while logs are
  // shown switches the view, since only the same view toggles it shut.
  const steps = [
    ["logs", "logs"],
    ["logs", null],
    ["logs", "logs"],
    ["diagram", "diagram"],
  ] as const;
  for (const [view, shown] of steps) {
    await openWorkspaceDiagnostic(view, { toggle: true });
    assert.equal(readShownDiagnostic(useDesktopStore.getState()), shown);
  }
});

test("the terminal belongs to what is open on this machine, and leaves the workspace where it was", () => {
  openTerminal();
  const { terminalTarget, workspaceCenterView } = useDesktopStore.getState();
  assert.deepEqual(terminalTarget, { kind: "project", projectId: "p" });
  assert.equal(workspaceCenterView, "terminal");
  closeTerminal();
  assert.equal(useDesktopStore.getState().workspaceCenterView, "run");

  // The terminal was closed just before, so opening it works out a new target; one still open
  // would have kept its old one.
  useDesktopStore.setState({ selectedProjectSource: "server" });
  openTerminal();
  assert.equal(useDesktopStore.getState().terminalTarget, undefined);

  useDesktopStore.setState({ selectedWorkspaceFolderId: "f" });
  closeTerminal();
  assert.equal(useDesktopStore.getState().workspaceCenterView, "files");
});

test("the files are shown with the one open that says most about the project", () => {
  const entry = (path: string) => ({ path, size: 1, preview: "text" as const });
  useDesktopStore.setState({
    fileEntries: [entry("a.ts"), entry("index.ts"), entry("package.json")],
  });
  setWorkspaceCenterView("files");
  assert.equal(useDesktopStore.getState().selectedFilePath, "package.json");
});
