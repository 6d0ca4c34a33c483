import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";

export interface ArgGroup {
  /** The parameter whose flag begins the group; absent for an argument that stands alone. */
  option?: WorkflowParamDefinition;
  args: string[];
}

/**
 * Reads arguments as the runtime does: an option takes whatever follows it, another flag included,
 * and a boolean one only "true" or "false".
 */
export function groupArgs(params: WorkflowParamDefinition[], args: string[]): ArgGroup[] {
  const options = new Map<string, WorkflowParamDefinition>();
  for (const param of params) {
    if (param.type === "positional" || !param.flag) continue;
    options.set(param.flag, param);
    if (param.shortFlag) options.set(param.shortFlag, param);
  }

  const groups: ArgGroup[] = [];
  for (let index = 0; index < args.length;) {
    const option = options.get(args[index]!);
    const takesNext = option && (option.type !== "boolean" || isBooleanText(args[index + 1]));
    const end = index + (takesNext ? 2 : 1);
    groups.push({ option, args: args.slice(index, end) });
    index = end;
  }
  return groups;
}

export function isBooleanText(text: string | undefined): boolean {
  return text === "true" || text === "false";
}
