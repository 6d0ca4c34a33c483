export type { DesktopHost } from "./desktop-host.ts";
export { startApplication, type StartOptions } from "./start.ts";
