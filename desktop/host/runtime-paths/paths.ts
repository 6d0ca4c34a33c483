import path from "node:path";

/** The folder of a packaged application that holds the command-line tool. */
export const WORKFLOW_RUNTIME_DIR = "workflow-runtime";

/** Where a run process finds the command-line tool and what the tool needs. */
export interface WorkflowRuntimePaths {
  repoRoot: string;
  cliPath: string;
  /** Teaches the script runtime the TypeScript of projects; loaded before the tool. */
  loaderPath: string;
  /** The native part of the TypeScript transformer, where a packaged application keeps it apart. */
  bundlerBinaryPath?: string;
  /** Modules resolve to their sources. */
  useDevelopmentConditions: boolean;
}

export interface RuntimePathOptions {
  isPackaged: boolean;
  /** Needed when packaged. */
  appPath?: string;
  /** The host's own main script. */
  mainScript: string;
  platform?: NodeJS.Platform;
  arch?: string;
  env?: NodeJS.ProcessEnv;
}

const LOADER = ["orvanta", "core", "runner", "loader.ts"];

/** Packages with a native transformer, by platform and processor. */
const NATIVE_TRANSFORMERS: Record<string, [packageName: string, file: string]> = {
  "darwin-arm64": ["binding-darwin-arm64", "transform.darwin-arm64.node"],
  "darwin-x64": ["binding-darwin-x64", "transform.darwin-x64.node"],
  "win32-x64": ["binding-win32-x64-msvc", "transform.win32-x64-msvc.node"],
};

function pathRules(platform: NodeJS.Platform): path.PlatformPath {
  if (platform === "win32") return path.win32;
  return platform === "darwin" ? path.posix : path;
}

export function resolvePackagedBundlerBinaryPath(
  appRoot: string,
  platform: NodeJS.Platform,
  arch: string,
): string | undefined {
  const native = NATIVE_TRANSFORMERS[`${platform}-${arch}`];
  if (!native) return undefined;
  // Native code can't be loaded from inside an archive.
  const base = appRoot.endsWith(".asar") ? `${appRoot}.unpacked` : appRoot;
  return pathRules(platform).join(base, "node_modules", "@oxc-transform", ...native);
}

export function resolveWorkflowRuntimePaths(options: RuntimePathOptions): WorkflowRuntimePaths {
  const { platform = process.platform, arch = process.arch, env = process.env } = options;
  if (options.isPackaged) {
    if (!options.appPath) throw new Error("Packaged workflow runtime paths require appPath.");
    const rules = pathRules(platform);
    const repoRoot = rules.resolve(options.appPath);
    const bundlerBinaryPath = resolvePackagedBundlerBinaryPath(repoRoot, platform, arch);
    return {
      repoRoot,
      cliPath: rules.join(repoRoot, "out", WORKFLOW_RUNTIME_DIR, "cli", "dist", "index.js"),
      loaderPath: rules.join(repoRoot, "node_modules", ...LOADER),
      ...(bundlerBinaryPath && { bundlerBinaryPath }),
      useDevelopmentConditions: false,
    };
  }

  const repoRoot = path.resolve(path.dirname(options.mainScript), "..", "..");
  const loaderPath = path.join(repoRoot, "node_modules", ...LOADER);
  if (env["WORKFLOW_LOCAL_SOURCE_MODE"] === "1") {
    const chosen = env["WORKFLOW_LOCAL_CLI_ROOT"]?.trim();
    const cliRoot = path.resolve(chosen || path.join(repoRoot, "..", "cli"));
    const cliPath = path.join(cliRoot, "src", "index.ts");
    return { repoRoot, cliPath, loaderPath, useDevelopmentConditions: true };
  }
  const cliPath = path.join(repoRoot, "node_modules", "@orvanta", "cli", "dist", "index.js");
  return { repoRoot, cliPath, loaderPath, useDevelopmentConditions: false };
}
