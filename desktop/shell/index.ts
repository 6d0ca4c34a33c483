export { createDesktopShell } from "./desktop-shell.ts";
export { createScriptedShell, type ScriptedShell } from "./scripted-shell.ts";
export type * from "./shell.ts";
