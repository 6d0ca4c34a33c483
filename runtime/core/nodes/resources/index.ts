/** The nodes that reach for a model or for files. A run loads them when it creates the first one. */
export {
  FileInputNode,
  createFileInputNode,
  matchesAcceptPattern,
  type FileInputNodeOptions,
} from "./file-input-node.ts";
export {
  LLMNode,
  LLMStreamNode,
  createLLMNode,
  createLLMStreamNode,
  type LLMNodeOptions,
  type LLMStreamNodeOptions,
} from "./llm-node.ts";
export {
  QuestionClassifierNode,
  createQuestionClassifierNode,
  type QuestionClassifierCategory,
  type QuestionClassifierNodeOptions,
} from "./question-classifier-node.ts";
