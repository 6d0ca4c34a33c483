/** Commands of the command-line tool that work with the server. Like its answers, these never fail. */
import { getCurrentLocale, translateOrvantaError } from "@orvanta/shared/i18n";
import type { OrvantaCliResult } from "../../../host/tool/index.ts";
import type { BufferedFile } from "../../model/files/index.ts";
import { parseOrvantaCliResponse } from "../../model/projects/index.ts";
import { isApiSuccess, type ApiResponse } from "../../server/index.ts";

/** Runs a command of `orvanta workspace`. */
export function runOrvantaCli(
  args: string[],
  cwd?: string,
  options?: { requestId?: string },
): Promise<ApiResponse> {
  const runtimeLocale = getCurrentLocale();
  // The language is read anew at each call and put after the caller's options, so theirs can't
  // replace it.
  return readAnswer(() =>
    window.orvantaDesktop.runOrvantaCli(args, cwd, { ...options, runtimeLocale }),
  );
}

/** The files of a version, with what the tool tells of it. */
export interface DownloadedVersion {
  files: BufferedFile[];
  build?: unknown;
}

/**
 * The list of files takes its own way out, past the parsed answer: the inner function leaves it in
 * `files`, and it is joined to the answer once that is known to be a success. A failed answer has
 * no `data`.
 */
export async function downloadWorkflowFilesWithCli(
  workflowName: string,
  target: string,
): Promise<ApiResponse<DownloadedVersion>> {
  let files: BufferedFile[] = [];
  const answer = await readAnswer(async () => {
    const result = await window.orvantaDesktop.downloadWorkflowFilesWithCli(
      workflowName,
      target,
      getCurrentLocale(),
    );
    files = result.files.map((file) => ({ ...file, size: measureFile(file) }));
    return result;
  });
  const { errCode, errMessage, data } = answer;
  if (!isApiSuccess(answer)) return { errCode, errMessage };
  // What the tool tells comes first, so that a `files` of its own gives way to the measured list.
  return { errCode, errMessage, data: { ...(data as object | undefined), files } };
}

/**
 * Both the call and the parsing happen within the `try`: whichever throws, the caller gets -1 with
 * a translated message.
 */
async function readAnswer(run: () => Promise<OrvantaCliResult>): Promise<ApiResponse> {
  try {
    return parseOrvantaCliResponse(await run());
  } catch (error) {
    return { errCode: -1, errMessage: translateOrvantaError(error) };
  }
}

/** In bytes. */
function measureFile({ content, encoding }: BufferedFile): number {
  if (encoding !== "base64") return new TextEncoder().encode(content).length;
  // Each `=` at the end stands for a byte that isn't there: "TWE=" has 4 characters, so 3 bytes
  // less 1, which is 2.
  const padding = content.length - content.replace(/=+$/, "").length;
  return Math.max(0, Math.floor((content.length * 3) / 4) - padding);
}
