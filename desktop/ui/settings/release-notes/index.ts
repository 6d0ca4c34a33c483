/** What is new in a version. */
export { InstalledDesktopReleaseNotesDialog } from "./installed-release-notes-dialog.tsx";
export { DesktopReleaseNotesDialog } from "./release-notes-dialog.tsx";
