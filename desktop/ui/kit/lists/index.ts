/** Things in rows: entries that lead somewhere, tables, the steps of a run. */
export { List, ListEntry } from "./list-entry.tsx";
export { DesktopMenuButton } from "./menu-button.tsx";
export { MetaLine } from "./meta-line.tsx";
export { Metric, Metrics } from "./metrics.tsx";
export { Step } from "./step.tsx";
export { TwoLines } from "./two-lines.tsx";
export { Table } from "./table.tsx";
