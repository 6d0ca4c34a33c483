export { createDesktopShell } from "./desktop-shell.ts";
export type * from "./shell.ts";
