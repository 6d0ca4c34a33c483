export { createQuestionId } from "./request-id.ts";
export {
  UserInputNode,
  cloneParamDefinition,
  createDefaultRequestId,
  createUserInputNode,
  type UserInputNodeOptions,
  type UserInputNodePayload,
  type UserInputRequestDefinition,
} from "./user-input-node.ts";
export type * from "./types.ts";
