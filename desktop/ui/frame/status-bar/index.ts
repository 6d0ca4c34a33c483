/** The line at the foot of the window. */
export { StatusBar } from "./status-bar.tsx";
