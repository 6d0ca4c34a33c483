export { FilePanel } from "./file-panel.tsx";
