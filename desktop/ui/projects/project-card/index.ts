/** The badges that stand for a project or folder wherever it is named. */
export { FolderCardIcon } from "./folder-card-icon.tsx";
export { PROJECT_CARD_GLYPHS } from "./glyphs.ts";
export { ProjectAppCardIcon } from "./project-app-card-icon.tsx";
export { ProjectIdentity } from "./project-identity.tsx";
