/** Ids by which the desktop and the Orvanta Server know a project. */

const UUID_PATTERN = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

/** Package ids and registry keys. It admits "..", so an id is no path segment: see `isSafeWorkflowId`. */
export const WORKFLOW_ID_PATTERN = /^[a-zA-Z0-9._-]+$/;

export function isWorkflowUuid(value: string): boolean {
  return UUID_PATTERN.test(value.trim());
}

/** Whether an id that was given from outside can name a registered project or folder. */
export function isSafeWorkflowId(value: string): boolean {
  return WORKFLOW_ID_PATTERN.test(value) && !/^\.+$/.test(value);
}

export function assertSafeWorkflowId(value: string, label = "workflow id"): string {
  const id = value.trim();
  if (!isSafeWorkflowId(id)) throw new Error(`Invalid ${label} "${value}".`);
  return id;
}

export function createInvalidWorkflowUuidMessage(value: string, label = "workflow id"): string {
  return `Invalid ${label} "${value}". Expected a UUID.`;
}
