/*
 * Joins the builders of the separate groups into one record and derives from it the type of the
 * client's operations. A builder only describes a request; the derived operation has the same name
 * and arguments but promises an ApiResponse. Names must differ between the groups, for a spread
 * that comes later replaces an equal name without an error.
 */
import type { ApiResponse } from "../api-response.ts";
import { accountEndpoints } from "./account.ts";
import { boardEndpoints } from "./boards.ts";
import { dataEndpoints } from "./data.ts";
import type { Exchange } from "../exchange.ts";
import { fileEndpoints } from "./files.ts";
import { invitationEndpoints } from "./invitations.ts";
import { projectEndpoints } from "./projects.ts";
import { runEndpoints } from "./runs.ts";
import { scheduleEndpoints } from "./schedules.ts";

/**
 * The contract with the Orvanta Server: every operation, with what it sends and what the server answers.
 * Each one here is an operation of the client, too:
 *
 *     const { errCode, data } = await apiClient.getStructure(id, "latest");
 */
export const ENDPOINTS = {
  ...accountEndpoints,
  ...invitationEndpoints,
  ...projectEndpoints,
  ...fileEndpoints,
  ...runEndpoints,
  ...scheduleEndpoints,
  ...boardEndpoints,
  ...dataEndpoints,
};

type Endpoints = typeof ENDPOINTS;

export type ServerOperations = {
  /**
   * An entry keeps its parameters, and the answer type is inferred out of its Exchange:
   * getStructure, which returns an Exchange of WorkflowStructureResult, becomes an operation that
   * promises an ApiResponse of it. An entry that returns something else gets never as its result.
   */
  [Name in keyof Endpoints]: (
    ...args: Parameters<Endpoints[Name]>
  ) => ReturnType<Endpoints[Name]> extends Exchange<infer Answer>
    ? Promise<ApiResponse<Answer>>
    : never;
};

export type {
  Account,
  AccountUser,
  PasswordLogin,
  PasswordLoginAnswer,
  ProviderCatalog,
  ProviderGroup,
  ProviderSubscription,
} from "./account.ts";
export type { Cancellable } from "../exchange.ts";
export type { ServerKanbanConfigurations, ServerKanbanWorkspace } from "./boards.ts";
export type { KVEntryKey, KVListOptions } from "./data.ts";
export type {
  ProjectGroupDownload,
  ServerWorkflowFiles,
  SkippedProjectDependency,
} from "./files.ts";
export type { ProjectInvitation } from "./invitations.ts";
export type {
  ProjectDependencyStatus,
  PublishOptions,
  ServerPreparationJob,
  WorkflowVersionSummary,
} from "./projects.ts";
export type { ServerRunSummary } from "./runs.ts";
