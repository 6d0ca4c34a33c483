/** What a run's environment tells a program. Nothing is cached: a change shows at the next call. */
import { parseRunEnvContent, readEnvFile } from "@orvanta/shared/env-file";

export const WORKFLOW_RUNTIME_LOCALE_ENV = "WORKFLOW_RUNTIME_LOCALE";
export const WORKFLOW_RUNTIME_PLATFORM_ENV = "WORKFLOW_RUNTIME_PLATFORM";

export type WorkflowRuntimeLocale = "en" | "zh-CN";
export type WorkflowRuntimePlatform = "cli" | "web" | "desktop";

/** The trimmed value of an environment variable, when it has one. */
export function getEnv(name: string): string | undefined {
  return process.env[name.trim()]?.trim() || undefined;
}

export function getRuntimeLocale(): WorkflowRuntimeLocale {
  return normalizeRuntimeLocale(process.env[WORKFLOW_RUNTIME_LOCALE_ENV]);
}

export function normalizeRuntimeLocale(value: string | undefined): WorkflowRuntimeLocale {
  return value?.trim().toLowerCase().startsWith("en") ? "en" : "zh-CN";
}

export function getRuntimePlatform(): WorkflowRuntimePlatform {
  return normalizeRuntimePlatform(process.env[WORKFLOW_RUNTIME_PLATFORM_ENV]);
}

export function normalizeRuntimePlatform(value: string | undefined): WorkflowRuntimePlatform {
  const platform = value?.trim().toLowerCase();
  if (platform === "app") {
    throw new TypeError(
      `${WORKFLOW_RUNTIME_PLATFORM_ENV}="app" is no longer supported; use "desktop".`,
    );
  }
  return platform === "desktop" || platform === "web" ? platform : "cli";
}

export const isCli = () => getRuntimePlatform() === "cli";
export const isWeb = () => getRuntimePlatform() === "web";
export const isDesktop = () => getRuntimePlatform() === "desktop";

/** Adds the variables of a `.env` file to the environment; those that are already set stay. */
export function loadWorkflowEnv(envPath: string): void {
  for (const [name, value] of parseRunEnvContent(readIfPossible(envPath))) {
    process.env[name] ??= value;
  }
}

/** A run goes on without a file that can't be read. */
function readIfPossible(envPath: string): string {
  try {
    return readEnvFile(envPath);
  } catch {
    return "";
  }
}
