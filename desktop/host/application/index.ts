export { DesktopHost, type DesktopHostOptions } from "./desktop-host.ts";
export { startApplication, type StartOptions } from "./start.ts";
