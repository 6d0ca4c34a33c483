import path from "node:path";

export const TERMINAL_TYPE = "xterm-256color";

/** What npm tells the programs that it starts, among them this one. Other settings are the user's own. */
const FROM_NPM =
  /^npm_(?!config_)|^npm_config_(?:call|engine_strict|globalconfig|(?:global_|local_)?prefix|node_gyp|npm_version|user_agent)$/i;

const NOT_INHERITED = new Set([
  // It would lead the user's package manager astray.
  "PREFIX",
  // They name the terminal that the application was started from.
  "TERM_PROGRAM",
  "TERM_PROGRAM_VERSION",
  "TERM_SESSION_ID",
]);

/** The environment of a shell, which finds the commands of `toolFolder` before others. */
export function createTerminalEnv(
  env: NodeJS.ProcessEnv,
  toolFolder: string,
  platform: NodeJS.Platform = process.platform,
): NodeJS.ProcessEnv {
  const inherited = Object.fromEntries(
    Object.entries(env).filter(([name]) => !NOT_INHERITED.has(name) && !FROM_NPM.test(name)),
  );
  // npm names one to those who have none. zsh would take its keys from it, and git would open it.
  if (env["npm_execpath"] && env["EDITOR"] === "vi") delete inherited["EDITOR"];
  const isWindows = platform === "win32";
  // Windows writes it "Path" and takes it either way.
  const PATH = Object.keys(inherited).find((name) => isWindows && /^path$/i.test(name)) ?? "PATH";
  const folders = (inherited[PATH]?.split(path.delimiter) ?? []).filter(
    (folder) => folder !== toolFolder,
  );
  // Beside our Node.js npm puts what the user installs with -g. Only Windows has another folder for that.
  if (!isWindows) folders.push(path.join(toolFolder, "../node/bin"));
  return {
    // Without it PowerShell refuses the commands that npm installs.
    ...(isWindows && { PSExecutionPolicyPreference: "RemoteSigned" }),
    ...inherited,
    [PATH]: [toolFolder, ...folders].join(path.delimiter),
    TERM: TERMINAL_TYPE,
    COLORTERM: "truecolor",
  };
}
