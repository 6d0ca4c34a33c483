/** Where the feed can't be read, that is told once, and not by each project that can't be installed. */
import type { BuiltinProjectState } from "../../../host/bridge/index.ts";

/** The first of the projects that say so, unless it concerns that one alone. */
export function findFeedFailure(projects: BuiltinProjectState[]): BuiltinProjectState | undefined {
  const [first, ...others] = projects.filter(isFeedUnread);
  return first && (others.length > 0 || !hasFeed(first)) ? first : undefined;
}

export function isFeedUnread(project: BuiltinProjectState): boolean {
  const hasFailed = project.errorI18n?.key === "builtinUpdateCheckFailedDetails";
  return project.status === "failed" && (hasFailed || !hasFeed(project));
}

/** Without one there is nothing to try again. */
export function hasFeed({ errorI18n }: BuiltinProjectState): boolean {
  return errorI18n?.key !== "builtinFeedMissing";
}
