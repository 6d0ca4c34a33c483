export * from "./build-info.ts";
export * from "./core-compatibility.ts";
export * from "./paths.ts";
