/** What the coding agent did, in plain words. */
export { OpenCodeOutputPresentationContent } from "./presentation-content.tsx";
export { resolveOpenCodeOutputPresentation } from "./resolve-presentation.ts";
