export { compactWorkflowExecutionReport, createReportEnvelope } from "./compact.ts";
export type { CompactWorkflowExecutionReport } from "./envelope.ts";
export { hydrateCompactWorkflowExecutionReport } from "./hydrate.ts";
export { isCompactWorkflowExecutionReport } from "./validate.ts";
