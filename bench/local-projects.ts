/*
 * Times how the host lists and reads local projects, against a plain walk over the same files.
 * Both measurements go through withProjects, which writes the projects and their registry to a
 * temporary folder, points the host's module at it, lets the files rest and only then calls the
 * measuring function. The host's functions are given no folder, so they depend on that
 * configuration having come first.
 */
import { lstatSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { setTimeout } from "node:timers/promises";
import { withTemporaryFolder } from "@orvanta/testing/folders";
import {
  configureLocalProjects,
  listLocalProjects,
  readLocalProjectFiles,
} from "../desktop/host/local-projects/index.ts";
import { median, time, type Measurement } from "./measurement.ts";

const TRIES = 9;

/** The list that every window opens with. Nothing is kept in memory, so it is as fast after a start. */
export async function measureProjectList(): Promise<Measurement[]> {
  const projects = Array.from({ length: 100 }, (_, index) => `project-${index}`);
  return withProjects(projects, 500, async (directory) => {
    const list = () => time(listLocalProjects);
    const look = () => time(() => visitFiles(directory, lstatSync));
    // The first listing isn't counted, since it meets projects that have never been listed.
    await list();
    const unchanged = await median(TRIES, list);
    // Comes after the unchanged listing, because from the first write on a source is no longer at
    // rest. The random number gives the file new content for each try, and the write itself is
    // done before list starts its clock.
    const changed = await median(TRIES, () => {
      writeFileSync(path.join(directory, "project-7/index.ts"), `${SOURCE}// ${Math.random()}`);
      return list();
    });
    const bare = await median(TRIES, look);
    return [
      { what: "list 100 projects of 500 files", value: unchanged, unit: "ms", atMost: 500 },
      { what: "… against a bare look at each file", value: unchanged / bare, unit: "×", atMost: 3 },
      { what: "… when one project changed", value: changed / unchanged, unit: "×", atMost: 1.5 },
    ];
  });
}

export async function measureLargeProject(): Promise<Measurement[]> {
  return withProjects(["large"], 5000, async (directory) => {
    const folder = path.join(directory, "large");
    const readProject = () => time(() => readLocalProjectFiles("large"));
    await median(TRIES, readProject); // The memory grows to its size first.
    const read = await median(TRIES, readProject);
    const bare = await median(TRIES, () =>
      time(() => {
        // Keeps the texts until the walk ends, so the bare reading also has to hold the whole
        // project in memory.
        const texts: string[] = [];
        visitFiles(folder, (file) => texts.push(readFileSync(file, "utf8")));
      }),
    );
    const what = "read a project of 5,000 files, against bare reading";
    return [{ what, value: read / bare, unit: "×", atMost: 2.5 }];
  });
}

/**
 * Ends with a line break, so the comment that measureProjectList appends stands on a line of its
 * own.
 */
const SOURCE = 'export default workflow.defineExecutor({ projectType: "workflow" });\n';

/** Registers new projects, whose sources have rested long enough to count as unchanged. */
function withProjects(
  ids: string[],
  fileCount: number,
  measure: (directory: string) => Promise<Measurement[]>,
): Promise<Measurement[]> {
  return withTemporaryFolder(async (directory) => {
    const now = new Date().toISOString();
    const projects = ids.map((id) => {
      const folderPath = path.join(directory, id);
      writeProject(folderPath, id, fileCount);
      const common = { id, packageId: id, name: id, version: "1.0.0", projectType: "workflow" };
      return [id, { ...common, folderPath, dirty: false, importedAt: now, updatedAt: now }];
    });
    const registry = JSON.stringify({ projects: Object.fromEntries(projects) });
    writeFileSync(path.join(directory, "local-projects.json"), registry);
    configureLocalProjects({ userData: directory, documents: directory });
    // This is the promise version imported above, not the global setTimeout, so it can be awaited.
    // Without the rest, the files just written would not count as unchanged.
    await setTimeout(2500);
    return await measure(directory);
  });
}

function writeProject(folder: string, id: string, fileCount: number): void {
  // Throws if the folder is already there, so an id given twice fails here and doesn't silently
  // replace an entry in the registry.
  mkdirSync(folder);
  const packageJson = JSON.stringify({ id, name: id, version: "1.0.0" });
  writeFileSync(path.join(folder, "package.json"), packageJson);
  writeFileSync(path.join(folder, "index.ts"), SOURCE);
  // Starts at 2 because package.json and index.ts are the first two files: a count of 500 adds
  // 2.ts to 499.ts, which makes 500. They are spread over 25 folders, so 27.ts lands in src-2
  // beside 2.ts.
  for (let index = 2; index < fileCount; index += 1) {
    const parent = path.join(folder, `src-${index % 25}`);
    mkdirSync(parent, { recursive: true });
    writeFileSync(path.join(parent, `${index}.ts`), "export const value = 1;\n".repeat(80));
  }
}

/**
 * Goes down into folders and calls visit for everything else, with the path as its sole argument,
 * which is why lstatSync can be handed in as it is. A symbolic link to a folder counts as a file
 * here and isn't followed.
 */
function visitFiles(directory: string, visit: (file: string) => unknown): void {
  for (const entry of readdirSync(directory, { withFileTypes: true })) {
    const file = path.join(directory, entry.name);
    if (entry.isDirectory()) visitFiles(file, visit);
    else visit(file);
  }
}
