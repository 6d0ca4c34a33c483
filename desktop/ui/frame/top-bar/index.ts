/** The bar above the workspace: what is open, and what can be done to it as a whole. */
export { TopBar } from "./top-bar.tsx";
