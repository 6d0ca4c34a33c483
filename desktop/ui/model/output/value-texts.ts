/** Any value as the user reads it. */
export function formatOutputText(value: unknown): string {
  if (value === undefined || value === null) return "";
  return typeof value === "object" ? formatOutputJson(value) : String(value);
}

export function formatOutputJson(value: unknown): string {
  return JSON.stringify(value, null, 2) ?? "";
}
