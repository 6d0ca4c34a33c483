/** The projects and folders of the home page. */
export { FolderCard } from "./folder-card.tsx";
export { ProjectCard } from "./project-card.tsx";
