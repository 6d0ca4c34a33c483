/*
 * Answers requests for the values and documents that a project's runs have stored. Each handler
 * opens the project's data by its id, takes the directory of values or the document store from it,
 * and hands the rest of the request to the stores library. The handlers keep no state of their
 * own, and an error while opening reaches the caller before the library is asked.
 */
import {
  createKnowledgeDocument,
  deleteKnowledgeDocument,
  editKnowledgeDocument,
  getKnowledgeDocument,
  getLocalWorkflowKVEntry,
  listKnowledgeDocumentPage,
  listLocalWorkflowKVEntries,
  searchKnowledgeDocuments,
} from "orvanta/stores";
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import type { ProjectDataOperations } from "./operations.ts";
import { openLocalProjectData } from "./project-data.ts";

/** What the runs of local projects keep. Nothing that a page says leads out of the project's own data. */
export function createProjectDataHandlers({
  options: { userDataDirectory },
}: {
  options: { userDataDirectory: string };
}): RoomHandlers<ProjectDataOperations> {
  const open = (projectId: string) => openLocalProjectData(userDataDirectory, projectId);
  return {
    async listLocalProjectKVEntries(projectId, options) {
      const { kvStoreDir } = await open(projectId);
      // The directory comes after the spread, so a rootDir that a page slips into its options is
      // overwritten.
      return listLocalWorkflowKVEntries({ ...options, rootDir: kvStoreDir });
    },
    async getLocalProjectKVEntry(projectId, entry) {
      const { kvStoreDir } = await open(projectId);
      // A missing entry is told as null, which the declared result asks for in place of undefined.
      return (await getLocalWorkflowKVEntry({ ...entry, rootDir: kvStoreDir })) ?? null;
    },
    async listLocalProjectKnowledgeDocuments(projectId, options) {
      const { knowledge } = await open(projectId);
      return listKnowledgeDocumentPage(knowledge, options);
    },
    async getLocalProjectKnowledgeDocument(projectId, documentId) {
      const { knowledge } = await open(projectId);
      return (await getKnowledgeDocument(knowledge, documentId)) ?? null;
    },
    async createLocalProjectKnowledgeDocument(projectId, input) {
      const { knowledge } = await open(projectId);
      return createKnowledgeDocument(knowledge, input);
    },
    async editLocalProjectKnowledgeDocument(projectId, documentId, input) {
      const { knowledge } = await open(projectId);
      // The id is set last for the same reason: the document named by the argument is edited,
      // whatever id the input carries.
      return editKnowledgeDocument(knowledge, { ...input, id: documentId });
    },
    async deleteLocalProjectKnowledgeDocument(projectId, documentId) {
      const { knowledge } = await open(projectId);
      return deleteKnowledgeDocument(knowledge, documentId);
    },
    async searchLocalProjectKnowledgeDocuments(projectId, options) {
      const { knowledge } = await open(projectId);
      return searchKnowledgeDocuments(knowledge, options);
    },
  };
}
