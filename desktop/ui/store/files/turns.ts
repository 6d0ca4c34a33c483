import { noteOpenProject } from "../record/open-project.ts";

let last: Promise<unknown> | undefined;

/**
 * For each save, and each look at what others have changed: it begins with what the one before has left. Answers
 * false when the user has left the project or folder meanwhile.
 */
export function inTurn(operation: (isOpen: () => boolean) => Promise<boolean>): Promise<boolean> {
  const isOpen = noteOpenProject();
  const result = last ? last.then(() => isOpen() && operation(isOpen)) : operation(isOpen);
  const ended = result
    .catch(() => {}) // Whoever has asked for it is told.
    .finally(() => {
      if (last === ended) last = undefined;
    });
  last = ended;
  return result;
}
