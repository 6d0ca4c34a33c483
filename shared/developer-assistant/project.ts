/** The assistant's id in the catalog of built-in projects. */
export const DEVELOPER_ASSISTANT_BUILTIN_ID = "developer-assistant";

export function isDeveloperAssistantProject(project: {
  origin: string;
  builtinId?: string;
}): boolean {
  return project.origin === "builtin" && project.builtinId === DEVELOPER_ASSISTANT_BUILTIN_ID;
}
