/** The command-line tool. */
export const messages = {
  // Help texts
  rootHelp: [
    "Usage:",
    "  orvanta [--locale <zh-CN|en>] <run|json|structure|resolve-params> [workflow-dir] [args]",
    "  orvanta [--locale <zh-CN|en>] workspace <command> [args]",
    "",
    "Local commands:",
    "  run             Run a workflow locally",
    "  json            Run locally and print the JSON report",
    "  structure       Inspect workflow structure",
    "  resolve-params  Resolve dynamic workflow parameters",
    "",
    "Workspace commands:",
    "  login, logout, status, health, pack, upload, preparation,",
    "  download, publish, run, debug-node, versions",
    "",
    "Global options:",
    "  --locale <zh-CN|en>  Select the CLI output language",
    "",
    "Run `orvanta workspace --help` for workspace command details.",
  ].join("\n"),
  localHelp: [
    "Usage:",
    "  orvanta [--locale <zh-CN|en>] run [workflow-dir] [--] [...args]",
    "  orvanta [--locale <zh-CN|en>] json [workflow-dir] [--] [...args]",
    "  orvanta json [workflow-dir] --conversation-id <id> [--] [...args]",
    "  orvanta structure [workflow-dir]",
    "  orvanta resolve-params [workflow-dir] < request.json",
    "",
    "Examples:",
    "  orvanta run .",
    "  orvanta --locale en run . -- --target aliyun --dry-run",
    "  orvanta json . -- --target aliyun --dry-run",
    "  orvanta json . --run-id <id> --resolved-user-inputs-json <json> -- [...args]",
    "  orvanta structure .",
    "  orvanta resolve-params . < request.json",
  ].join("\n"),
  workspaceHelp: [
    "Usage: orvanta [--locale <zh-CN|en>] workspace <command> [args]",
    "",
    "Project-local invocation:",
    "  npx orvanta workspace <command> [args]",
    "",
    "Commands:",
    "  login --server <url>",
    "  logout",
    "  status",
    "  health",
    "  pack <workflow> [--path <workflow-dir>] [--output <file.tgz>] [--project-group] [--dependency <alias>=<path>]",
    "  upload <workflow> [--path <workflow-dir>] [--file <archive>] [--release-log <text>] [--source-mode bundled|source] [--server-runtime|--no-server-runtime] [--desktop-platform macos|windows] [--no-wait] [--create] [--project-group] [--publish-group] [--dependency <alias>=<path>] [--grant-data-access <alias>]",
    "  preparation <workflow-id> <job-id>",
    "  download <workflow> [--target draft|latest|version] [--path <dir>]",
    "  publish <workflow> [--release-log <text>] [--source-mode bundled|source] [--server-runtime|--no-server-runtime] [--desktop-platform macos|windows] [--project-group] [--dependency <alias>=<path>] [--grant-data-access <alias>]",
    "  publish --deployment <id>",
    "  run <workflow> [...args] [--target draft|latest|version] [--entrypoint <id>]",
    "  debug-node <workflow> <node> [...args] [--target draft|latest|version] [--entrypoint <id>]",
    "  versions <workflow>",
    "",
    "Global options:",
    "  --locale <zh-CN|en>  Select the CLI output language",
    "",
    "Options:",
    "  --server <url>   Defaults to ORVANTA_SERVER_URL, saved CLI auth, or http://127.0.0.1:7125",
    "  --token <token>  Optional manual override. Defaults to ORVANTA_SERVER_ADMIN_KEY or saved CLI auth API key",
    "  --server-runtime / --no-server-runtime  Enable or disable Server execution for this release",
    "  --desktop-platform <macos|windows>       Add a downloadable Desktop target; may be repeated",
  ].join("\n"),

  // Locale and command line
  invalidLocale: 'Unsupported locale "{{value}}". Expected "zh-CN" or "en".',
  duplicateLocale: "--locale may only be specified once.",
  missingOptionValue: "Missing value for {{name}}.",
  outputNotWritten: "The output is incomplete, because it could not be written: {{reason}}",
  unknownLocalCommand: "Unknown orvanta command: {{command}}",
  unknownOption: "Unknown option: {{option}}",
  unknownWorkspaceCommand: "Unknown workspace command: {{command}}",
  missingPositional: "Missing {{name}}.",

  // Local runner
  invalidParamResolveRequest:
    "resolve-params stdin must contain a valid WorkflowParamResolveRequest JSON object.",
  waitingForUserInput:
    "Workflow is waiting for user input. Re-run with --run-id and --resolved-user-inputs-json to resume.",
  requestsCutOff_one:
    "{{count}} request was cut off before its answer: {{servers}}. Is an `await` missing?",
  requestsCutOff_other:
    "{{count}} requests were cut off before their answers: {{servers}}. Is an `await` missing?",
  lateSteps:
    "The workflow had ended before all of its steps began: these are left out. Is an `await` missing?",
  programsEnded:
    "Programs that the workflow had started were still running, and were ended. Is an `await` missing?",
  noProgramInFolder: "{{folder}} has no index.ts. If it is a board, open it in the window.",
  answerWithCommand:
    "To answer, put your own values into this command and run it:\n\n  {{command}}",
  toolAsksForApproval: "May this tool act? {{call}}",
  unusedArgument: 'Nothing takes the argument "{{argument}}".',
  unusedArgumentForm: 'Nothing takes the argument "{{argument}}". Write: {{form}}',
  resolvedInputsMustBeArray: "--resolved-user-inputs-json must be an array.",
  invalidResolvedInput: "Invalid resolved user input item.",

  // Sign-in and server refusals
  loginRequiresServer: "login requires --server.",
  deviceLoginPrompt:
    "Open the verification page to approve this login:\n{{url}}\nUser code: {{code}}",
  notLoggedIn:
    "Not logged in. Run: workspace login --server <url> or pass --token / ORVANTA_SERVER_ADMIN_KEY.",
  forbiddenBlocked: "403: Your account has been blocked from running this project.",
  forbiddenNoPermission: "403: Your account does not have permission to run this project.",
  forbiddenFallback: "403: {{message}}",

  // Workspace option checks
  versionOptionUnsupported:
    "--version is no longer supported. Publish versions are managed by the system.",
  invalidSourceMode: '--source-mode must be "bundled" or "source".',
  serverRuntimeOptionsConflict: "--server-runtime and --no-server-runtime cannot be combined.",
  invalidDesktopPlatform:
    'Unsupported --desktop-platform "{{platform}}". Expected macos or windows.',
  executionTargetCommandUnsupported:
    "Execution target options are only supported by upload and publish.",
  desktopPlatformRequiresSource:
    "--desktop-platform cannot be combined with --source-mode bundled; Desktop releases require source mode.",
  noWaitReleaseLogConflict:
    "--no-wait cannot be combined with --release-log because publishing requires a prepared draft.",
  dependencyOptionCommandUnsupported:
    "--dependency is only supported by pack, upload, and publish.",
  deploymentCommandUnsupported: "--deployment is only supported by publish.",
  deploymentOptionsConflict:
    "--deployment cannot be combined with project-group creation or single-project publish options.",
  grantDataAccessCommandUnsupported: "--grant-data-access is only supported by upload and publish.",
  noWaitCommandUnsupported: "--no-wait is only supported by upload.",
  noWaitProjectGroupUnsupported: "--no-wait is not supported by project-group upload.",
  projectGroupCommandUnsupported: "--project-group is only supported by pack, upload, and publish.",
  publishGroupCommandUnsupported: "--publish-group is only supported by upload.",

  // Project package and server binding
  workflowIdRequired:
    "Workflow package.json must include a UUID id. Use `orvanta workspace upload <workflow> --create` after login to create and bind a server project.",
  workflowNotBound:
    'Workflow "{{workflow}}" is not bound to a server UUID. Create or bind it first with `orvanta workspace upload {{workflow}} --create`.',
  serverProjectIdNeeded:
    'There is no project in "{{folder}}" yet. Name it by the id that it has on the server in place of "{{workflow}}".',
  idOfAnotherProject:
    'The id in package.json is that of "{{original}}" on the server, which "{{workflow}}" would replace. For a project of its own, empty the id. Otherwise leave out --create.',
  projectCreationFailed: "Workflow project creation failed.",
  packageMustBeObject: 'Workflow package "{{path}}" must contain a JSON object.',
  packageReadFailed: 'Unable to read workflow package "{{path}}".',
  packageStringRequired: 'Workflow package.json must include string "{{key}}".',

  // Packing, upload and preparation
  archiveCreateFailed: "Failed to create archive: {{details}}",
  preparationProgress: "Preparation {{status}}: {{stage}}",
  localDependencyMissingPackage:
    'Workflow "{{workflow}}" references local workflow "{{dependency}}", but {{path}} is missing package.json.',
  workflowIgnoreWarning:
    "Warning: .workflowignore is missing or has no active rules; all regular project files will be uploaded.\n.gitignore is not used. Files: {{files}}; bytes: {{bytes}}.",
  invalidWorkflowFilePath: 'Invalid workflow file path "{{path}}".',
  namesWindowsCannotStore:
    "Windows can't store files of these names: {{files}}. They need other names first.",
  unsupportedWorkflowEncoding: 'Unsupported encoding for workflow file "{{path}}".',
  invalidBase64Content: 'Invalid base64 content for workflow file "{{path}}".',
  workspaceDownloadPlatformUnsupported:
    "workspace download is only supported on macOS and Windows; current platform is {{platform}}.",

  // Project groups: dependencies and data grants
  dependencyMustBeWorkflow: "Dependency {{sourceId}} must be a Workflow project.",
  dependencyPackageIdMismatch:
    "Dependency {{sourceId}} package id must match declared projectId {{projectId}}.",
  dependencyProjectPathConflict: "Project {{projectId}} is mapped to multiple dependency paths.",
  duplicateDependencySource: "Duplicate --dependency source id {{sourceId}}.",
  duplicateGrantDataAccessSource: "Duplicate --grant-data-access source id {{sourceId}}.",
  invalidDependencyOption: "Invalid --dependency {{option}}; expected <source-id>=<project-path>.",
  projectGroupArchiveCreateFailed: "Failed to create project-group archive: {{details}}",
  projectGroupRequiredPathForbidden: "Project-group required path {{path}} is forbidden host data.",
  projectGroupRootIdRequired: "Project-group root package.json must contain a UUID id.",
  projectGroupRootMustBeKanban: "A project-group root must be a Kanban project.",
  projectGroupSelfReference:
    "Kanban data source {{sourceId}} cannot reference the project-group root itself.",
  projectGroupUploadFileUnsupported:
    "Project-group upload does not accept --file; use --path and --dependency so the manifest can be verified.",
  projectGroupUploadRootIdRequired:
    "Project-group upload requires the root package.json to contain a UUID id or --create.",
  unknownGrantDataAccessSource: "Unknown --grant-data-access source id {{sourceId}}.",

  // Project-group download checks
  projectGroupDownloadDirectoryCollision:
    "Cannot download project {{projectName}} because multiple projects resolve to directory {{path}}.",
  projectGroupDownloadDirectoryProjectMismatch:
    "Cannot download project {{projectName}} because directory {{path}} already exists with a different project id.",
  projectGroupDownloadDuplicateFile:
    "Server project-group download contains duplicate file {{path}}.",
  projectGroupDownloadForbiddenHostData:
    "Server project-group download contains forbidden host data {{path}}.",
  projectGroupDownloadInvalidOrDuplicateProjectId:
    "Server project-group download has invalid or duplicate project id {{projectId}}.",
  projectGroupDownloadInvalidRootId:
    "Server project-group download has an invalid root project id.",
  projectGroupDownloadLockMismatch:
    "Server project-group dependency lock does not match the root Kanban declaration.",
  projectGroupDownloadPackageInvalidJson:
    "Server project-group {{role}} package.json is invalid JSON.",
  projectGroupDownloadPackageUtf8: "Server project-group {{role}} package.json must be UTF-8 text.",
  projectGroupDownloadRootCountInvalid:
    "Server project-group download must contain exactly one matching root project.",
  projectGroupDownloadRootPackageInvalidJson:
    "Server project-group root package.json is invalid JSON.",
  ownFileKept: "Your own {{file}} stays as it is; the one of the draft was not written.",
  projectGroupDownloadRootPackageUtf8: "Server project-group root package.json must be UTF-8 text.",
  projectGroupDownloadRootSourceIdForbidden:
    "Server project-group root project cannot have a dependency source id.",
  projectGroupDownloadRootVersionMismatch:
    "Server project-group root version does not match its download plan.",
  projectGroupDownloadSelfReference:
    "Server project-group data source {{sourceId}} cannot reference the root Kanban project.",
  projectGroupDownloadSourceHashMismatch:
    "Server project-group {{role}} project {{projectId}} source hash does not match its files.",
  projectGroupDownloadUndeclaredDependency:
    "Server project-group download contains undeclared dependency project {{projectId}}.",
  projectGroupDownloadedPackageIdMismatch:
    "Downloaded project package id does not match {{projectId}}.",
  projectGroupDownloadedProjectTypeMismatch:
    "Downloaded project {{projectId}} must be a {{projectType}} project.",
};
