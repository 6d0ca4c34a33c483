export {
  decodeWorkflowSourceFileContent,
  TEXT_FILE_LIMIT_BYTES,
  type WorkflowSourceFile,
} from "./content.ts";
export { hashWorkflowSourceFiles } from "./hash.ts";
