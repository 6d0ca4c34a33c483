import type { OrvantaI18nDescriptor } from "@orvanta/shared/i18n";

export type BuiltinProjectId = "conversation" | "codex" | "opencode" | "developer-assistant";

export type BuiltinProjectStatus =
  /** What is offered has not been read since the start, or is being read. */
  | "checking"
  | "not_installed"
  /** Installed, and nothing newer is offered. */
  | "available"
  | "update_available"
  /** Installed; what is offered can't be read. */
  | "available_offline"
  | "downloading"
  | "paused"
  /** The download is being unpacked and put in its place. */
  | "installing"
  | "failed";

/** Everything that a page shows of one built-in project. */
export interface BuiltinProjectState {
  id: BuiltinProjectId;
  /** The id of the project once it is registered. */
  workflowId: string;
  name: string;
  /** What is offered; "0.0.0" while that is not known. */
  version: string;
  /** "development": it is run from a folder of sources, and nothing is downloaded. */
  source: "installation" | "development";
  installedVersion?: string;
  status: BuiltinProjectStatus;
  /** Whole per cent of the download. */
  progress?: number;
  downloadedBytes?: number;
  totalBytes?: number;
  /** 0 while the download is paused, or not measured yet. */
  bytesPerSecond?: number;
  /** Whether the home page lists it. */
  homeVisible: boolean;
  /** The built-in projects that it needs. */
  dependencies: BuiltinProjectId[];
  /** The last failure, for a page that can't translate the descriptor. */
  error?: string;
  errorI18n?: OrvantaI18nDescriptor;
}

/** Another built-in project that one needs, and from which version on. */
export interface BuiltinProjectDependency {
  id: BuiltinProjectId;
  minVersion: string;
}

/** One archive that can be downloaded. */
export interface BuiltinProjectResource {
  platform: "darwin" | "win32" | "all";
  arch: "arm64" | "x64" | "all";
  url: string;
  /** In bytes. */
  size: number;
  sha256: string;
}

/** What can be installed of a built-in project. */
export interface BuiltinProjectRelease {
  id: BuiltinProjectId;
  version: string;
  /** The oldest application that it runs in. */
  minDesktopVersion: string;
  resources: BuiltinProjectResource[];
  tag: string;
  commitSha: string;
  publishedAt: string;
  dependencies: BuiltinProjectDependency[];
}
