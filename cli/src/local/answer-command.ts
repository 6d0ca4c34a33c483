/** A question that ended a run, with the command that answers it. */
import { i18n } from "@orvanta/shared/i18n";
import { tryParseJson } from "@orvanta/shared/json";
import { isMultiParam, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowUserInputRequest, WorkflowUserInputResolved } from "orvanta/runner";

/** What the command that runs a project on takes anew. */
const RENEWED_OPTIONS = ["--run-id", "--conversation-id", "--resolved-user-inputs-json"];

interface AskedRun {
  /** The command line behind the word "run". */
  args: string[];
  /** What `--locale` has said. */
  locale?: string;
  runId: string;
  /** Its values would be missing in another one. */
  conversationId?: string;
  question: WorkflowUserInputRequest;
  answers: WorkflowUserInputResolved[];
}

/** Shows the question, what can be answered, and a command that gives the first possible answer. */
export function describeQuestion(run: AskedRun): string {
  const { args, locale, runId, conversationId, question, answers } = run;
  const { requestId, nodeName, params } = question;
  const values = Object.fromEntries(
    params.map((param) => [param.name, readExampleValue(param, question)]),
  );
  const answer = { requestId, nodeName, values, submittedAt: new Date() };
  const command = formatCommand(args, [
    ...formatOption("--locale", locale),
    ...formatOption("--run-id", runId),
    ...formatOption("--conversation-id", conversationId),
    "--resolved-user-inputs-json",
    quoteJson([...answers, answer]),
  ]);
  return [
    ...readHeading(question),
    ...params.map(describeParam),
    "",
    i18n.t("answerWithCommand", { ns: "cli", command }),
  ].join("\n");
}

function readHeading({ title, description, metadata }: WorkflowUserInputRequest): string[] {
  if (metadata?.["type"] !== "tool-approval") return description ? [title, description] : [title];
  // The runtime asks this in Chinese, whatever the user's language is. The reason is the author's.
  const toolArguments = JSON.stringify(metadata["toolArguments"]);
  const call = `${metadata["toolName"]}${toolArguments ? `(${toolArguments})` : ""}`;
  const heading = i18n.t("toolAsksForApproval", { ns: "cli", call });
  const hasReason = description && !/^工具 .* 请求执行。$/s.test(description);
  return hasReason ? [heading, description] : [heading];
}

function describeParam(param: WorkflowParamDefinition): string {
  const { name, type, options = [], label, description } = param;
  const choices = type === "boolean" ? ["true", "false"] : options.map(({ value }) => value);
  const about = choices.length > 0 ? choices.join(" | ") : (label ?? description);
  return about ? `  ${name}: ${about}` : `  ${name}`;
}

function readExampleValue(
  param: WorkflowParamDefinition,
  { defaultValues = {}, metadata }: WorkflowUserInputRequest,
): unknown {
  const { name, type, defaultValue, options = [] } = param;
  // Whoever doesn't approve has no need to run it again.
  if (metadata?.["type"] === "tool-approval") return true;
  if (Object.hasOwn(defaultValues, name)) return defaultValues[name];
  if (type === "boolean") return defaultValue !== "false";
  const text = defaultValue || (options[0]?.value ?? "...");
  if (type === "number") return Number(text) || 0;
  if (!isMultiParam(param)) return text;
  const list = tryParseJson(text);
  return Array.isArray(list) ? list : [text];
}

function formatOption(name: string, value: string | undefined): string[] {
  return value === undefined ? [] : [name, quoteArgument(value)];
}

function formatCommand(args: string[], options: string[]): string {
  const kept: string[] = [];
  for (let index = 0; index < args.length; index += 1) {
    if (args[index] === "--") {
      kept.push(...args.slice(index));
      break;
    }
    if (RENEWED_OPTIONS.includes(args[index]!)) index += 1;
    else kept.push(args[index]!);
  }
  const folder = kept[0]?.startsWith("-") ? [] : kept.splice(0, 1);
  return [
    ...readProgram(),
    "run",
    ...folder.map(quoteArgument),
    ...options,
    ...kept.map(quoteArgument),
  ].join(" ");
}

/** How this process was started: in a project's own folder, `npx` finds the program only by its prefix. */
function readProgram(): string[] {
  const { env } = process;
  if (env["npm_command"] !== "exec") return ["orvanta"];
  const prefix = env["npm_config_prefix"];
  // npm sets both. Unless it was told a prefix, the first one is where it keeps what is installed for all.
  const isTold = prefix !== undefined && prefix === env["npm_config_local_prefix"];
  return ["npx", ...formatOption("--prefix", isTold ? prefix : undefined), "orvanta"];
}

/**
 * JSON as one argument for `sh` and the Windows Command Prompt alike. The letters that mean something to
 * either of them stand as JSON's own escapes.
 */
function quoteJson(value: unknown): string {
  const json = JSON.stringify(value).replace(/\\["\\]|[$`!%&|<>^]/g, (letter) => {
    const code = letter.charCodeAt(letter.length - 1);
    return `\\u${code.toString(16).padStart(4, "0")}`;
  });
  return `"${json.replaceAll('"', '\\"')}"`;
}

export function quoteArgument(text: string): string {
  if (/^[\w@+=:,./-]+$/.test(text)) return text;
  const quoted =
    process.platform === "win32"
      ? // Behind `\"` the Command Prompt would read "&" and the like as its own.
        text.replace(/(\\*)("|$)/g, "$1$1$2$2")
      : // Within double quotes, a shell that somebody types in reads "!" as an earlier command.
        text.replace(/["$`\\]/g, "\\$&").replaceAll("!", `"'!'"`);
  return `"${quoted}"`;
}
