import path from "node:path";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { writeWorkflowFilesToFolder } from "@orvanta/shared/project-files";
import { normalizeWorkflowFilePath } from "@orvanta/shared/project-paths";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { WorkflowProjectStructure } from "orvanta/inspection";
import { DESKTOP_PLATFORM_ENV, runTool, type ToolSettings } from "./run-tool.ts";
import { withTemporaryFolder } from "./temporary-folder.ts";

export interface LocalStructureInspectionResult {
  exitCode: number;
  stdout: string;
  stderr: string;
  structure: WorkflowProjectStructure | null;
}

/** What a project consists of, read from its folder by a process of its own. */
export async function inspectLocalProjectStructure(
  settings: ToolSettings,
  folderPath: string,
): Promise<LocalStructureInspectionResult> {
  const { exitCode, stdout, stderr } = await runTool(settings, ["structure", folderPath], {
    cwd: folderPath,
    env: DESKTOP_PLATFORM_ENV,
  });
  const answer = tryParseJson(stdout);
  const structure = isRecord(answer) ? (answer as unknown as WorkflowProjectStructure) : null;
  return { exitCode, stdout, stderr, structure };
}

/** The same for sources as they stand in the editor. */
export function inspectLocalProjectStructureFromFiles(
  settings: ToolSettings,
  folderPath: string,
  files: readonly WorkflowSourceFile[],
): Promise<LocalStructureInspectionResult> {
  const name = path.basename(folderPath).replace(/[^a-zA-Z0-9._-]/g, "_") || "project";
  return withTemporaryFolder(`orvanta-structure-${name}-`, async (folder) => {
    const { shouldIncludeWorkflowStructurePreviewPath } = await import("orvanta/inspection");
    const included = files.filter((file) =>
      shouldIncludeWorkflowStructurePreviewPath(normalizeWorkflowFilePath(file.path)),
    );
    await writeWorkflowFilesToFolder(folder, included);
    return inspectLocalProjectStructure(settings, folder);
  });
}
