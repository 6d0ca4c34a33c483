/** By what the editor judges the programs of a project. */
import { WORKFLOW_GLOBAL_TYPES } from "@orvanta/shared/workflow-global";

/**
 * What Node adds to every program, without its details. Its modules are declared, or no class could inherit
 * from theirs. Those of packages are not: names such as "Request" would then mean the browser's.
 */
const NODE_GLOBAL_TYPES = `
declare module "node:*";
declare module "events";
declare module "stream";
interface ImportMeta {
  url: string;
  dirname: string;
  filename: string;
  main: boolean;
  resolve(specifier: string): string;
}
declare var process: any;
declare var Buffer: any;
declare type Buffer<Memory = any> = any;
declare var global: any;
declare var require: any;
declare var module: any;
declare var exports: any;
declare var __dirname: string;
declare var __filename: string;
declare function setTimeout(callback: (...args: any[]) => void, delay?: number, ...args: any[]): any;
declare function setInterval(callback: (...args: any[]) => void, delay?: number, ...args: any[]): any;
declare function setImmediate(callback: (...args: any[]) => void, ...args: any[]): any;
declare function clearImmediate(immediate: any): void;
declare namespace NodeJS {
  type ErrnoException = any;
  type Immediate = any;
  type ProcessEnv = any;
  type Signals = any;
  type Timeout = any;
}
`;

/** Texts by the names under which the editor holds them. */
export const TYPE_LIBRARIES = {
  "file:///orvanta-global.d.ts": WORKFLOW_GLOBAL_TYPES,
  "file:///node-global.d.ts": NODE_GLOBAL_TYPES,
};

/** In the compiler's own numbers. */
export const COMPILER_OPTIONS = {
  target: 99, // ESNext
  module: 99, // ESNext
  moduleResolution: 100, // Bundler
  // Names in a file without imports don't clash with those of the browser.
  moduleDetection: 3, // Force
  jsx: 1, // Preserve
  allowJs: true,
  allowNonTsExtensions: true,
  allowImportingTsExtensions: true,
  noEmit: true,
  // Without it, a check of what kind a value is doesn't tell which fields it has.
  strictNullChecks: true,
  // Without it, nothing may be added to a list that begins empty.
  noImplicitAny: true,
};

export const IGNORED_DIAGNOSTICS = [
  // A module that isn't found, and types that come from one without types.
  2307,
  2347,
  2694,
  2709,
  // Whatever is said of something that may be anything; between them stands what is never reached.
  ...Array.from({ length: 100 }, (_, index) => 7000 + index).filter((code) => code !== 7027),
];
