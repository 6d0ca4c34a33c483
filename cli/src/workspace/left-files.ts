/** What a command has begun to write, and nobody would look for where it is ended half-way. */
import { rmSync } from "node:fs";

const leftPaths = new Set<string>();

export function removeWhenInterrupted(...paths: string[]): void {
  const isFirst = leftPaths.size === 0;
  for (const left of paths) leftPaths.add(left);
  if (!isFirst) return;
  // The last one is that its terminal has been closed.
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) {
    process.once(signal, () => {
      for (const left of leftPaths) {
        rmSync(left, { recursive: true, force: true, maxRetries: 3 });
      }
      // Ends it as if nobody had listened: a loop in a shell goes on to the next project otherwise.
      process.kill(process.pid, signal);
    });
  }
}
