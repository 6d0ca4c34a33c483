/** Run ids sort by their time of creation, to the millisecond. */
export function createWorkflowRunId(): string {
  const time = new Date().toISOString().replaceAll(/[-:.TZ]/g, "");
  return `${time}-${Math.random().toString(36).slice(2, 10)}`;
}
