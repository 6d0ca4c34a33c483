/*
 * Keeps the listeners of each shell event in a set, so that one added twice runs once, and calls
 * them in the order they were added.
 */
import type { ShellEvents } from "./shell.ts";

type Listeners = { [Event in keyof ShellEvents]?: Set<ShellEvents[Event]> };

export interface ShellEventSource {
  on<Event extends keyof ShellEvents>(event: Event, listener: ShellEvents[Event]): () => void;
  /** Answers whether anybody listens. */
  emit(event: keyof ShellEvents): boolean;
}

export function createShellEvents(): ShellEventSource {
  const listeners: Listeners = {};
  return {
    on(event, listener) {
      const group = (listeners[event] ??= new Set());
      group.add(listener);
      return () => void group.delete(listener);
    },
    emit(event) {
      // A copy, so that a listener that adds or removes another changes only the next round.
      const group = [...(listeners[event] ?? [])];
      for (const listener of group) listener();
      return group.length > 0;
    },
  };
}
