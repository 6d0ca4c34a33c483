let waiting = new AbortController();

/**
 * For an action whose end the user waits for: its requests take the signal, and whatever it writes on this
 * machine runs to its end. There is one at a time.
 */
export function beginServerWait(): AbortSignal {
  waiting = new AbortController();
  return waiting.signal;
}

/** For the Cancel beside it: nobody has to wait for a server. */
export function leaveServerWait(): void {
  waiting.abort();
}

/** The result of the work, or nothing as soon as nobody waits for it any more. */
export function waitFor<Result>(
  work: Promise<Result>,
  signal: AbortSignal,
): Promise<Result | undefined> {
  const { promise: left, resolve } = Promise.withResolvers<undefined>();
  const leave = () => resolve(undefined);
  signal.addEventListener("abort", leave);
  if (signal.aborted) leave();
  return Promise.race([work, left]).finally(() => signal.removeEventListener("abort", leave));
}
