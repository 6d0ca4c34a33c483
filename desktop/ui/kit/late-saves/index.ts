/** What is saved by itself, a moment after the user has changed it. The window must not go before that. */
const lateSaves = new Set<() => Promise<unknown>>();

/** `save` writes at once what waits, and settles when it is written. Answers how to withdraw it. */
export function registerLateSave(save: () => Promise<unknown>): () => void {
  const entry = () => save(); // Whoever registers twice withdraws twice.
  lateSaves.add(entry);
  return () => void lateSaves.delete(entry);
}

/** A save that fails has told the user so in its own place. */
export async function finishLateSaves(): Promise<void> {
  await Promise.allSettled([...lateSaves].map((save) => save()));
}
