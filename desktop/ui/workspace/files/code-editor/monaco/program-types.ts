/** By what the editor judges the programs of a project. */
import { WORKFLOW_GLOBAL_TYPES } from "@orvanta/shared/workflow-global";
import { UNKNOWN_CLASS_TYPE } from "./compiler-changes.ts";

/** What Node adds to every program, without its details. Of its modules, one tells what a value is. */
const NODE_GLOBAL_TYPES = `
declare module "node:assert" {
  function assert(value: unknown, message?: string | Error): asserts value;
  namespace assert {
    function ok(value: unknown, message?: string | Error): asserts value;
    const AssertionError: any, deepEqual: any, deepStrictEqual: any, doesNotMatch: any, doesNotReject: any;
    const doesNotThrow: any, equal: any, fail: any, ifError: any, match: any, notDeepEqual: any;
    const notDeepStrictEqual: any, notEqual: any, notStrictEqual: any, partialDeepStrictEqual: any;
    const rejects: any, strict: typeof assert, strictEqual: any, throws: any;
  }
  export = assert;
}
declare module "node:assert/strict" {
  import assert = require("node:assert");
  export = assert;
}
interface ErrorConstructor {
  captureStackTrace(target: object, constructor?: Function): void;
  stackTraceLimit: number;
}
interface RegExpConstructor {
  escape(text: string): string;
}
interface RequestInit {
  duplex?: "half";
}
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
declare type BufferEncoding = any;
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
  "file:///unknown-class.d.ts": UNKNOWN_CLASS_TYPE,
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
  // A member that shall take the place of one in a class of theirs.
  4113,
  // Whatever is said of something that may be anything; between them stands what is never reached.
  ...Array.from({ length: 100 }, (_, index) => 7000 + index).filter((code) => code !== 7027),
];
