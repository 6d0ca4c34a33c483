/** Which file is open: the one that was open before, else the one that tells most. */
import type { FileSelection } from "./types.ts";

const WORKFLOW_FILE_OPEN_PRIORITY = ["README.md", "package.json", "index.ts"];

type Paths = readonly { path: string }[];

function hasWorkflowFilePath(files: Paths, path: string | undefined): path is string {
  return Boolean(path) && files.some((file) => file.path === path);
}

function selectWorkflowFilePath(
  files: Paths,
  known: { currentPath?: string; rememberedPath?: string },
): string {
  const wanted = [known.currentPath, known.rememberedPath, ...WORKFLOW_FILE_OPEN_PRIORITY];
  return wanted.find((path) => hasWorkflowFilePath(files, path)) ?? files[0]?.path ?? "";
}

/** `contextKey` names what the files belong to: a project's id, or "folder:" and a folder's. */
export function createWorkflowFileSelectionPatch(
  state: FileSelection & { selectedWorkflow: string },
  contextKey: string,
  files: Paths,
): FileSelection {
  const { selectedFilePath, selectedFilePathsByWorkflow, selectedWorkflow } = state;
  const isOpenProject = contextKey !== "" && contextKey === selectedWorkflow;
  const path = selectWorkflowFilePath(files, {
    currentPath: isOpenProject ? selectedFilePath : undefined,
    rememberedPath: selectedFilePathsByWorkflow[contextKey],
  });
  return {
    selectedFilePath: path,
    selectedFilePathsByWorkflow: rememberSelectedWorkflowFilePath(
      selectedFilePathsByWorkflow,
      contextKey,
      path,
    ),
  };
}

/** The same map where there is nothing new to remember. */
export function rememberSelectedWorkflowFilePath(
  paths: Record<string, string>,
  contextKey: string,
  path: string,
): Record<string, string> {
  const isKnown = contextKey === "" || path === "" || paths[contextKey] === path;
  return isKnown ? paths : { ...paths, [contextKey]: path };
}

export function forgetSelectedWorkflowFilePath(
  paths: Record<string, string>,
  contextKey: string,
): Record<string, string> {
  if (!Object.hasOwn(paths, contextKey)) return paths;
  const { [contextKey]: _forgotten, ...others } = paths;
  return others;
}

export function createFolderContextKey(folderId: string): string {
  return `folder:${folderId}`;
}

export function readSelectedFileContextKey(state: {
  selectedWorkflow: string;
  selectedWorkspaceFolderId?: string;
}): string {
  const { selectedWorkflow, selectedWorkspaceFolderId } = state;
  return selectedWorkspaceFolderId
    ? createFolderContextKey(selectedWorkspaceFolderId)
    : selectedWorkflow;
}
