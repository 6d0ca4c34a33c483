import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { LocalFileEntry } from "../../../host/local-projects/types.ts";

/** A file with the text that the user sees, typed or read. */
export type BufferedFile = WorkflowSourceFile & { size?: number };

/** The files of the open project or folder, as far as they were read. */
export interface FileBuffers {
  files: BufferedFile[];
  /** Everything in the folder, read or not. */
  fileEntries: LocalFileEntry[];
  /** Path to text, as last read or saved. */
  savedFileContents: Record<string, string>;
  /** The text that the user began with, for each unsaved one that another program has changed since. */
  overtakenFileContents: Record<string, string>;
  /** Those whose text differs from the saved one, in the order of `files`. */
  dirtyFilePaths: string[];
}

export interface FileSelection {
  selectedFilePath: string;
  /** The last one for each project id, or "folder:" and a folder's id. */
  selectedFilePathsByWorkflow: Record<string, string>;
}
