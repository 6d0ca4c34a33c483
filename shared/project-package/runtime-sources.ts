/** What the sources of a project tell about it without being run. */
import {
  isWorkflowExecutorProjectType,
  type ExecutorProjectType,
  type WorkflowProjectType,
} from "@orvanta/shared/project-types";

/** A script of a project, as text. */
export interface RuntimeSourceFile {
  path: string;
  content: string;
}

/** Small enough to be kept for a project until one of its sources changes. */
export interface RuntimeSourceFacts {
  /** The one type that the sources declare. */
  declaredProjectType?: ExecutorProjectType;
  /** The type that the sources look like. */
  likelyProjectType: ExecutorProjectType;
  /** Whether they ask for model credentials of the server. */
  requiresLogin: boolean;
}

/** `inspectWorkflowProjectTypeSources` of `orvanta/inspection`: it needs a syntax tree, so it is asked last. */
export type InspectProjectTypeSources = (
  sources: { fileName: string; sourceText: string }[],
) => ProjectTypeInspection | Promise<ProjectTypeInspection>;

interface ProjectTypeInspection {
  projectType?: ExecutorProjectType;
  violations: { message: string }[];
}

export async function readRuntimeSourceFacts(
  sources: readonly RuntimeSourceFile[],
  inspect: InspectProjectTypeSources,
): Promise<RuntimeSourceFacts> {
  const text = sources.map((source) => source.content).join("\n");
  const declaredProjectType = await readDeclaredProjectType(sources, text, inspect);
  return {
    ...(declaredProjectType && { declaredProjectType }),
    likelyProjectType: guessProjectType(text),
    requiresLogin: /\bworkflow\s*\.\s*getServerLLMCredentials\s*\(/.test(text),
  };
}

/** A declared type holds over the one that is on record, and that one over a guess. */
export function chooseExecutorProjectType(
  facts: RuntimeSourceFacts | undefined,
  fallbackProjectType: WorkflowProjectType | undefined,
): ExecutorProjectType {
  if (facts?.declaredProjectType) return facts.declaredProjectType;
  if (isWorkflowExecutorProjectType(fallbackProjectType)) return fallbackProjectType;
  return facts?.likelyProjectType ?? "workflow";
}

async function readDeclaredProjectType(
  sources: readonly RuntimeSourceFile[],
  text: string,
  inspect: InspectProjectTypeSources,
): Promise<ExecutorProjectType | undefined> {
  const written = findTypes(text, /["'`](workflow|conversation)["'`]/g);
  const assigned = findTypes(text, /\bprojectType\s*[:=]\s*["'](workflow|conversation)["']/g);
  const onlyAssigned = assigned.size === 1 ? [...assigned][0] : undefined;

  // Where a single type is written anywhere, a syntax tree could find no other.
  const isClear = written.size === 0 || (written.size === 1 && onlyAssigned !== undefined);
  if (isClear || !mentionsExecutor(text)) return onlyAssigned;

  // Beside the program there may be older copies of it.
  const program = sources.filter(({ path }) => path === "index.ts");
  for (const files of [program, sources]) {
    const { projectType } = await inspect(
      files.map(({ path, content }) => ({ fileName: path, sourceText: content })),
    );
    if (projectType) return projectType;
  }
  return onlyAssigned;
}

function findTypes(text: string, pattern: RegExp): Set<ExecutorProjectType> {
  return new Set(Array.from(text.matchAll(pattern), (match) => match[1] as ExecutorProjectType));
}

function guessProjectType(text: string): ExecutorProjectType {
  if (/\b(?:defaultEntrypoint|entrypoints)\s*:/.test(text)) return "workflow";
  return /\b(?:conversation|workflow|createInput)\s*[:(]/.test(text) ? "conversation" : "workflow";
}

/** Whether a source defines an executor; the name alone, in a comment or a text, does not count. */
export async function containsWorkflowExecutorDeclaration(
  { path, content }: RuntimeSourceFile,
  inspect: InspectProjectTypeSources,
): Promise<boolean> {
  if (!mentionsExecutor(content)) return false;
  const { projectType, violations } = await inspect([{ fileName: path, sourceText: content }]);
  if (projectType) return true;
  // A source without an executor draws the same objection as an empty one.
  const empty = await inspect([{ fileName: path, sourceText: "" }]);
  return violations[0]?.message !== empty.violations[0]?.message;
}

function mentionsExecutor(text: string): boolean {
  return /\bdefine(?:Workflow)?Executor\b/.test(text);
}
