/**
 * Lets the developer assistant, a built-in project, work on another project or folder: what it may reach
 * there, and what each of its runs gets to know and to use.
 */
export { DEVELOPER_ASSISTANT_HANDLERS } from "./handlers.ts";
export { resolveAssistantRunContext, type AssistantHost } from "./run-context.ts";
