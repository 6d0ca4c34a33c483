export { addTokenUsageAggregate, readStoredTokenUsageAggregate } from "./aggregate.ts";
export {
  createDisabledWorkflowTokenUsageContext,
  createTokenUsageEntryKey,
  createWorkflowTokenUsageContext,
  TOKEN_USAGE_ENTRY_KEY_PREFIX,
  TOKEN_USAGE_TOTAL_KEY,
  type WorkflowTokenUsageContextOptions,
} from "./context.ts";
export { normalizeTokenUsage, readTokenUsageReportInput } from "./counts.ts";
export type * from "./types.ts";
