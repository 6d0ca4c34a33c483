import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { LocalFileEntry, ProjectEnvConfig } from "../../../host/local-projects/types.ts";

/** The files and the environment of the open project or folder. */
export interface FilesRecord {
  /** Those that were read, with what the user has typed since. */
  files: (WorkflowSourceFile & { size?: number })[];
  /** Everything in the folder, read or not. */
  fileEntries: LocalFileEntry[];
  /** Path to text, as last read or saved. */
  savedFileContents: Record<string, string>;
  dirtyFilePaths: string[];
  selectedFilePath: string;
  /** The last one for each project id, or "folder:" and a folder's id. */
  selectedFilePathsByWorkflow: Record<string, string>;
  envConfig: ProjectEnvConfig | null;
  envLoading: boolean;
  envSaving: boolean;
  envError: string;
}

export const initialFiles: FilesRecord = {
  files: [],
  fileEntries: [],
  savedFileContents: {},
  dirtyFilePaths: [],
  selectedFilePath: "",
  selectedFilePathsByWorkflow: {},
  envConfig: null,
  envLoading: false,
  envSaving: false,
  envError: "",
};
