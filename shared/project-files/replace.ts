import { existsSync, lstatSync, readdirSync, writeFileSync, type Dirent } from "node:fs";
import path from "node:path";
import {
  assertExistingPathHasNoSymbolicLinks,
  lstatIfPresent,
} from "@orvanta/shared/project-package/folder";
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
 * stays in every folder: installed packages, the history, the user's environment. So does what the project's own
 * rules keep from the server, as it may lie nowhere else. A failure at any point leaves the old files as they
 * were. Answers the new files that gave way to the user's own.
 */
export async function replaceProjectFiles(
  folder: string,
  files: readonly WorkflowSourceFile[],
  journal: MoveJournal,
): Promise<string[]> {
  const ownFiles = files
    .map((file) => file.path)
    .filter(isEnvironmentPath)
    .filter((name) => existsSync(path.join(folder, name)));
  const others = files.filter((file) => !ownFiles.includes(file.path));
  await moveStagedFiles(path.dirname(folder), journal, async (next, previous) => {
    await writeWorkflowFilesToFolder(next, others);
    const { leaving, keptBack } = await listLeaving(folder, next);
    await keepOwnRules(keptBack, folder, next);
    const { arriving, replaced } = await listArriving(folder, next, leaving);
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

/** The old files, and whole folders in which nothing stays. Names as well what the project's rules keep there. */
async function listLeaving(
  folder: string,
  next: string,
): Promise<{ leaving: string[]; keptBack: string[] }> {
  const rulesText = await readWorkflowIgnoreFile(folder, { mayBeUtf16: true });
  const rules = createWorkflowUploadMatcher(rulesText);
  const keptBack: string[] = [];

  const stays = (entry: Dirent, name: string): boolean => {
    const isKeptBack =
      rules.ignores(name, { directory: !entry.isFile() }) &&
      // What a link leads to stays anyway, so the link gives way to what arrives in its place.
      !(entry.isSymbolicLink() && existsSync(path.join(next, name)));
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
 * The rules that arrive may let something go to the server that stays here and did not come from there. Then the
 * user's own stay with them. Of two that name the same path, the later one decides. That is an arriving one, which
 * may upload a file that has just come, unless it would undo what keeps something here.
 */
async function keepOwnRules(
  keptBack: readonly string[],
  folder: string,
  next: string,
): Promise<void> {
  const letOwnFilesGo = (rulesText: string) => {
    const rules = createWorkflowUploadMatcher(rulesText);
    return keptBack.some((name) => wouldBeUploaded(name, rules, folder, next));
  };
  const arriving = (await readWorkflowIgnoreFile(next)) ?? "";
  if (!letOwnFilesGo(arriving)) return;

  const own = (await readWorkflowIgnoreFile(folder, { mayBeUtf16: true })) ?? "";
  let rules = joinWorkflowIgnoreRules(own, arriving);
  if (letOwnFilesGo(rules)) {
    // The history is kept back without a rule in the file, until a "!.git" arrives.
    rules = joinWorkflowIgnoreRules(joinWorkflowIgnoreRules(arriving, ".git"), own);
  }
  writeFileSync(path.join(next, WORKFLOW_IGNORE_FILE), rules);
}

function wouldBeUploaded(
  name: string,
  rules: WorkflowUploadMatcher,
  folder: string,
  next: string,
): boolean {
  const place = path.join(folder, name);
  const status = lstatSync(place);
  if (rules.ignores(name, { directory: !status.isFile() })) return false;
  return status.isDirectory()
    ? readdirSync(place).some((inner) => wouldBeUploaded(`${name}/${inner}`, rules, folder, next))
    : !existsSync(path.join(next, name));
}

/** The new files, and whole folders whose places are free. Files that stay give way to new ones one by one. */
async function listArriving(
  folder: string,
  next: string,
  leaving: readonly string[],
): Promise<{ arriving: string[]; replaced: string[] }> {
  const freeKeys = new Set(leaving.map(createPortableLocalPathKey));
  const arriving: string[] = [];
  const replaced: string[] = [];

  const listDirectory = async (directory: string): Promise<void> => {
    for (const entry of readdirSync(path.join(next, directory), { withFileTypes: true })) {
      const name = directory + entry.name;
      const isFree = freeKeys.has(createPortableLocalPathKey(name));
      const present = isFree ? undefined : await lstatIfPresent(path.join(folder, name));
      if (present) {
        await assertExistingPathHasNoSymbolicLinks(folder, name);
        const isDirectory = present.isDirectory();
        if (isDirectory !== entry.isDirectory()) {
          throw new Error(`Project file path ${name} is a ${isDirectory ? "directory" : "file"}.`);
        }
        if (isDirectory) {
          await listDirectory(`${name}/`);
          continue;
        }
        replaced.push(name);
      }
      arriving.push(name);
    }
  };
  await listDirectory("");
  return { arriving, replaced };
}
