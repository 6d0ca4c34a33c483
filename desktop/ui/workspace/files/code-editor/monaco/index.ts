/** The editor component with all that belongs to it. It is large: load it when a file is to be shown. */
import "./features.ts";
import "./program-names.ts";
import "./workers.ts";
export { CodeEditor } from "./code-editor.tsx";
