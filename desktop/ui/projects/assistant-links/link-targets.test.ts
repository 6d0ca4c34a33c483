/*
 * Checks which link targets are listed, in what order and under which names, and how direct links
 * are counted. Plain objects stand in for the host's data.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { countDirectLinks, listManualTargets, isFound } from "./link-targets.ts";

/**
 * Of the capabilities the code under test reads editSource alone, and here it follows from the
 * origin.
 */
const project = (id: string, name: string, origin: "user" | "builtin" = "user") => ({
  id,
  name,
  origin,
  capabilities: { editSource: origin === "user" } as any,
});

test("what is linked stays in sight, also when it can't be reached any more", () => {
  const known = {
    project: { id: "own" },
    projects: [
      project("own", "Own"),
      project("b", "Beta"),
      project("a", "alpha"),
      project("chat", "Chat", "builtin"),
    ],
    folders: [
      { id: "notes", name: "Notes", available: true },
      { id: "moved", name: "Moved", available: true },
      { id: "lost", name: "Lost", available: false },
    ],
    warnings: [{ target: { kind: "folder", folderId: "moved" } as const }, {}],
  };
  // Each id is lost in its own way: "gone" is in no list, "chat" is built in, "lost" is not
  // available, and "moved" looks available but has a warning. "b" and "notes" are still within
  // reach.
  const selection = {
    projectIds: new Set(["gone", "b", "chat"]),
    folderIds: new Set(["moved", "lost", "notes"]),
  };
  const list = (search: string) =>
    listManualTargets(known, selection)
      .filter((target) => isFound(target, search))
      .map(({ name, isUnavailable }) => `${name}${isUnavailable ? " unavailable" : ""}`);
  // Projects come before folders, sorted by name without regard to case. The unavailable ones
  // follow, again projects first, but sorted by id. "Own" is left out, as a project can't link to
  // itself.
  assert.deepEqual(list(""), [
    "alpha",
    "Beta",
    "Notes",
    "Chat unavailable",
    "gone unavailable",
    "Lost unavailable",
    "Moved unavailable",
  ]);
  // Spaces around the search and its case don't matter.
  assert.deepEqual(list(" GO"), ["gone unavailable"]);
  assert.deepEqual(list("notes"), ["Notes"]);
});

test("a project that is linked in two ways counts once, and a tick not before it is saved", () => {
  const selection = { projectIds: new Set(["a", "b", "c"]), folderIds: new Set(["f"]) };
  const links = {
    directManualProjectIds: ["a"],
    directManualFolderIds: ["a"],
    directAutomaticProjectIds: ["a", "b"],
  };
  // Projects a and b make two, and the folder is the third although its id is also "a". The
  // selection plays no part.
  assert.equal(countDirectLinks(links, selection), 3);
  // Without links the ticks are counted: three projects and one folder.
  assert.equal(countDirectLinks(undefined, selection), 4);
});
