/** A shell beside the project: on this machine in its folder, or the server's. */
export { TerminalPanel } from "./terminal-panel.tsx";
