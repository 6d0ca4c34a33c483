/** The line at the foot of the window. */
export { StatusBar, type StatusBarProps } from "./status-bar.tsx";
