/** A user's home for tests, with a registry of its own. */
import { mkdir, mkdtemp, readFile, realpath, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { configureLocalProjects, type LocalProjectSettings } from "./state.ts";

const WORKFLOW_SOURCE = 'export default workflow.defineExecutor({ projectType: "workflow" });';

export interface TestHome {
  directory: string;
  /** What local projects were configured with. */
  settings: Required<LocalProjectSettings>;
  registryFile: string;
  /** Writes files below a folder of the home and answers the folder's path. */
  write(folder: string, files: Record<string, string | Buffer>): Promise<string>;
  readRegistryFile(): Promise<{ projects: Record<string, any>; folders: Record<string, any> }>;
}

/** The home is removed at the end of the test, or of the file of tests whose `after` is given. */
export async function createTestHome(context: {
  after(remove: () => Promise<void>): void;
}): Promise<TestHome> {
  const directory = await realpath(await mkdtemp(path.join(tmpdir(), "local-projects-")));
  context.after(() => rm(directory, { recursive: true }));
  const userData = path.join(directory, "user-data");
  const settings: Required<LocalProjectSettings> = {
    userData,
    documents: path.join(directory, "documents"),
    storedProjects: { assertIdle() {}, holdWrites: (change) => change(async () => {}) },
  };
  configureLocalProjects(settings);
  // What runs from a terminal have kept.
  process.env["WORKFLOW_KV_STORE_DIR"] = path.join(directory, "terminal-values");
  const registryFile = path.join(userData, "local-projects.json");
  return {
    directory,
    settings,
    registryFile,
    async write(folder, files) {
      const root = path.join(directory, folder);
      await mkdir(root, { recursive: true });
      for (const [name, content] of Object.entries(files)) {
        await mkdir(path.dirname(path.join(root, name)), { recursive: true });
        await writeFile(path.join(root, name), content);
      }
      return root;
    },
    readRegistryFile: async () => JSON.parse(await readFile(registryFile, "utf8")),
  };
}

/** The files of a small workflow project. */
export function workflowFiles(packageJson: object = {}, source = WORKFLOW_SOURCE) {
  return {
    "package.json": JSON.stringify({ id: "", name: "Demo", version: "1.0.0", ...packageJson }),
    "index.ts": source,
  };
}
