/** A page with a column at its side: a navigation, or whatever else leads somewhere. */
export { DesktopSidebarShell } from "./sidebar-shell.tsx";
export { PageWithSidebar, ShowSidebarButton } from "./page-with-sidebar.tsx";
