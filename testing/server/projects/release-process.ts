/*
 * Starts the command-line tool as a child process in the folder of a release and ties its life to
 * that of the server. The environment is built from scratch, so variables of the server reach the
 * child only where they are listed, and files and values go to the server's data folder. All three
 * streams are pipes, which the caller has to read and close.
 */
import { spawn, type ChildProcessByStdio } from "node:child_process";
import path from "node:path";
import type { Readable, Writable } from "node:stream";
import { ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV } from "@orvanta/shared/run-process";
import type { EndpointRequest } from "../endpoint.ts";

const COMMAND = path.resolve(import.meta.dirname, "../../../cli/bin/orvanta.js");

/** Runs a command of the command-line tool on the sources of a release. It ends with the server. */
export function startReleaseProcess(
  { request, state }: Pick<EndpointRequest, "request" | "state">,
  folder: string,
  [command = "", ...options]: string[],
): ChildProcessByStdio<Writable, Readable, Readable> {
  // The folder goes between the command and its options: ["json", "--run-id", "r1"] runs as json,
  // folder, --run-id, r1.
  const child = spawn(process.execPath, [COMMAND, command, folder, ...options], {
    cwd: folder,
    env: {
      PATH: process.env["PATH"],
      HOME: state.dataDir,
      WORKFLOW_RUNTIME_PLATFORM: "web",
      ORVANTA_LOCALE: request.headers.get("x-workflow-locale") ?? "en",
      ORVANTA_SERVER_URL: new URL(request.url).origin,
      ORVANTA_SERVER_ADMIN_KEY: state.apiKey,
      WORKFLOW_FILE_STORE_DIR: path.join(state.dataDir, "files"),
      WORKFLOW_KV_STORE_DIR: path.join(state.dataDir, "values"),
      WORKFLOW_PERSISTENT_VALUE_STORE_DIR: path.join(state.dataDir, "values"),
      [ORVANTA_DESKTOP_RUNTIME_EVENTS_ENV]: "1",
    },
    stdio: ["pipe", "pipe", "pipe"],
  });
  const stop = () => child.kill();
  state.closing.addEventListener("abort", stop);
  // Without this, the listener of each finished process would stay on the signal until the server
  // ends.
  child.once("close", () => state.closing.removeEventListener("abort", stop));
  return child;
}
