/** The parameters of a run in their three forms: the text that is typed, arguments, and form values. */
export { parseArgs, argsToText } from "./arg-text.ts";
export {
  isDateParamControl,
  validateDateParamValue,
  validateDateParamValues,
  type DateParamControl,
} from "./date-checks.ts";
export { EMPTY_PARAMS_DRAFT, type ParamsDraft } from "./draft.ts";
export {
  parseFileParamReferences,
  normalizeFileParamReference,
  serializeFileParamReferences,
  mergeFileReferences,
  addFilesToParam,
  isImageFileReference,
  replaceFileParamArgs,
  formatFileSize,
} from "./file-values.ts";
export {
  readParamFormValue,
  changeParamFormValue,
  pickOtherFormValues,
  createDefaultFormValues,
  readDefaultFormValue,
  formValuesToArgs,
  formValuesToText,
  argsToFormValues,
  readExplicitArgsFormValues,
  canFormHoldArgs,
  trimWrittenText,
  createParamsSignature,
  type ParamFormValues,
} from "./form-values.ts";
export {
  findNamedMessageParam,
  isConversationTextParam,
  isMainParam,
  readMessageTextFromArgs,
  readConversationMessageText,
} from "./message-text.ts";
export { readMultiParamValues, writeMultiParamValues } from "./multi-values.ts";
export {
  isQuickOptionParam,
  isRememberedParam,
  readConversationParamValues,
  restoreConversationParamValues,
  clearConversationComposerFormValues,
} from "./remembered-values.ts";
export {
  applyResolvedParamValuePatches,
  applyResolvedParamValuePatchesToArgs,
  isParamVisible,
  readParamState,
  resolveParamDefinition,
  shouldResolveParamsOnInput,
  type ParamResolverStates,
} from "./resolved-values.ts";
export {
  createQuestionFormValues,
  parseSubmittedValues,
  parseNumberValue,
  formatSubmittedValue,
} from "./submitted-values.ts";
export { formatUnknownValue } from "@orvanta/shared/live-runs";
