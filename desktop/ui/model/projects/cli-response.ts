/** What a workspace command of the command-line tool answered, as an answer of the server reads. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { isRecord, tryParseJson } from "@orvanta/shared/json";

export interface CliToolResponse {
  errCode: number;
  errMessage: string;
  data?: unknown;
}

export interface CliToolExit {
  exitCode: number;
  stdout: string;
  stderr: string;
}

/** The tool prints its answer last; without one, what it printed is the message of a failure. */
export function parseOrvantaCliResponse({
  exitCode,
  stdout,
  stderr,
}: CliToolExit): CliToolResponse {
  const exitMessage = () => translateDesktop("orvantaCliExited", { code: exitCode });
  const answer = parseLastJsonObject(stdout);
  if (typeof answer?.errCode !== "number") {
    const errMessage = stderr.trim() || stdout.trim() || exitMessage();
    return { errCode: exitCode || -1, errMessage };
  }
  if (exitCode !== 0 && answer.errCode === 0) {
    return { errCode: exitCode, errMessage: stderr.trim() || exitMessage() };
  }
  return answer as unknown as CliToolResponse;
}

/** The JSON object with which a text ends, found from the last brace that begins one. */
export function parseLastJsonObject(text: string): Record<string, unknown> | undefined {
  const trimmed = text.trim();
  // Without this, every brace of a long output would be tried for nothing.
  if (!trimmed.endsWith("}")) return undefined;
  for (let end = trimmed.length; end > 0;) {
    const start = trimmed.lastIndexOf("{", end - 1);
    if (start < 0) return undefined;
    const value = tryParseJson(trimmed.slice(start));
    if (isRecord(value)) return value;
    end = start;
  }
  return undefined;
}

/** Publishing to a project that the server does not know creates it and tries again. */
export function isWorkflowMissingResponse(response: CliToolResponse, workflowId: string): boolean {
  const message = `Workflow "${workflowId}" does not exist.`;
  return response.errCode === 404 && response.errMessage.trim() === message;
}
