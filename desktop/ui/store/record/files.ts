/*
 * Declares the store's part for file buffers, file selection and environment, together with its
 * starting values.
 */
import type { ProjectEnvConfig } from "../../../host/local-projects/types.ts";
import type { FileBuffers, FileSelection } from "../../model/files/index.ts";

/** The files and the environment of the open project or folder. */
export interface FilesRecord extends FileBuffers, FileSelection {
  envConfig: ProjectEnvConfig | null;
  envLoading: boolean;
  envSaving: boolean;
  envError: string;
}

/**
 * Also spread by `clearSelectedWorkflowState`. The same arrays and objects are handed out each
 * time, so updates must replace them and not change them in place.
 */
export const NO_FILES: FileBuffers = {
  files: [],
  fileEntries: [],
  savedFileContents: {},
  overtakenFileContents: {},
  dirtyFilePaths: [],
};

export const initialFiles: FilesRecord = {
  ...NO_FILES,
  selectedFilePath: "",
  selectedFilePathsByWorkflow: {},
  envConfig: null,
  envLoading: false,
  envSaving: false,
  envError: "",
};
