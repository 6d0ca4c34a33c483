/** The projects that ship with the application. */
export { BuiltinProjectsPanel } from "./builtin-projects-panel.tsx";
