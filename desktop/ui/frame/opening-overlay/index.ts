/** Shown while a project or folder is opened. */
export { ProjectOpeningOverlay, type ProjectOpeningState } from "./opening-overlay.tsx";
