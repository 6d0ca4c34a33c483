/**
 * What the server's API answers. No program here asks for these texts by name: a descriptor in an
 * answer of the server does.
 */
export const messages = {
  // Sign-in, keys and access
  unauthorized: "Unauthorized.",
  permissionDenied: "Permission denied.",
  adminKeyInvalid: "Admin key is invalid.",
  invalidDeviceCode: "Device code is invalid.",
  accountDisabled: "This account is disabled.",
  userAccountRequired: "A user account is required.",
  publicRunLoginRequired: "Public projects still require login before running.",
  publicAiOptionsLoginRequired: "Sign in before reading the AI options of a public project.",
  externalRunApiKeyRequired: "External workflow runs require an API key.",
  invitationLoginRequired: "Sign in before accepting the invitation.",
  kanbanLoginRequired: "Sign in before using Kanban configurations.",
  kanbanEmbedLoginRequired: "Sign in before opening an embedded Kanban.",
  embedTokenRequired: "An embed token is required.",
  invalidEmbedToken: "Workflow embed token is invalid.",
  invalidWebhookSecret: "The workflow webhook secret is invalid.",
  projectRunBlocked: "You are blocked from running this project.",
  adminKeyRequired: "ORVANTA_SERVER_ADMIN_KEY is required.",
  accountCreateDeploymentRequired: "A user account is required to create a project deployment.",
  accountViewSourceRequestRequired: "A user account is required to view a source access request.",
  accountRequestSourceAccessRequired: "A user account is required to request source access.",

  // Records and routes not found
  userNotFound: "User not found.",
  invitationNotFound: "Invitation not found.",
  deviceCodeNotFound: "Device code not found.",
  apiRouteNotFound: "API route not found.",
  embedRouteNotFound: "Embed route not found.",
  webhookRouteNotFound: "Webhook route not found.",
  externalRouteNotFound: "External API route not found.",
  workflowMissing: 'Workflow "{{workflowId}}" does not exist.',
  pendingSourceAccessMissing: 'Pending source access request "{{requestId}}" does not exist.',

  // Request limits and server features
  tooManyRequests: "Too many requests.",
  terminalNotEnabled: "Remote terminal is not enabled. Set ORVANTA_SERVER_TERMINAL_ENABLED=1.",
  requestBodyTooLarge: "Request body is too large.",
  sub2apiProxyBodyTooLarge: "The Sub2API LLM proxy request body exceeds the 50 MiB limit.",

  // Request sources
  nonWebClientSourceType: 'source must be "desktop" or "cli".',
  invalidNonWebClientSource: 'Non-web client source "{{source}}" is invalid.',
  invalidRunSource: 'Run source "{{source}}" is invalid.',

  // Schedules
  scheduleDeleteActive: "A workflow schedule cannot be deleted while a trigger is active.",
  scheduleExactVersionRequired: "Server workflow schedules require an exact published version.",
  schedulerStopping: "The Server workflow scheduler is stopping.",
  scheduleNotFound: "Workflow schedule not found.",
  scheduleStorageUnavailable:
    "Workflow scheduling requires PostgreSQL account and workflow storage.",
  schedulePostgresStorageRequired: "Workflow schedules require PostgreSQL storage.",
  scheduleTargetChanged:
    "The schedule target has changed or no longer resolves to the pinned version.",
  scheduleUpdateActive: "A workflow schedule cannot be updated while a trigger is active.",
  scheduleUserRequired: "A user account is required to use workflow schedules.",
  scheduleServerUnavailable: "Server scheduling is unavailable.",
  schedulesWorkflowOnly: "Workflow schedules can only target Workflow projects.",
  scheduleIdInvalid: 'Workflow schedule ID "{{scheduleId}}" is invalid.',

  // Source access requests
  sourceAccessStatusInvalid: 'status must be "approved" or "rejected".',
  sourceAccessLimitInvalid: "limit must be an integer from 1 to 200.",
  sourceAccessReasonLength: "Access request reason must contain 2 to 1000 characters.",
  sourceAccessLinkInvalid: "Project source access request link is invalid or expired.",

  // Kanban data sources and data grants
  kanbanDataSourceUnavailable: "The Kanban data source is unavailable.",
  dataGrantSourceType: "A data-source grant source must be an existing Workflow project.",
  dataGrantConsumerType: "A data-source grant consumer must be an existing Kanban project.",
  dataGrantPrefixCount: "Data-source grants require 1 to 32 key prefixes.",
  dataGrantPrefixDuplicates: "Data-source grant keyPrefixes must not contain duplicates.",
  dataGrantPrefixType: "Data-source grant keyPrefixes[{{index}}] must be a string.",
  dataGrantPrefixInvalid: "Data-source grant keyPrefixes[{{index}}] is invalid.",
  kanbanDataSourceUnauthorized: 'Kanban data source "{{sourceId}}" is not authorized for sharing.',

  // Project groups and dependency locks
  projectGroupRootInvalid: "A project group root must be an existing Kanban project.",
  projectGroupPackageFormat: "Project-group packages must use .tar.gz or .tgz format.",
  projectGroupManifestMismatch:
    "The uploaded project-group manifest does not match the deployment plan.",
  projectGroupRootArchiveType: "The project-group root archive must be a Kanban project.",
  projectGroupPreviousLockMismatch:
    "The project-group dependency lock does not match the previous one.",
  projectGroupImmutableDownload: "Project groups can only download immutable published versions.",
  projectGroupRootMissing: "The project group has no root project.",
  projectGroupDraftChanged: "The project-group draft has changed.",
  projectDependencyStorageUnavailable: "Project dependency delivery requires PostgreSQL storage.",
  dependencyLocksKanbanOnly: "Only Kanban projects can publish data-source dependency locks.",
  dependencyLockDeclarationMismatch:
    "The dependency lock does not match the declared data sources.",
  includedProjectMissing: 'Included project "{{projectId}}" is missing.',
  includedDependencyType: 'Included dependency "{{projectId}}" must be a Workflow project.',
  projectGroupManifestFileInvalid: "Invalid project-group.json: {{details}}",
  projectGroupForbiddenFile: 'The project group must not contain the file "{{path}}".',
  includedProjectHostData:
    'Included project "{{projectId}}" contains forbidden host data "{{path}}".',
  includedDependencyArchiveType:
    'The archive of included dependency "{{projectId}}" must be a Workflow project.',
  projectGroupHostData:
    'Project "{{projectId}}" version "{{version}}" contains forbidden host data.',
  projectNotKanban: 'Project "{{projectName}}" is not a Kanban project.',
  dependencyLockSourceMismatch:
    'The dependency lock of data source "{{sourceId}}" does not match its declaration.',
  versionDependencyLockInvalid:
    'Workflow "{{workflowId}}" version "{{version}}" has an invalid dependency lock.',

  // Deployments and version reservations
  deploymentMissing: 'Deployment "{{deploymentId}}" does not exist.',
  deploymentInvalidStatus:
    'Deployment "{{deploymentId}}" cannot be prepared from status "{{status}}".',
  deploymentBusy: 'Deployment "{{deploymentId}}" is already being processed.',
  deploymentPrepareRequired: 'Deployment "{{deploymentId}}" must be prepared before publishing.',
  deploymentProjectsIncomplete: 'The projects of deployment "{{deploymentId}}" are incomplete.',
  deploymentReservationIncomplete:
    'The version reservations of deployment "{{deploymentId}}" are incomplete.',
  reservedVersionChanged: 'The version reserved for project "{{projectId}}" has changed.',
  workflowReservationUnavailable: 'No version can be reserved for workflow "{{workflowId}}".',
  workflowReservationChanged: 'The version reservation of workflow "{{workflowId}}" has changed.',
  workflowDraftChanged: 'The draft of workflow "{{workflowId}}" has changed.',
  workflowOwnedByAnotherAccount: 'Workflow "{{workflowId}}" belongs to another account.',

  // Uploaded archives
  archiveInspectFailed: "Failed to inspect tar.gz package.",
  archiveEntryLimit: "The archive contains too many entries.",
  archiveExpandedSizeLimit: "Archive expanded size exceeds the 512 MB limit.",
  archiveEntrySizeInvalid: 'Archive entry "{{path}}" has an invalid size.',
  archiveUnsupportedType:
    'Archive entry "{{path}}" has the unsupported type "{{type}}". Only regular files and directories are allowed.',

  // Runs, entrypoints and execution targets
  conversationEntrypointForbidden: "Conversation projects do not accept entrypointId.",
  targetBuildRequired: "Target is not built successfully.",
  runPreflightChanged: "The preflight result of this run has changed.",
  webhookInputsUndeclared:
    "Webhook mapping contains inputs that are not declared by the selected entrypoint.",
  workflowVersionSourceUnavailable:
    'The source of workflow "{{workflowId}}" version "{{version}}" is unavailable.',
  projectNotExecutable: 'Project "{{projectName}}" cannot be executed.',
  unknownEntrypoint: 'Unknown entrypoint "{{entrypointId}}" for workflow "{{workflowId}}".',
  entrypointResumeLocked: "entrypointId cannot be changed when resuming a waiting run.",
  workflowVersionServerDisabled:
    'Workflow "{{workflowId}}" version "{{version}}" does not support Server execution. Download it on a supported Desktop platform instead.',
  workflowDraftServerDisabled:
    'The draft of workflow "{{workflowId}}" does not support Server execution.',
  orvantaServerLatestUnavailable:
    'Workflow "{{workflowId}}" has no online version for Server execution.',
  orvantaDesktopLatestUnavailable:
    'Workflow "{{workflowId}}" has no online version to download for {{platform}} Desktop.',
  orvantaDesktopVersionUnsupported:
    'Workflow "{{workflowId}}" version "{{version}}" was not released for {{platform}} Desktop.',
  workflowRuntimeArtifactUnavailable:
    'The Server runtime artifact of workflow "{{workflowId}}" version "{{version}}" is unavailable.',
};
