// Readers of sign-ins know it by this name.
export { readTrimmedString as readString } from "@orvanta/shared/json";
export {
  createEmptyWorkflowAuthConfig,
  isWorkflowAuthExpiringSoon,
  normalizeWorkflowAuthConfig,
  type WorkflowAuthConfig,
  type WorkflowAuthSource,
  type WorkflowAuthUser,
} from "./record.ts";
export {
  DEFAULT_MAC_PLATFORM,
  DEFAULT_OTHER_PLATFORM,
  DEFAULT_WINDOWS_PLATFORM,
  joinPath,
  normalizePath,
  ORVANTA_DESKTOP_CONFIG_FILE_NAME,
  readPlatform,
  readProcessEnv,
  resolveHomeDir,
  resolveOrvantaCliAuthDir,
  resolveOrvantaCliAuthFilePath,
  resolveOrvantaDesktopConfigDir,
  resolveOrvantaDesktopConfigFilePath,
  WORKFLOW_AUTH_FILE_NAME,
  type AuthEnvironment,
} from "./directories.ts";
export {
  clearCliAuthConfig,
  readCliAuthConfig,
  readCliAuthConfigSync,
  // The runtime's connection look-ups know the same reader by this name.
  readCliAuthConfigSync as readOrvantaCliAuthConfigSync,
  replacePrivateFile,
  writeCliAuthConfig,
} from "./sign-in-file.ts";
