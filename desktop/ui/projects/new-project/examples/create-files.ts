/*
 * Turns an example into the files of a new project, in the order of the example's paths. The
 * caller supplies the reader, so the texts may come from disk or from a bundle. `package.json` is
 * edited as parsed JSON, the other files as plain text.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import type { ProjectCardColorPair } from "@orvanta/shared/project-card";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { ProjectExample } from "./catalog.ts";
import { replaceProjectName } from "./project-name.ts";

interface NewProject {
  name: string;
  colors: Pick<ProjectCardColorPair, "iconColor" | "iconBackgroundColor">;
  /** The version of the packages that it runs with. */
  coreVersion: string;
}

/** The files of an example, as those of a project of its own. */
export function createProjectExampleFiles(
  example: ProjectExample,
  project: NewProject,
  readText: (path: string) => string,
): WorkflowSourceFile[] {
  const names = { placeholder: example.folder, name: project.name };
  // Texts are translated before the name goes in. The other way round, a project called "Full
  // workflow" could have its own name translated.
  return example.paths.map((path) => {
    const text = readText(`${example.folder}/${path}`);
    const content =
      path === "package.json"
        ? createPackage(text, project)
        : replaceProjectName(path, translateTexts(text, example), names);
    return { path, content };
  });
}

function createPackage(text: string, { name, colors, coreVersion }: NewProject): string {
  const packageJson = JSON.parse(text);
  const { devDependencies, orvanta } = packageJson;
  // Whatever version the example states is overwritten: with a `coreVersion` of "9.8.7", every
  // entry here becomes "9.8.7".
  for (const dependency of Object.keys(devDependencies)) devDependencies[dependency] = coreVersion;
  const { iconColor, iconBackgroundColor } = colors;
  Object.assign(orvanta.projectCard, { iconBackgroundColor, iconColor });
  // Overriding `name` after the spread keeps its place among the keys.
  return JSON.stringify({ ...packageJson, name }, null, 2);
}

function translateTexts(content: string, { translated = {} }: ProjectExample): string {
  // The search includes the quotes, so only a whole literal matches, and only its first
  // occurrence. The replacement is a function because `$&` and the like would be expanded in a
  // string.
  return Object.entries(translated).reduce(
    (text, [original, key]) =>
      text.replace(JSON.stringify(original), () => JSON.stringify(translateDesktop(key))),
    content,
  );
}
