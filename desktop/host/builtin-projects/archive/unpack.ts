/*
 * Makes the target folder and leaves checking and unpacking to a worker thread, whose exit settles
 * the promise.
 */
import { mkdir } from "node:fs/promises";
import { Worker } from "node:worker_threads";

/** Unpacks an archive into a new folder, if all of it is safe. */
export async function unpackBuiltinProjectArchive(
  archivePath: string,
  folder: string,
  signal: AbortSignal,
): Promise<void> {
  // Fails if the folder exists already, so nothing is unpacked over older files.
  await mkdir(folder);
  // An abort that came earlier would not reach the listener added below.
  signal.throwIfAborted();
  const worker = new Worker(new URL("./worker.ts", import.meta.url), {
    workerData: { archivePath, folder },
    execArgv: [],
  });
  const stop = () => void worker.terminate();
  signal.addEventListener("abort", stop);
  try {
    await new Promise<void>((resolve, reject) => {
      worker.on("error", reject);
      worker.on("exit", (code) => {
        // A terminated worker exits with another code than 0. After an error this second rejection
        // has no effect.
        if (code === 0) resolve();
        else reject(new Error("Unpacking the built-in project was interrupted."));
      });
    });
  } finally {
    signal.removeEventListener("abort", stop);
  }
}
