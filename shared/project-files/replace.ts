import { lstatSync, readdirSync, readFileSync, writeFileSync, type Dirent } from "node:fs";
import path from "node:path";
import {
  createPortableLocalPathKey,
  shouldExcludePackagePath,
} from "@orvanta/shared/project-paths";
import {
  createWorkflowUploadMatcher,
  joinWorkflowIgnoreRules,
  readWorkflowIgnoreFile,
  WORKFLOW_IGNORE_FILE,
  type WorkflowUploadMatcher,
} from "@orvanta/shared/project-upload";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { isGitPath } from "./git-files.ts";
import type { Move } from "./moves.ts";
import { pauseWhenDue } from "./pauses.ts";
import { moveStagedFiles, type MoveJournal } from "./staged-moves.ts";
import { isEnvironmentPath, writeWorkflowFilesToFolder } from "./write.ts";

/**
 * Puts a new set of files, with normalised paths, in the place of a project's old one. What belongs to no project
 * stays in every folder: installed packages, the history, the user's environment. So does what the project's rules
 * keep from the server, the old ones and the new ones, as it may lie nowhere else. A failure at any point leaves the
 * old files as they were. Answers the new files that gave way to the user's own, where these are others.
 */
export async function replaceProjectFiles(
  folder: string,
  files: readonly WorkflowSourceFile[],
  journal: MoveJournal,
): Promise<string[]> {
  const ownFiles: string[] = [];
  await moveStagedFiles(path.dirname(folder), journal, async (next, previous) => {
    await writeWorkflowFilesToFolder(next, files);
    const ownRules = (await readWorkflowIgnoreFile(folder, { mayBeUtf16: true })) ?? "";
    const newRules = (await readWorkflowIgnoreFile(next)) ?? "";
    const { leaving, keptBack } = await listLeaving(folder, [ownRules, newRules]);
    const rules = keepOwnRules({ own: ownRules, arriving: newRules }, keptBack, folder, next);
    const { arriving, replaced, givingWay } = listArriving(folder, next, leaving, rules);
    ownFiles.push(...givingWay);
    return [
      ...planMoves(folder, previous, [...leaving, ...replaced]),
      ...planMoves(next, folder, arriving),
    ];
  });
  return ownFiles;
}

function planMoves(from: string, to: string, names: readonly string[]): Move[] {
  return names.map((name) => ({ from: path.join(from, name), to: path.join(to, name) }));
}

function staysWithUser(name: string): boolean {
  return shouldExcludePackagePath(name) || isEnvironmentPath(name) || isGitPath(name);
}

/** The old files, and whole folders in which nothing stays. Names as well what any of the rules keep there. */
async function listLeaving(
  folder: string,
  rulesTexts: readonly string[],
): Promise<{ leaving: string[]; keptBack: string[] }> {
  const rules = rulesTexts.map((text) => createWorkflowUploadMatcher(text));
  const keptBack: string[] = [];

  const stays = (entry: Dirent, name: string): boolean => {
    // Every version brings its own, which names the packages that the new program needs.
    if (createPortableLocalPathKey(name) === "package.json") return false;
    const isKeptBack = rules.some((one) => one.ignores(name, { directory: !entry.isFile() }));
    if (isKeptBack) keptBack.push(name);
    return isKeptBack || staysWithUser(entry.name);
  };
  /** Answers nothing when the whole directory leaves. */
  const listDirectory = async (directory: string): Promise<string[] | undefined> => {
    await pauseWhenDue();
    const entries = readdirSync(path.join(folder, directory), { withFileTypes: true });
    const others = entries.filter((entry) => !stays(entry, directory + entry.name));
    let isWhole = others.length === entries.length;
    const leaving: string[] = [];
    for (const entry of others) {
      const name = directory + entry.name;
      const inner = entry.isDirectory() ? await listDirectory(`${name}/`) : undefined;
      if (inner) isWhole = false;
      leaving.push(...(inner ?? [name]));
    }
    return isWhole ? undefined : leaving;
  };
  return { leaving: (await listDirectory("")) ?? readdirSync(folder), keptBack };
}

/**
 * The rules that arrive may let something go to the server that stays here. Then the user's own stay with them. Of
 * two that name the same path, the later one decides. That is an arriving one, which may upload a file that has come
 * with it, unless it would undo what keeps something of the user's here. Answers the rules that hold from now on.
 */
function keepOwnRules(
  { own, arriving }: Record<"own" | "arriving", string>,
  keptBack: readonly string[],
  folder: string,
  next: string,
): string {
  const letFilesGo = (rulesText: string, isMeant?: (name: string) => boolean) => {
    const rules = createWorkflowUploadMatcher(rulesText);
    return keptBack.some((name) => wouldBeUploaded(name, rules, folder, isMeant));
  };
  if (!letFilesGo(arriving)) return arriving;

  let rules = joinWorkflowIgnoreRules(own, arriving);
  if (letFilesGo(rules, (name) => !hasArrived(name, folder, next))) {
    // The history is kept back without a rule in the file, until a "!.git" arrives.
    rules = joinWorkflowIgnoreRules(joinWorkflowIgnoreRules(arriving, ".git"), own);
  }
  writeFileSync(path.join(next, WORKFLOW_IGNORE_FILE), rules);
  return rules;
}

/** Whether the rules let the file go to the server, or one that is meant within the folder. */
function wouldBeUploaded(
  name: string,
  rules: WorkflowUploadMatcher,
  folder: string,
  isMeant = (_name: string) => true,
): boolean {
  const place = path.join(folder, name);
  const status = lstatSync(place);
  if (rules.ignores(name, { directory: !status.isFile() })) return false;
  return status.isDirectory()
    ? readdirSync(place).some((inner) =>
        wouldBeUploaded(`${name}/${inner}`, rules, folder, isMeant),
      )
    : isMeant(name);
}

/** Whether a file lies here just as the server has it, and so is nobody's own. */
function hasArrived(name: string, folder: string, next: string): boolean {
  try {
    const arrived = readFileSync(path.join(next, name));
    const place = path.join(folder, name);
    return lstatSync(place).isFile() && arrived.equals(readFileSync(place));
  } catch {
    return false; // Most have never been there.
  }
}

/**
 * The new files, and whole folders whose places are free. Those that meet what the user keeps from the server give way
 * to it; other files that stay, such as packages that the rules let go there, give way to new ones.
 */
function listArriving(
  folder: string,
  next: string,
  leaving: readonly string[],
  rulesText: string,
): Record<"arriving" | "replaced" | "givingWay", string[]> {
  const rules = createWorkflowUploadMatcher(rulesText);
  const freeKeys = new Set(leaving.map(createPortableLocalPathKey));
  const arriving: string[] = [];
  const replaced: string[] = [];
  const givingWay: string[] = [];

  const listDirectory = (directory: string): void => {
    for (const entry of readdirSync(path.join(next, directory), { withFileTypes: true })) {
      const name = directory + entry.name;
      const present = lstatSync(path.join(folder, name), { throwIfNoEntry: false });
      if (freeKeys.has(createPortableLocalPathKey(name)) || !present) {
        arriving.push(name);
      } else if (present.isDirectory()) {
        if (!entry.isDirectory()) throw new Error(`Project file path ${name} is a directory.`);
        listDirectory(`${name}/`);
      } else if (present.isSymbolicLink() || isEnvironmentPath(name) || rules.ignores(name)) {
        if (!hasArrived(name, folder, next)) givingWay.push(name);
      } else {
        replaced.push(name);
        arriving.push(name);
      }
    }
  };
  listDirectory("");
  return { arriving, replaced, givingWay };
}
