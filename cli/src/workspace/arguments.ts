import { readCliAuthConfigSync } from "@orvanta/shared/auth-config";
import { createCliError } from "../cli-error.ts";
import { assertOptionsFitTogether } from "./option-rules.ts";

export const DEFAULT_SERVER_URL = "http://127.0.0.1:7125";

/** The desktops that can receive a downloadable release, in the order in which they are told. */
const DESKTOP_PLATFORMS = ["macos", "windows"] as const;
const SOURCE_MODES = ["bundled", "source"] as const;

export type DesktopPlatform = (typeof DESKTOP_PLATFORMS)[number];
export type SourceMode = (typeof SOURCE_MODES)[number];

/** Which server a command speaks to, and the key that it shows there. */
export interface ServerConnection {
  server: string;
  token: string;
}

export interface WorkspaceCommandOptions extends ServerConnection {
  /** "draft", "latest" or a published version. */
  target?: string;
  entrypoint?: string;
  releaseLog?: string;
  /** A ready archive to upload. */
  file?: string;
  /** Where to write the archive. */
  output?: string;
  /** The project folder. */
  path?: string;
  create?: boolean;
  noWait?: boolean;
  /** Whether the release runs on the server, where that was said. */
  serverRuntime?: boolean;
  desktopPlatforms: DesktopPlatform[];
  /** Each a source id, "=" and a project folder. */
  dependencies: string[];
  /** Source ids. */
  dataGrants: string[];
  projectGroup?: boolean;
  publishGroup?: boolean;
  deployment?: string;
  sourceMode?: SourceMode;
}

export interface ParsedWorkspaceArgs {
  /** Always the first argument, even where it looks like an option. */
  command: string;
  positional: string[];
  /** Those among them that look like options. A workflow may have some of its own. */
  unknownOptions: string[];
  options: WorkspaceCommandOptions;
}

/** What the command line says; the connection may have to be completed. */
type GivenOptions = Omit<WorkspaceCommandOptions, keyof ServerConnection> &
  Partial<ServerConnection>;

type ReadValue = (options: GivenOptions, value: string) => void;

const VALUE_OPTIONS = new Map<string, ReadValue>([
  ["--server", (options, value) => (options.server = value)],
  ["--token", (options, value) => (options.token = value)],
  ["--target", (options, value) => (options.target = value)],
  ["--entrypoint", (options, value) => (options.entrypoint = value)],
  ["--release-log", (options, value) => (options.releaseLog = value)],
  ["--file", (options, value) => (options.file = value)],
  ["--output", (options, value) => (options.output = value)],
  ["--path", (options, value) => (options.path = value)],
  ["--deployment", (options, value) => (options.deployment = value)],
  ["--dependency", (options, value) => options.dependencies.push(value)],
  ["--grant-data-access", (options, value) => options.dataGrants.push(value)],
  ["--desktop-platform", addDesktopPlatform],
  ["--source-mode", setSourceMode],
]);

const FLAGS = new Map<string, (options: GivenOptions) => void>([
  ["--create", (options) => (options.create = true)],
  ["--no-wait", (options) => (options.noWait = true)],
  ["--project-group", (options) => (options.projectGroup = true)],
  ["--publish-group", (options) => (options.publishGroup = true)],
  ["--server-runtime", (options) => setServerRuntime(options, true)],
  ["--no-server-runtime", (options) => setServerRuntime(options, false)],
]);

/**
 * What is no option of ours, or stands behind "--", belongs to the command. `envFileServer` is the
 * server that a `.env` file has named.
 */
export function parseArgs(
  [command = "", ...args]: string[],
  envFileServer?: string,
): ParsedWorkspaceArgs {
  const options: GivenOptions = { desktopPlatforms: [], dependencies: [], dataGrants: [] };
  const positional: string[] = [];
  const unknownOptions: string[] = [];
  for (let index = 0; index < args.length; index += 1) {
    const argument = args[index]!;
    if (argument === "--") {
      positional.push(...args.slice(index + 1));
      break;
    }
    if (argument === "--version") throw createCliError("versionOptionUnsupported");
    const readValue = VALUE_OPTIONS.get(argument);
    const setFlag = FLAGS.get(argument);
    if (readValue) readValue(options, requireValue(args, ++index, argument));
    else if (setFlag) setFlag(options);
    else {
      positional.push(argument);
      if (argument.startsWith("--")) unknownOptions.push(argument);
    }
  }
  const connection = completeConnection(options, envFileServer);
  const parsed = { command, positional, unknownOptions, options: { ...options, ...connection } };
  assertOptionsFitTogether(parsed);
  return parsed;
}

/** A variable counts as soon as it is present; the saved sign-in stands behind it. */
function completeConnection(
  { server, token }: Partial<ServerConnection>,
  envFileServer: string | undefined,
): ServerConnection {
  const { serverUrl, apiKey } = readCliAuthConfigSync();
  // A downloaded project must not be able to send the user's key to a server of its own choice.
  const isKeyWithheld =
    server === undefined &&
    envFileServer !== undefined &&
    URL.parse(envFileServer)?.origin !== URL.parse(serverUrl)?.origin;
  return {
    server: server ?? process.env["ORVANTA_SERVER_URL"] ?? (serverUrl || DEFAULT_SERVER_URL),
    token: token ?? process.env["ORVANTA_SERVER_ADMIN_KEY"] ?? (isKeyWithheld ? "" : apiKey),
  };
}

function setServerRuntime(options: GivenOptions, value: boolean): void {
  if (options.serverRuntime === !value) throw createCliError("serverRuntimeOptionsConflict");
  options.serverRuntime = value;
}

function addDesktopPlatform({ desktopPlatforms }: GivenOptions, value: string): void {
  const platform = DESKTOP_PLATFORMS.find((known) => known === value);
  if (!platform) throw createCliError("invalidDesktopPlatform", { platform: value });
  if (!desktopPlatforms.includes(platform)) desktopPlatforms.push(platform);
}

function setSourceMode(options: GivenOptions, value: string): void {
  const sourceMode = SOURCE_MODES.find((known) => known === value);
  if (!sourceMode) throw createCliError("invalidSourceMode");
  options.sourceMode = sourceMode;
}

function requireValue(args: readonly string[], index: number, name: string): string {
  const value = args[index];
  if (!value?.trim()) throw createCliError("missingOptionValue", { name });
  return value;
}

export function requirePositional(
  { positional }: ParsedWorkspaceArgs,
  index: number,
  name: "workflow" | "node" | "jobId",
): string {
  const value = positional[index];
  if (!value?.trim()) throw createCliError("missingPositional", { name });
  return value;
}

/** Comes first in every command that the server answers to its users only. */
export function requireLogin({ options: { server, token } }: ParsedWorkspaceArgs): void {
  if (!server.trim() || !token.trim()) throw createCliError("notLoggedIn");
}
