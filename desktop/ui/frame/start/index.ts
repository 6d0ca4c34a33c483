/** From an empty page to one in which the user can work. */
export { startDesktop, useStart } from "./start-desktop.ts";
export { DesktopStartupSurface } from "./startup-surface.tsx";
