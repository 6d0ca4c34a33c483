/**
 * The projects that come with the application, and are downloaded when the user wants them. Importing this
 * loads the catalog alone; the rest comes when it is first needed.
 */
import { existsSync } from "node:fs";
import { configureBuiltinProjectRegistrationTypes } from "../local-projects/index.ts";
import type { BuiltinProjects, BuiltinProjectsOptions } from "./builtin-projects.ts";
import { BUILTIN_PROJECTS, registrationOptions } from "./catalog.ts";
import { resolveBuiltinProjectsRoot } from "./places.ts";

export type { BuiltinProjects, BuiltinProjectUse } from "./builtin-projects.ts";
export { isLocalBuiltinSourceMode } from "./places.ts";
export type * from "./types.ts";

/** What a test says, in place of what is found here. */
export interface BuiltinProjectSettings extends Partial<
  Pick<BuiltinProjectsOptions, "platform" | "arch" | "desktopVersion">
> {
  /** False where only the test asks the feed: on a busy machine, the start would do so at any moment. */
  isFeedAskedAtStart?: boolean;
}

/** Comes before the first look at the registry: what the catalog says of a project holds over its files. */
export function configureBuiltinProjects(): void {
  configureBuiltinProjectRegistrationTypes(BUILTIN_PROJECTS.map(registrationOptions));
}

/** Comes before anything is run: what the last process has left half installed is put in order. */
export async function restoreBuiltinProjects(userDataDirectory: string): Promise<void> {
  if (!existsSync(resolveBuiltinProjectsRoot(userDataDirectory))) return;
  const { restoreInterruptedInstalls } = await import("./interrupted-installs.ts");
  await restoreInterruptedInstalls(userDataDirectory);
}

export async function openBuiltinProjects(
  options: BuiltinProjectsOptions,
): Promise<BuiltinProjects> {
  const { BuiltinProjects } = await import("./builtin-projects.ts");
  const projects = new BuiltinProjects(options);
  await projects.initializeBuiltinProjects();
  return projects;
}
