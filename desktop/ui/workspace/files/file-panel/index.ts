export { FilePanel, type FilePanelProps } from "./file-panel.tsx";
