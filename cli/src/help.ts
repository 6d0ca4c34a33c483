/**
 * Whether a command that hands words to a workflow is asked for its help: by the first one, or by the one
 * directly behind the project. Further on, `--help` may be what a script has to say.
 */
export function asksForHelp([first, second]: string[]): boolean {
  return first === "--help" || (second === "--help" && !first!.startsWith("-"));
}
