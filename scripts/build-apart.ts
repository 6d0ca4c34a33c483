/**
 * Builds what has changed since the last start, in a process of its own: a build keeps a process busy, and the
 * host has a window to show.
 */
import { fork } from "node:child_process";
import { getCompileCacheDir } from "node:module";
import path from "node:path";
import { buildPage, isPageOutdated } from "./build-page.ts";
import { buildTool, isToolOutdated } from "./build-tool.ts";

/** What is told of an error: its text, and the code by which the host knows what to advise. */
type Outcome = { reason?: string; code?: unknown };

export async function buildApart(): Promise<void> {
  if (!isPageOutdated() && !isToolOutdated()) return;
  const cache = getCompileCacheDir();
  const builder = fork(import.meta.filename, {
    execArgv: [],
    // Ctrl+C and a closed terminal are for the application, with which it ends.
    detached: true,
    windowsHide: true,
    env: { ...process.env, ...(cache && { NODE_COMPILE_CACHE: path.dirname(cache) }) },
  });
  const { reason, code } = await new Promise<Outcome>((resolve, reject) => {
    builder.once("error", reject);
    builder.once("message", resolve);
    builder.once("disconnect", () => resolve({ reason: "The build ended before it was done." }));
  });
  if (reason !== undefined) throw Object.assign(new Error(reason), { code });
}

async function build(): Promise<Outcome> {
  try {
    await Promise.all([buildPage(), buildTool()]);
    return {};
  } catch (error) {
    const { message = String(error), code } = error as NodeJS.ErrnoException;
    return { reason: message, code };
  }
}

if (import.meta.main) {
  process.on("disconnect", () => process.exit());
  process.send!(await build(), () => process.exit());
}
