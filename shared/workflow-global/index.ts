/**
 * The type library of the global `workflow` object: what a code editor needs to complete and check
 * workflow programs. It must stay aligned with the runtime's member table; a test of the runtime
 * compares both.
 */
import { WORKFLOW_PROJECT_TYPES } from "../project-types/index.ts";
import { CONTEXT_DECLARATIONS } from "./declarations/context.ts";
import { EXECUTOR_DECLARATIONS } from "./declarations/executor.ts";
import { KNOWLEDGE_DECLARATIONS } from "./declarations/knowledge.ts";
import { MODEL_DECLARATIONS } from "./declarations/models.ts";
import { NODE_DECLARATIONS } from "./declarations/nodes.ts";
import { OUTPUT_DECLARATIONS } from "./declarations/output.ts";
import { RUNTIME_API_DECLARATIONS } from "./declarations/runtime-api.ts";

export const WORKFLOW_PROJECT_TYPE_DECLARATION = WORKFLOW_PROJECT_TYPES.map((type) =>
  JSON.stringify(type),
).join(" | ");

/** An ambient declaration file as text; its last declaration is the constant `workflow`. */
export const WORKFLOW_GLOBAL_TYPES = [
  `declare type WorkflowProjectType = ${WORKFLOW_PROJECT_TYPE_DECLARATION};\n`,
  CONTEXT_DECLARATIONS,
  MODEL_DECLARATIONS,
  OUTPUT_DECLARATIONS,
  NODE_DECLARATIONS,
  EXECUTOR_DECLARATIONS,
  KNOWLEDGE_DECLARATIONS,
  RUNTIME_API_DECLARATIONS,
].join("");
