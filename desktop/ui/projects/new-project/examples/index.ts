/** The projects of `examples` that a new one begins with. */
export { listProjectExamples, type ProjectExample } from "./catalog.ts";
export { createProjectExampleFiles } from "./create-files.ts";
export { readExampleText } from "./texts.ts";
