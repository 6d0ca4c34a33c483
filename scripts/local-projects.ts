/**
 * Tries out the desktop's registry of projects and folders without a window:
 *
 *     node scripts/local-projects.ts create "My project"
 *     node scripts/local-projects.ts list
 *
 * The registry and the new projects lie in a folder of their own, which `--data` names.
 */
import { tmpdir } from "node:os";
import path from "node:path";
import { text } from "node:stream/consumers";
import { parseArgs } from "node:util";
import {
  cloneLocalProject,
  configureLocalProjects,
  createLocalProjectFromFiles,
  createLocalProjectWatcher,
  listLocalProjects,
  listLocalWorkspaceFolders,
  openLocalWorkspaceDirectory,
  readLocalProjectEnvConfig,
  readLocalProjectFiles,
  saveLocalProjectEnvConfig,
  saveLocalProjectFiles,
} from "../desktop/host/local-projects/index.ts";

const EXAMPLE_FILES = [
  { path: "package.json", content: JSON.stringify({ id: "", name: "", version: "0.1.0" }) },
  {
    path: "index.ts",
    content: `export default workflow.defineExecutor({ projectType: "workflow" });\n`,
  },
];

interface Command {
  /** Optional arguments stand in brackets. */
  args: string[];
  help: string;
  /**
   * Gets the arguments as typed. Optional ones that were left out arrive as undefined, though the
   * type says string.
   */
  run(...args: string[]): Promise<unknown>;
}

const COMMANDS: Record<string, Command> = {
  open: {
    args: ["FOLDER"],
    help: "as a project, or beside the projects",
    run: async (folder) => {
      const opened = await openLocalWorkspaceDirectory(folder);
      // A copy has neither project nor folder to unpack, so it is shown as it came.
      if (opened.kind === "copy") return opened;
      const { kind, result } = opened;
      return { kind, ...("project" in result ? result.project : result.folder) };
    },
  },
  list: {
    args: [],
    help: "projects with their cards and capabilities, and folders",
    run: async () => ({
      projects: await listLocalProjects(),
      folders: await listLocalWorkspaceFolders(),
    }),
  },
  create: {
    args: ["NAME", "[PARENT]"],
    help: "a project with an empty workflow",
    run: async (displayName, parentDirectoryPath) =>
      (
        await createLocalProjectFromFiles({
          displayName,
          parentDirectoryPath,
          files: EXAMPLE_FILES,
        })
      ).project,
  },
  clone: {
    args: ["ID", "NAME", "[PARENT]"],
    help: "a copy of a project",
    run: async (id, displayName, parentDirectoryPath) =>
      (await cloneLocalProject(id, { displayName, parentDirectoryPath })).project,
  },
  read: {
    args: ["ID", "[FILE]"],
    help: "all files, or the text of one",
    run: async (id, name) => {
      const { files, entries } = await readLocalProjectFiles(id, { entries: [], openPath: name });
      // Without a name the list of entries is the answer; a name that no file has gives undefined.
      return name === undefined ? entries : files.find((file) => file.path === name)?.content;
    },
  },
  save: {
    args: ["ID", "FILE"],
    help: "with the text of standard input",
    run: async (id, name) => {
      const { files } = await readLocalProjectFiles(id);
      // The whole list is saved, so the other files must go along. A name that isn't there yet
      // adds a file.
      const others = files.filter((file) => file.path !== name);
      // Waits for the end of the input; nothing is saved before that.
      const file = { path: name, content: await text(process.stdin) };
      return (await saveLocalProjectFiles(id, [...others, file])).entries;
    },
  },
  env: {
    args: ["ID", "[NAME=VALUE...]"],
    help: "reads the environment, or adds to it",
    run: async (id, ...assignments) => {
      const { customVars } = await readLocalProjectEnvConfig(id);
      const added = assignments.map((assignment) => {
        // Only the first "=" separates: "URL=a=b" gives the key "URL" and the value "a=b", and
        // "URL" alone gives an empty value.
        const [key = "", ...value] = assignment.split("=");
        return { key, value: value.join("=") };
      });
      if (added.length === 0) return customVars;
      // What is there already is passed on too, with the additions after it.
      const saved = { systemVars: [], customVars: [...customVars, ...added] };
      return (await saveLocalProjectEnvConfig(id, saved)).customVars;
    },
  },
  watch: {
    args: ["ID"],
    help: "until Ctrl+C",
    run: async (id) => {
      await createLocalProjectWatcher(id, (event) => {
        console.log(`${event.changedPath}: ${event.ok ? "changed" : event.errMessage}`);
      });
      // Printed as the result once the watcher is set up; the changes are printed by the callback,
      // apart from it.
      return "Watching.";
    },
  },
};

function describeCommands(): string {
  // The longest call, that of `clone` or `env`, has 22 characters. One of 28 or more would run
  // into its help text.
  return Object.entries(COMMANDS)
    .map(([name, { args, help }]) => `  ${[name, ...args].join(" ").padEnd(28)}${help}`)
    .join("\n");
}

/**
 * The default folder is the same for each run, so that `list` finds what an earlier `create` made.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { data: { type: "string", default: path.join(tmpdir(), "orvanta-local-projects") } },
});
const [name = "", ...args] = positionals;
/**
 * A plain lookup would also find what every object inherits, such as "toString".
 */
const command = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined;

// Only arguments without brackets are required: `clone` needs two of its three. Surplus ones are
// not refused.
if (!command || args.length < command.args.filter((arg) => !arg.startsWith("[")).length) {
  console.error(`node scripts/local-projects.ts [--data FOLDER] COMMAND\n\n${describeCommands()}`);
  process.exitCode = 1;
} else {
  const data = path.resolve(values.data);
  // Has to come before the command runs, as this tells the registry where it lies.
  configureLocalProjects({ userData: data, documents: data });
  try {
    // Without `depth: null`, deeply nested values would be cut to "[Object]". A text, as from
    // `read ID FILE`, comes out quoted, not raw.
    console.dir(await command.run(...args), { depth: null });
  } catch (error) {
    console.error(error instanceof Error ? error.message : error);
    // Unlike `process.exit()`, this lets pending output finish.
    process.exitCode = 1;
  }
}
