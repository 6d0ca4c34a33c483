/** What the nodes of a diagram say. All of it comes from the workflow's source, without its secrets. */
export * from "./labels.ts";
export * from "./node-info.ts";
export { readDiagramProviderLabel } from "./provider-label.ts";
export {
  isProviderSecretField,
  maskSecretValue,
  redactSecretExpression,
  redactSecretSource,
} from "./secrets.ts";
export {
  formatStructureLocation,
  readStructureCallKey,
  readStructureLiteralString,
  readStructureObjectProperty,
  resolveStructureValue,
  type StructureValue,
} from "./structure-values.ts";
export { summarizeFunctionSource, summarizeStructureValue, trimDiagramText } from "./summaries.ts";
