/** Which paths of a project are kept from being uploaded, most of them by its `.workflowignore`. */
import ignore from "ignore";
import {
  createPortableLocalPathKey,
  isPathBelowFolder,
  normalizeSlash,
} from "@orvanta/shared/project-paths";

export const WORKFLOW_IGNORE_FILE = ".workflowignore";

/** Hold before the project's own rules, which may undo them. */
const STANDARD_RULES = [
  // Installed packages are made for this machine and full of links, and the server installs its own.
  "node_modules/",
  ".venv/", // Those of Python.
  "venv/",
  // The history, with every key that was ever committed. Of submodules and worktrees it is a file.
  ".git",
  // What is just being written, or was left by a killed process: perhaps a file that the rules keep out.
  "*.????????-????-????-????-????????????.tmp",
];

interface WorkflowUploadPathOptions {
  /** Writes the path with one "/" at its end, by which rules know a directory. */
  directory?: boolean;
}

export interface WorkflowUploadMatcher {
  ignores(relativePath: string, options?: WorkflowUploadPathOptions): boolean;
  /** The line that keeps a path out, as it stands in the file. */
  explain(relativePath: string, options?: WorkflowUploadPathOptions): string | undefined;
  /** Fails for the first path that is kept out. */
  assertRequiredPaths(relativePaths: readonly string[]): void;
}

export function normalizeWorkflowUploadPath(
  relativePath: string,
  { directory = false }: WorkflowUploadPathOptions = {},
): string {
  const path = normalizeSlash(relativePath)
    .replace(/^\.\/+/, "")
    .replace(/\/+$/, "");
  if (!isPathBelowFolder(path)) {
    throw new Error(`Invalid workflow upload path ${JSON.stringify(relativePath)}.`);
  }
  return directory ? `${path}/` : path;
}

export function createWorkflowUploadPortablePathKey(relativePath: string): string {
  return createPortableLocalPathKey(normalizeWorkflowUploadPath(relativePath));
}

/** Takes the text of the ignore file, or nothing where there is none. */
export function hasWorkflowIgnoreRules(content: string | undefined): boolean {
  return splitRules(content).some((line) => line.trim() !== "" && !line.trim().startsWith("#"));
}

export function createWorkflowUploadMatcher(content?: string): WorkflowUploadMatcher {
  const rules = [...STANDARD_RULES, ...splitRules(content)];
  const matcher = ignore().add(rules);

  const ignores = (relativePath: string, options?: WorkflowUploadPathOptions) => {
    const path = normalizeWorkflowUploadPath(relativePath, options);
    return path !== WORKFLOW_IGNORE_FILE && matcher.ignores(path);
  };
  const explain = (relativePath: string, options?: WorkflowUploadPathOptions) =>
    ignores(relativePath, options)
      ? findEffectiveWorkflowIgnoreRule(normalizeWorkflowUploadPath(relativePath, options), rules)
      : undefined;

  return {
    ignores,
    explain,
    assertRequiredPaths(relativePaths) {
      const excluded = relativePaths.find((path) => ignores(path));
      if (excluded === undefined) return;
      const path = JSON.stringify(normalizeWorkflowUploadPath(excluded));
      const rule = JSON.stringify(explain(excluded));
      throw new Error(
        `Required upload path ${path} is excluded by ${WORKFLOW_IGNORE_FILE} by rule ${rule}.`,
      );
    },
  };
}

/** Of two rules that name the same path, the later one decides. The earlier ones go without what the later repeat. */
export function joinWorkflowIgnoreRules(earlier: string, later: string): string {
  const laterRules = splitRules(later);
  const others = splitRules(earlier).filter((rule) => rule !== "" && !laterRules.includes(rule));
  return [...others, ...laterRules].join("\n").replace(/\n*$/, "\n");
}

/** The last line that turned a path from uploaded to kept out. */
function findEffectiveWorkflowIgnoreRule(
  path: string,
  rules: readonly string[],
): string | undefined {
  const matcher = ignore();
  let effective: string | undefined;
  for (const rule of rules) {
    const excluded = matcher.add([rule]).ignores(path);
    if (excluded !== (effective !== undefined)) effective = excluded ? rule : undefined;
  }
  return effective;
}

function splitRules(content = ""): string[] {
  return content.split(/\r?\n/);
}
