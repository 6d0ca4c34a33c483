/** What workflows are made of: nodes, control flow, events and reports. */
export * from "./abort/index.ts";
export * from "./control-flow/index.ts";
export * from "./events/index.ts";
export * from "./executor/index.ts";
export * from "./nodes/index.ts";
export * from "./nodes/resources/index.ts";
export * from "./output/index.ts";
export * from "./report/index.ts";
export * from "./run/index.ts";
export * from "./timers/index.ts";
export * from "./tool-permissions/index.ts";
export * from "./user-input/index.ts";
export * from "./workflow-object/index.ts";
