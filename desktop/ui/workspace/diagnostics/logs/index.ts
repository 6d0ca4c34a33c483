/** What runs have printed and reported. */
export { LogsView } from "./logs-view.tsx";
