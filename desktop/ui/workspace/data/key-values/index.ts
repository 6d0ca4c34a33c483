/** The values that a project's runs have stored, to be looked at. */
export { ProjectKVWorkspace } from "./project-kv-workspace.tsx";
