/** What a project tells its readers, with the pictures that lie beside it. */
export { ProjectReadmePreview } from "./project-readme-preview.tsx";
