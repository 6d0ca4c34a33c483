/** How a node is configured, as the workflow's source declares it, without its secrets. */
export {
  createDiagramExecutionStaticDetails,
  createDiagramProviderStaticDetails,
} from "./sections.ts";
export { readDefinition, readOwnName, type DiagramDefinitions } from "./definitions.ts";
export type { DiagramStaticDetail } from "./types.ts";
