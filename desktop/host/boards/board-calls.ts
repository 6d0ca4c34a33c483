/*
 * Translates the operations a board can ask for into calls on a project's value stores and
 * knowledge documents. `carryOutKanbanCall` opens the data and turns any failure into a bridge
 * error with a code, and `carryOutKanbanCallOn` picks the store by the operation's name.
 */
import { kanbanBridgeFailure, type KanbanBridgeCall } from "@orvanta/shared/kanban-project";
import {
  createKnowledgeDocument,
  deleteKnowledgeDocument,
  editKnowledgeDocument,
  getKnowledgeDocument,
  listKnowledgeDocumentPage,
  readKnowledgeDocumentLines,
  searchKnowledgeDocuments,
} from "orvanta/stores";
import { openLocalProjectData, type LocalProjectData } from "../project-data/index.ts";

/** Does what a board asks for, with the data of the given project. What goes wrong inside stays there. */
export async function carryOutKanbanCall(
  userDataDirectory: string,
  projectId: string,
  call: KanbanBridgeCall,
): Promise<unknown> {
  // The code tells the board whose data failed to open: `dataSource.kv.getValue` gives
  // `KANBAN_DATA_SOURCE_UNAVAILABLE`, while `kv.getValue` gives `KANBAN_DATA_OPERATION_FAILED`.
  // Once the data is open, both fail with the latter.
  const isForeign = call.operation === "dataSource.kv.getValue";
  const data = await openLocalProjectData(userDataDirectory, projectId).catch(() => {
    throw kanbanBridgeFailure(
      isForeign ? "KANBAN_DATA_SOURCE_UNAVAILABLE" : "KANBAN_DATA_OPERATION_FAILED",
    );
  });
  try {
    // The `await` is needed: without it a rejected promise would leave the `try` and reach the
    // caller with its own message.
    return await carryOutKanbanCallOn(data, call);
  } catch {
    throw kanbanBridgeFailure("KANBAN_DATA_OPERATION_FAILED");
  }
}

/**
 * Works on data that is already open and lets errors through as they are; hiding them is up to the
 * caller.
 */
export async function carryOutKanbanCallOn(
  data: Omit<LocalProjectData, "kvStoreDir">,
  call: KanbanBridgeCall,
): Promise<unknown> {
  const { boardValues, workflowValues, knowledge } = data;
  const { operation, input } = call;
  switch (operation) {
    case "runtime.getLocale":
      return undefined; // The window answers it, and knows.
    case "kv.getValue":
      return boardValues.getValue(input.key);
    case "kv.setValue":
      return boardValues.setValue(input.key, input.value);
    case "dataSource.kv.getValue":
      return workflowValues.getValue(input.key);
    case "knowledge.listDocuments":
      return listKnowledgeDocumentPage(knowledge, input);
    case "knowledge.getDocument":
      // A document that isn't found is answered as `null`, not `undefined`.
      return (await getKnowledgeDocument(knowledge, input.documentId)) ?? null;
    case "knowledge.createDocument":
      return createKnowledgeDocument(knowledge, input);
    case "knowledge.editDocument": {
      // The bridge says `documentId` where the store expects `id`; the remaining fields pass
      // through as the changes.
      const { documentId: id, ...changes } = input;
      return editKnowledgeDocument(knowledge, { id, ...changes });
    }
    case "knowledge.deleteDocument":
      return deleteKnowledgeDocument(knowledge, input.documentId);
    case "knowledge.searchDocuments":
      return searchKnowledgeDocuments(knowledge, input);
    case "knowledge.readDocumentLines":
      return readKnowledgeDocumentLines(knowledge, input);
  }
}
