/**
 * For actions whose end the user waits for, one at a time: the requests of each take the signal with which it
 * begins, and whatever it writes on this machine runs to its end. The other function is for the Cancel beside
 * it: nobody has to wait for a server.
 */
export function createServerWait(): [begin: () => AbortSignal, leave: () => void] {
  let waiting = new AbortController();
  const begin = () => (waiting = new AbortController()).signal;
  return [begin, () => waiting.abort()];
}

/** For what is done to a project. It may go on while the user signs in, or answers an invitation. */
export const [beginServerWait, leaveServerWait] = createServerWait();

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
