/**
 * Works out where the desktop's settings file and the command line's sign-in file lie, as paths
 * with "/" on every platform. A directory comes from its override variable unless that is blank,
 * else from the platform's custom. The environment is a parameter that defaults to the process's
 * own, so paths for another platform can be computed as well. Nothing here touches the disk.
 */
export const WORKFLOW_AUTH_FILE_NAME = "workflow-auth.json";
export const ORVANTA_DESKTOP_CONFIG_FILE_NAME = "orvanta-desktop.json";

export const DEFAULT_MAC_PLATFORM = "darwin";
export const DEFAULT_WINDOWS_PLATFORM = "win32";
export const DEFAULT_OTHER_PLATFORM = "linux";

const DIRECTORY_NAME = "orvanta";

/** Environment variables, with the platform whose rules apply; without one it is this process's. */
export interface AuthEnvironment {
  platform?: string;
  [variable: string]: string | undefined;
}

export function readProcessEnv(): AuthEnvironment {
  // `platform` comes last, so that an environment variable of that name can't replace it.
  return { ...globalThis.process?.env, platform: readPlatform({}) };
}

export function readPlatform(env: AuthEnvironment): string {
  return env.platform ?? globalThis.process?.platform ?? DEFAULT_OTHER_PLATFORM;
}

export function resolveHomeDir(env: AuthEnvironment): string {
  // An empty home is left out by `joinPath`, which makes the resulting path relative.
  return env["HOME"] ?? "";
}

/** The path with single "/" separators; a drive letter stays as it is. */
export function normalizePath(path: string): string {
  const slashed = path.replaceAll("\\", "/");
  const drive = /^[A-Za-z]:\//.test(slashed) ? slashed.slice(0, 2) : "";
  return drive + slashed.slice(drive.length).replace(/\/+/g, "/");
}

export function joinPath(...parts: string[]): string {
  // Were empty parts kept, an empty home joined with ".config" would give "/.config", at the root
  // of the disk.
  return normalizePath(parts.filter((part) => part !== "").join("/"));
}

/** The same, but on Windows two slashes at the start stay: behind them stands the name of a server. */
function joinConfigPath(env: AuthEnvironment, folder: string, ...parts: string[]): string {
  const isOnServer =
    readPlatform(env) === DEFAULT_WINDOWS_PLATFORM && /^[\\/]{2}[^\\/]/.test(folder);
  // `joinPath` shortens `//srv/me` to `/srv/me`, so one slash is put back in front.
  return (isOnServer ? "/" : "") + joinPath(folder, ...parts);
}

function resolveConfigDir(overrideVariable: string, env: AuthEnvironment): string {
  const override = env[overrideVariable];
  // The override names the directory itself, so "orvanta" isn't added to it.
  if (override?.trim()) return joinConfigPath(env, override);
  const home = resolveHomeDir(env);
  switch (readPlatform(env)) {
    case DEFAULT_WINDOWS_PLATFORM: {
      const appData = env["APPDATA"] ?? joinConfigPath(env, home, "AppData", "Roaming");
      return joinConfigPath(env, appData, DIRECTORY_NAME);
    }
    case DEFAULT_MAC_PLATFORM:
      return joinPath(home, "Library", "Application Support", DIRECTORY_NAME);
    default:
      return joinPath(env["XDG_CONFIG_HOME"] ?? joinPath(home, ".config"), DIRECTORY_NAME);
  }
}

export function resolveOrvantaDesktopConfigDir(env: AuthEnvironment = readProcessEnv()): string {
  return resolveConfigDir("ORVANTA_DESKTOP_CONFIG_DIR", env);
}

export function resolveOrvantaDesktopConfigFilePath(env = readProcessEnv()): string {
  // The directory may begin with the two slashes of a server, of which plain `joinPath` would drop
  // one.
  return joinConfigPath(env, resolveOrvantaDesktopConfigDir(env), ORVANTA_DESKTOP_CONFIG_FILE_NAME);
}

export function resolveOrvantaCliAuthDir(env: AuthEnvironment = readProcessEnv()): string {
  return resolveConfigDir("ORVANTA_CLI_AUTH_DIR", env);
}

export function resolveOrvantaCliAuthFilePath(env = readProcessEnv()): string {
  return joinConfigPath(env, resolveOrvantaCliAuthDir(env), WORKFLOW_AUTH_FILE_NAME);
}
