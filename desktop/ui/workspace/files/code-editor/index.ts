export { EditorPanel } from "./editor-panel.tsx";
export type { EditorHandle } from "./monaco/index.ts";
