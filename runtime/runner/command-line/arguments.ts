import { WorkflowError } from "../../base/errors/index.ts";

const SEPARATOR = "--";

interface ExecutorCliArguments {
  /** Whether the whole report was asked for. */
  json: boolean;
  /** The workflow's name, then its options and arguments. */
  argv: string[];
}

/** Takes out what concerns the command line itself: "--json" before the first "--", and that "--". */
export function parseExecutorCliArguments(args: string[]): ExecutorCliArguments {
  const end = args.includes(SEPARATOR) ? args.indexOf(SEPARATOR) : args.length;
  const own = args.slice(0, end);
  const before = own.filter((argument) => argument !== "--json");
  // In first place the separator stands where the workflow's name belongs, and counts as one.
  const rest = args.slice(before.length > 0 ? end + 1 : end);
  return { json: before.length < own.length, argv: [...before, ...rest] };
}

interface WorkflowArguments {
  workflowName?: string;
  entrypointId?: string;
  args: string[];
}

export function splitWorkflowArguments([workflowName, ...rest]: string[]): WorkflowArguments {
  const args: string[] = [];
  let entrypointId: string | undefined;
  for (let index = 0; index < rest.length; index += 1) {
    const argument = rest[index]!;
    if (argument === SEPARATOR) {
      args.push(...rest.slice(index + 1));
      break;
    }
    if (argument === "--entrypoint") {
      index += 1;
      entrypointId = readEntrypointId(rest[index]);
    } else {
      args.push(argument);
    }
  }
  return { workflowName, entrypointId, args };
}

function readEntrypointId(value: string | undefined): string {
  if (value?.trim()) return value;
  throw new WorkflowError({
    type: "input_validation",
    message: "Missing value for --entrypoint.",
  });
}
