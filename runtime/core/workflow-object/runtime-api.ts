import {
  getEnv,
  getRuntimeLocale,
  getRuntimePlatform,
  isCli,
  isDesktop,
  isWeb,
} from "../../base/environment/index.ts";
import { WorkflowError } from "../../base/errors/index.ts";
import { lateModules } from "../../base/late-modules/index.ts";
import { defineWorkflowEntrypoint, defineWorkflowExecutor } from "../executor/index.ts";
import type { WorkflowDefinition } from "../executor/types.ts";
import { createInputNode } from "../nodes/index.ts";
import {
  addOutputItem,
  createDetailsOutputNode,
  createOutputItem,
  createOutputItemChunk,
  createOutputNode,
  createOutputPayload,
} from "../output/index.ts";
import { createTimerNode, endTimer } from "../timers/index.ts";

const { controlFlow, files, knowledge, models, resourceNodes, toolPermissions, userInput } =
  lateModules;

/** An operation whose module is loaded when a program first calls it. */
function late<Operation extends (...args: never[]) => unknown>(find: () => Operation): Operation {
  let operation: Operation | undefined;
  return ((...args) => (operation ??= find())(...args)) as Operation;
}

/**
 * What workflow programs call as `workflow`. It is one table for the whole process: members that need
 * the state of a run take the run's context as an argument.
 *
 * Structure inspection recognises the same names, and `@orvanta/shared/workflow-global` declares
 * them for the editor.
 */
export const workflowRuntimeApi = {
  createFileInputNode: late(() => resourceNodes().createFileInputNode),
  addOutputItem,
  createDetailsOutputNode,
  createKnowledgeDocument: late(() => knowledge().createKnowledgeDocument),
  createInputNode,
  createLLMNode: late(() => resourceNodes().createLLMNode),
  createLLMProviderFromEnv: late(() => models().createLLMProviderFromWorkflowEnv),
  createLLMProviderRef: late(() => models().createLLMProviderRef),
  createLLMStreamNode: late(() => resourceNodes().createLLMStreamNode),
  createOutputItem,
  createOutputItemChunk,
  createOutputNode,
  createOutputPayload,
  createQuestionClassifierNode: late(() => resourceNodes().createQuestionClassifierNode),
  createUserInputNode: late(() => userInput().createUserInputNode),
  createTimerNode,
  createToolApprovalGate: late(() => toolPermissions().createToolApprovalGate),
  deleteKnowledgeDocument: late(() => knowledge().deleteKnowledgeDocument),
  defineEntrypoint: defineWorkflowEntrypoint,
  defineExecutor: defineWorkflowExecutor,
  // The same as in control flow, which is not loaded for it.
  defineWorkflow: <Input, Output>(definition: WorkflowDefinition<Input, Output>) => definition,
  editKnowledgeDocument: late(() => knowledge().editKnowledgeDocument),
  endTimer,
  getEnv,
  getKnowledgeDocument: late(() => knowledge().getKnowledgeDocument),
  getRuntimeLocale,
  getRuntimePlatform,
  getLLMProvider: late(() => models().getLLMProvider),
  getServerLLMCredentials: late(() => models().getServerLLMCredentials),
  isCli,
  isDesktop,
  isWeb,
  parseConversationDefaultInputArgs: late(() => files().parseConversationDefaultInputArgs),
  runFor: late(() => controlFlow().runFor),
  runIf: late(() => controlFlow().runIf),
  runNode: late(() => controlFlow().runNode),
  listKnowledgeDocuments: late(() => knowledge().listKnowledgeDocuments),
  readKnowledgeDocumentLines: late(() => knowledge().readKnowledgeDocumentLines),
  runStreamNode: late(() => controlFlow().runStreamNode),
  runWhile: late(() => controlFlow().runWhile),
  runWorkflow: late(() => controlFlow().runWorkflow),
  searchKnowledgeDocuments: late(() => knowledge().searchKnowledgeDocuments),
  WorkflowError,
};

export type WorkflowRuntimeApi = typeof workflowRuntimeApi;

/** Gives programs the global `workflow`; a module uses it without importing anything. */
export function installWorkflowRuntimeGlobal(): WorkflowRuntimeApi {
  (globalThis as { workflow?: WorkflowRuntimeApi }).workflow = workflowRuntimeApi;
  return workflowRuntimeApi;
}
