/** What a machine keeps for itself (stores, databases, sign-ins, environment files) never joins a project group. */

const FOLDERS = new Set([
  ".workflow-kv",
  ".workflow-persistent-values",
  ".workflow-runs",
  ".workflow-schedules",
  ".orvanta",
  ".workflow-files",
  ".data",
  "local-project-registries",
  "workflow-files",
]);

const FILES = new Set([
  "orvanta.sqlite",
  "workflow-auth.json",
  "local-projects.json",
  ".env",
  ".envrc",
]);

/** Takes a path relative to the project; case makes no difference. */
export function isProjectGroupHostDataPath(relativePath: string): boolean {
  const segments = relativePath.replaceAll("\\", "/").toLowerCase().split("/");
  const name = segments.at(-1)!;
  return (
    segments.some((segment) => FOLDERS.has(segment)) ||
    FILES.has(name) ||
    name.startsWith("orvanta.sqlite-") ||
    (name.startsWith(".env.") && name !== ".env.example")
  );
}
