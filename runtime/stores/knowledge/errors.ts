import { WorkflowError } from "../../base/errors/index.ts";

/** The caller gave something that can't be used. */
export function createKnowledgeInputError(
  message: string,
  metadata?: Record<string, unknown>,
): WorkflowError {
  return new WorkflowError({ type: "input_validation", message, metadata });
}

/** What is stored is damaged, or can't be changed safely. */
export function createKnowledgeIndexError(
  message: string,
  metadata?: Record<string, unknown>,
): WorkflowError {
  return new WorkflowError({ type: "workflow_execution", message, metadata });
}

export function createKnowledgeDocumentIndexError(id: string, reason: string): WorkflowError {
  return createKnowledgeIndexError(`Knowledge document "${id}" ${reason}.`, { documentId: id });
}

export function createMissingKnowledgeDocumentError(id: string): WorkflowError {
  return createKnowledgeInputError(`Knowledge document "${id}" does not exist.`, {
    documentId: id,
  });
}
