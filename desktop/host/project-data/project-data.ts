import {
  createLocalWorkflowPersistentValueContext,
  type KnowledgeContext,
  type WorkflowKVNamespace,
} from "orvanta/stores";
import { findCurrentProject, locateProjectData } from "../local-projects/index.ts";

/** The same files that the runs of the project write, which may be at it just now. */
export interface LocalProjectData {
  /** Holds every value of the project: of all its workflows, of their conversations, and what they share. */
  kvStoreDir: string;
  /** The values of a board itself. */
  boardValues: WorkflowKVNamespace;
  /** What the runs of a workflow have stored under its own name. */
  workflowValues: WorkflowKVNamespace;
  knowledge: KnowledgeContext;
}

/** Looks at the registry alone and opens no file: a board may ask many times at once. */
export async function openLocalProjectData(
  userDataDirectory: string,
  projectId: string,
): Promise<LocalProjectData> {
  const project = await findCurrentProject(projectId);
  const { kvStoreDir, persistentValueStoreDir, persistentValueWorkflowName } = locateProjectData(
    userDataDirectory,
    project,
  );
  const openValues = (rootDir: string, workflowName: string) =>
    createLocalWorkflowPersistentValueContext({ rootDir, workflowName });
  return {
    kvStoreDir,
    boardValues: openValues(kvStoreDir, persistentValueWorkflowName).workflow,
    workflowValues: openValues(kvStoreDir, project.packageId ?? project.id).workflow,
    knowledge: {
      persistentValue: openValues(persistentValueStoreDir, persistentValueWorkflowName),
    },
  };
}
