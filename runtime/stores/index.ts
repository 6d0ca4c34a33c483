/** What keeps data from run to run. This door is light: neither a parser nor a model client loads. */
export * from "./conversations/index.ts";
export * from "./files/index.ts";
export * from "./key-values/index.ts";
export * from "./knowledge/index.ts";
export * from "./package-ids/index.ts";
export * from "./token-usage/index.ts";
