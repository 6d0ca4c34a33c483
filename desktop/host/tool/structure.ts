/*
 * Runs the tool's `structure` command on a folder and parses what it prints. The folder is either
 * the project's own, prepared through the host, or a temporary one written from the editor's
 * files, which is removed once the outcome is there.
 */
import path from "node:path";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { writeWorkflowFilesToFolder } from "@orvanta/shared/project-files";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { WorkflowProjectStructure } from "orvanta/inspection";
import type { LocalProjectSummary } from "../local-projects/index.ts";
import { DESKTOP_PLATFORM_ENV, runTool, type ToolHost } from "./run-tool.ts";
import { withTemporaryFolder } from "./temporary-folder.ts";

export interface LocalStructureInspectionResult {
  exitCode: number;
  stdout: string;
  stderr: string;
  structure: WorkflowProjectStructure | null;
}

/**
 * What a project consists of, read from its folder by a process of its own; or from the given files, as they
 * stand in the editor.
 */
export async function inspectLocalProjectStructure(
  { options, builtinProjects }: ToolHost,
  project: LocalProjectSummary,
  files: readonly WorkflowSourceFile[] = [],
): Promise<LocalStructureInspectionResult> {
  const inspect = async (folder: string, env: Record<string, string> = {}) => {
    const { exitCode, stdout, stderr } = await runTool(options, ["structure", folder], {
      cwd: folder,
      env: { ...env, ...DESKTOP_PLATFORM_ENV },
    });
    const answer = tryParseJson(stdout);
    // The exit code plays no part here: a command that fails but prints an object still yields a
    // structure, and one that succeeds with other output yields null.
    const structure = isRecord(answer) ? (answer as unknown as WorkflowProjectStructure) : null;
    return { exitCode, stdout, stderr, structure };
  };
  const { folderPath } = project;
  // An empty list means the same as none. Written files are inspected without `prepareRun`, so
  // `env` keeps its empty default.
  if (files.length > 0) return withWrittenFiles(path.basename(folderPath), files, inspect);
  using prepared = await builtinProjects.prepareRun(project);
  return await inspect(folderPath, prepared.env);
}

function withWrittenFiles<Result>(
  projectName: string,
  files: readonly WorkflowSourceFile[],
  use: (folder: string) => Promise<Result>,
): Promise<Result> {
  // Replaces character by character: "My project (2)" becomes "My_project__2_". The fallback
  // serves an empty name, which `path.basename` gives for a root folder.
  const name = projectName.replace(/[^a-zA-Z0-9._-]/g, "_") || "project";
  return withTemporaryFolder(`orvanta-structure-${name}-`, async (folder) => {
    const { shouldIncludeWorkflowStructurePreviewPath } = await import("orvanta/inspection");
    // The normalized path only decides; the file is written with the path that it came with.
    const included = files.filter((file) =>
      shouldIncludeWorkflowStructurePreviewPath(normalizeWorkflowFilePath(file.path)),
    );
    await writeWorkflowFilesToFolder(folder, included);
    return use(folder);
  });
}
