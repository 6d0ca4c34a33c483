/** A page with a navigation at its side. */
export { DesktopSidebarShell } from "./sidebar-shell.tsx";
