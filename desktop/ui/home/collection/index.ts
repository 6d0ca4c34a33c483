/** The entries of the home page, and what finds them. */
export { Collection } from "./collection.tsx";
export { Toolbar } from "./toolbar.tsx";
export { useHomeItems } from "./use-home-items.ts";
