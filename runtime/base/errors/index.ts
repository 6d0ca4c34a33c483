export { extractValidation, formatWorkflowErrorCause, sanitizeErrorCause } from "./error-cause.ts";
export {
  copyReadableFields,
  describeUnreadable,
  readBooleanProperty,
  readNumberProperty,
  readStringProperty,
  readUnknownProperty,
} from "./read-property.ts";
export {
  WorkflowError,
  createWorkflowFailure,
  enrichWorkflowError,
  mapErrorTypeToCode,
  readErrorOrigin,
  readOuterErrorMessages,
  readPublicErrorMessage,
  readWorkflowErrorMessage,
  serializeWorkflowError,
  toWorkflowError,
  type WorkflowErrorOptions,
} from "./workflow-error.ts";
export type * from "./types.ts";
