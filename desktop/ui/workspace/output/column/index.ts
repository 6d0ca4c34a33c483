/** What the output column is made of: rows that open, and texts between them. */
export { CollapsedRow, type RowStatus } from "./collapsed-row.tsx";
export { Failure } from "./failure.tsx";
export { NotShown } from "./not-shown.tsx";
export { OutputColumn, OutputSection } from "./output-column.tsx";
export { useLiveDuration } from "./live-duration.ts";
