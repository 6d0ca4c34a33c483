export { createDesktopShell } from "./desktop-shell.ts";
export { PageFile } from "./page-file.ts";
export type * from "./shell.ts";
