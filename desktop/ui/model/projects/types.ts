import type { ProjectCardMetadata } from "@orvanta/shared/project-card";
import type { WorkflowProjectInfo } from "@orvanta/shared/project-info";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import type { WorkflowProjectStructure } from "orvanta";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";

/** Where a published version can run. */
export interface WorkflowVersionExecutionTargets {
  server: boolean;
  desktop: ("macos" | "windows")[];
}

export interface WorkflowVersionEntry {
  version: string;
  /** Absent or "online" means usable. */
  status?: string;
  createdAt?: string;
  /** Absent means "bundled". */
  sourceMode?: "bundled" | "source";
  /** Absent in versions that were published before there were targets. */
  executionTargets?: WorkflowVersionExecutionTargets;
}

/** A project as the Orvanta Server lists it. */
export interface ServerWorkflowSummary {
  id: string;
  name: string;
  projectType: WorkflowProjectType;
  projectCard: ProjectCardMetadata;
  projectInfo: WorkflowProjectInfo;
  visibility: string;
  hasDraft: boolean;
  latest: string | null;
  versions: WorkflowVersionEntry[];
  onlineVersions?: WorkflowVersionEntry[];
  nextVersion: string;
  /** Shown as it is. */
  draftBuild?: Record<string, unknown>;
  /** Present when the server can't load the project. */
  invalid?: { message?: string };
  createdAt?: string;
  updatedAt?: string;
  sourceDownload?: {
    /** Whether the account may have the sources. */
    allowed?: boolean;
    /** Whether there are any. */
    available?: boolean;
    sourceMode?: "bundled" | "source";
    /** The version that a download takes. */
    target?: string;
  };
}

export type ProjectSource = "local" | "server";

/** One project of the list, with its side on this machine, on the server, or both. */
export interface ProjectSummary {
  id: string;
  name: string;
  projectType: WorkflowProjectType;
  local?: LocalProjectSummary;
  server?: ServerWorkflowSummary;
  hasDraft: boolean;
  latest: string | null;
  versions: WorkflowVersionEntry[];
  nextVersion: string;
  /** Null for a project that is only on the server. */
  updatedAt: string | null;
  draftBuild?: ServerWorkflowSummary["draftBuild"];
  invalid?: ServerWorkflowSummary["invalid"];
}

/** The structure of a project, and the version that was read for the one that was asked for. */
export interface WorkflowStructureResult {
  workflowId: string;
  workflowName: string;
  target: string;
  resolvedTarget: string;
  structure: WorkflowProjectStructure;
}
