/*
 * Packs a local project into an archive without sending it, and prints the archive's path as JSON.
 * With dependencies or the group option it goes to the packer for groups, whose record has a
 * manifest as well.
 */
import { requirePositional, type ParsedWorkspaceArgs } from "./arguments.ts";
import { packWorkflow } from "./packing/pack.ts";

/** Prints where the archive went: a plain record, and no envelope. */
export async function commandPack(parsed: ParsedWorkspaceArgs): Promise<void> {
  const workflowArg = requirePositional(parsed, 0, "workflow");
  const { output, path: sourcePath, projectGroup, dependencies } = parsed.options;
  // A dependency is enough to ask for a group. Its packer is loaded here, so a single project
  // doesn't load it.
  if (projectGroup || dependencies.length > 0) {
    const { packProjectGroup } = await import("./project-groups/pack.ts");
    const group = { workflowArg, sourcePath, dependencyOptions: dependencies, outputPath: output };
    const { archivePath, manifest } = await packProjectGroup(group);
    return printRecord({ archivePath, manifest });
  }
  printRecord({ archivePath: await packWorkflow(workflowArg, output, sourcePath) });
}

function printRecord(record: object): void {
  process.stdout.write(`${JSON.stringify(record, null, 2)}\n`);
}
