/**
 * What git would read in a project. As soon as a terminal or an editor asks git about a folder, it does what
 * stands there: it runs commands, for example. So nothing of it comes from anybody else.
 */
import {
  decodeWorkflowSourceFileContent,
  type WorkflowSourceFile,
} from "@orvanta/shared/source-files";

/** `.git`, and the short names that Windows gives it beside others that begin alike. */
const GIT_NAME = /^(?:\.git|gi(?:t|[0-9a-f]{4})~\d+)$/;

/** How the file `HEAD` begins, which makes a repository of any folder. */
const HEAD_TEXT = /^(?:ref:\s*refs\/|[0-9a-f]{40})/i;

/** Whether some system takes a part of the path for `.git`, be that a folder or a file. */
export function isGitPath(path: string): boolean {
  return path.split(/[\\/]/).some((name) => GIT_NAME.test(readPlainName(name)));
}

export function isGitFile(file: WorkflowSourceFile): boolean {
  if (isGitPath(file.path)) return true;
  const name = file.path.slice(file.path.lastIndexOf("/") + 1);
  return (
    readPlainName(name) === "head" &&
    HEAD_TEXT.test(decodeWorkflowSourceFileContent(file).toString())
  );
}

/** The name by which a file is found, on the system that looks at it least closely. */
function readPlainName(name: string): string {
  return name
    .replace(/\p{Default_Ignorable_Code_Point}/gu, "") // A Mac doesn't see them.
    .replace(/:.*/s, "") // For Windows, this names a part of the file.
    .replace(/[. ]+$/, "") // Windows drops them.
    .toLowerCase();
}
