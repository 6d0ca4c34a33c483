/** The abort signal of a run, for operations that workflow programs call without the run's context. */
import { AsyncLocalStorage } from "node:async_hooks";

const signals = new AsyncLocalStorage<AbortSignal>();

/** Whatever the caller does from now on finds the signal, and so does what it starts. */
export function enterRunSignal(signal: AbortSignal): void {
  signals.enterWith(signal);
}

/**
 * The signal with which a request of the running program ends. One that has fired ends no further
 * request: what a program still saves when it is stopped must not get lost.
 */
export function readRunSignal(): AbortSignal | undefined {
  const signal = signals.getStore();
  return signal?.aborted ? undefined : signal;
}
