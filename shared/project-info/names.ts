/** By which names a project is shown and found. */
import { matchesSearch } from "../text-search/index.ts";
import type { WorkflowProjectInfo } from "./info.ts";

/** The name for a locale, else for its language as far as the system speaks it, else the default name. */
export function resolveWorkflowProjectName(
  defaultName: string,
  info: WorkflowProjectInfo,
  locale?: string,
): string {
  const wanted = locale?.trim().toLowerCase() ?? "";
  const nameFor = (tag: string) =>
    Object.entries(info.localizedNames).find(([key]) => key.toLowerCase() === tag)?.[1];

  return (
    nameFor(wanted) ??
    (wanted.startsWith("zh") ? nameFor("zh-cn") : undefined) ??
    (wanted.startsWith("en") ? nameFor("en") : undefined) ??
    defaultName.trim()
  );
}

/** All names of a project, each once without regard to case. */
export function listWorkflowProjectSearchNames(
  defaultName: string,
  info: WorkflowProjectInfo,
): string[] {
  const names = new Map<string, string>();
  for (const name of [defaultName, ...Object.values(info.localizedNames)]) {
    const key = name.trim().toLocaleLowerCase();
    if (key !== "" && !names.has(key)) names.set(key, name.trim());
  }
  return [...names.values()];
}

export function matchesWorkflowProjectSearch(
  defaultName: string,
  info: WorkflowProjectInfo,
  query: string,
): boolean {
  return matchesSearch(listWorkflowProjectSearchNames(defaultName, info), query);
}
