/*
 * Checks how the items of the home page are listed, found and sorted, on sample projects that have
 * gone through the real mergeProjectSummaries. The first two tests share these samples and can do
 * so in any order, because filtering and sorting leave the list they are given unchanged. The last
 * test makes projects of its own.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { mergeProjectSummaries } from "../../model/projects/index.ts";
import {
  filterHomeWorkspaceItems,
  listCloudItems,
  listLocalItems,
  sortHomeWorkspaceItems,
} from "./items.ts";

initI18n({ preference: "en" });

/**
 * Every sample project carries the Chinese name, so a search for it would find them all if the
 * declarations were not heeded.
 */
const info = { localizedNames: { "zh-CN": "天气" }, platformSupport: { mode: "agnostic" } };
/**
 * `more` is spread last and wins even with undefined: `updatedAt: undefined` takes the default
 * time away.
 */
const project = (id: string, name: string, more = {}) => ({
  id,
  name,
  projectType: "workflow",
  projectInfo: { ...info, declarations: [] },
  updatedAt: "2026-05-01T10:00:00.000Z",
  folderPath: `/home/ada/${id}`,
  ...more,
});

/**
 * id-1 is on both sides with different times, id-4 is hidden, id-5 has just a time of creation and
 * id-6 none at all. `as never` lets these partial records past the type check.
 */
const workflows = mergeProjectSummaries({
  localProjects: [
    project("id-1", "weather", { projectInfo: { ...info, declarations: ["multilingual"] } }),
    project("id-2", "Äpfel", { updatedAt: "2026-05-02T10:00:00.000Z", projectType: "kanban" }),
    project("id-3", "zebra", { folderPath: String.raw`C:\Users\ada\Stripes` }),
    project("id-4", "hidden", { homeVisible: false }),
  ],
  serverWorkflows: [
    project("id-1", "weather", { updatedAt: "2026-04-01T10:00:00.000Z" }),
    project("id-5", "cloudy", { updatedAt: undefined, createdAt: "2026-04-02T10:00:00.000Z" }),
    project("id-6", "timeless", { updatedAt: undefined }),
  ],
} as never);
/**
 * Shares its name with id-3 to make a tie when sorting by name, and has the latest time of all
 * local entries.
 */
const folder = { id: "f", name: "zebra", folderPath: "/srv/Recipes", updatedAt: "2026-05-03" };
const local = listLocalItems(workflows, [folder] as never, "zh-CN");

test("entries are found by what they are called, a folder by its path and a project by its id and folder", () => {
  const find = (search: string, kind: "all" | "folder" | "kanban" = "all") =>
    filterHomeWorkspaceItems(local, { search, kind })
      .map(({ id }) => id)
      .sort();
  // Blanks count as no search. id-4 is missing because listLocalItems has dropped it before any
  // filtering.
  assert.deepEqual(find("  "), ["f", "id-1", "id-2", "id-3"]);
  assert.deepEqual(find(" ZEB "), ["f", "id-3"]);
  assert.deepEqual(find("recipes"), ["f"]);
  // The projects do lie below this path, but of a project's path just the last part is searched.
  assert.deepEqual(find("/home/ada"), []);
  assert.deepEqual(find("ID-3"), ["id-3"]);
  // Backslashes separate as well: the last part of the Windows path is "Stripes".
  assert.deepEqual(find("stripes"), ["id-3"]);
  // Only one of them says that it speaks more than one language.
  assert.deepEqual(find("天气"), ["id-1"]);
  assert.deepEqual(find("", "folder"), ["f"]);
  assert.deepEqual(find("", "kanban"), ["id-2"]);
});

test("entries are sorted as readers look for names; without a time they come last", () => {
  const names = (sort: "name" | "recent", items = local) =>
    sortHomeWorkspaceItems(items, sort).map(({ name, kind }) => `${name} ${kind}`);
  const english = listLocalItems(workflows, [folder] as never, "en");
  // By bare character codes "Äpfel" would come last, as Ä stands behind z. The two entries named
  // "zebra" compare equal and keep the order of the list, the project before the folder.
  assert.deepEqual(names("name", english), [
    "Äpfel project",
    "weather project",
    "zebra project",
    "zebra folder",
  ]);
  assert.equal(names("recent")[0], "zebra folder");
  // "cloudy" falls back to its creation on 2 April and so precedes "weather", whose server side is
  // of 1 April. The local edit of "weather" on 1 May doesn't count here.
  const cloud = listCloudItems(workflows, "en");
  assert.deepEqual(names("recent", cloud), [
    "cloudy project",
    "weather project",
    "timeless project",
  ]);
});

test("a project keeps a card of its own when another one has taken its folder", () => {
  const folderPath = "/home/ada/tea";
  const localProjects = [
    project("id-1", "coffee", { folderPath }),
    project("id-2", "tea", { folderPath }),
  ];
  const shared = mergeProjectSummaries({ localProjects, serverWorkflows: [] } as never);
  const keys = listLocalItems(shared, [], "en").map(({ key }) => key);
  // Both projects have the same time. The owners are noted from the back of the list, so the one
  // in front is written last and keeps the folder as its key, while id-2 falls back to its id.
  assert.deepEqual(keys.sort(), [folderPath, "id-2"]);
});
