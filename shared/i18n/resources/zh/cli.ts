import type { SameKeys } from "../../types.ts";
import type { messages as english } from "../en/cli.ts";

/** The command-line tool. */
export const messages: SameKeys<typeof english> = {
  // Help texts
  rootHelp: [
    "用法：",
    "  orvanta [--locale <zh-CN|en>] <run|json|structure|resolve-params> [workflow-dir] [args]",
    "  orvanta [--locale <zh-CN|en>] workspace <command> [args]",
    "",
    "本地命令：",
    "  run             在本地运行 workflow",
    "  json            在本地运行并输出 JSON 报告",
    "  structure       查看 workflow 结构",
    "  resolve-params  解析动态 workflow 参数",
    "",
    "工作区命令：",
    "  login, logout, status, health, pack, upload, preparation,",
    "  download, publish, run, debug-node, versions",
    "",
    "全局选项：",
    "  --locale <zh-CN|en>  选择 CLI 输出语言",
    "",
    "运行 `orvanta workspace --help` 查看工作区命令详情。",
  ].join("\n"),
  localHelp: [
    "用法：",
    "  orvanta [--locale <zh-CN|en>] run [workflow-dir] [--] [...args]",
    "  orvanta [--locale <zh-CN|en>] json [workflow-dir] [--] [...args]",
    "  orvanta json [workflow-dir] --conversation-id <id> [--] [...args]",
    "  orvanta structure [workflow-dir]",
    "  orvanta resolve-params [workflow-dir] < request.json",
    "",
    "示例：",
    "  orvanta run .",
    "  orvanta --locale en run . -- --target aliyun --dry-run",
    "  orvanta json . -- --target aliyun --dry-run",
    "  orvanta json . --run-id <id> --resolved-user-inputs-json <json> -- [...args]",
    "  orvanta structure .",
    "  orvanta resolve-params . < request.json",
  ].join("\n"),
  workspaceHelp: [
    "用法：orvanta [--locale <zh-CN|en>] workspace <command> [args]",
    "",
    "项目本地调用：",
    "  npx orvanta workspace <command> [args]",
    "",
    "命令：",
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
    "全局选项：",
    "  --locale <zh-CN|en>  选择 CLI 输出语言",
    "",
    "选项：",
    "  --server <url>   默认读取 ORVANTA_SERVER_URL、已保存的 CLI 认证或 http://127.0.0.1:7125",
    "  --token <token>  可选的手动覆盖值，默认读取 ORVANTA_SERVER_ADMIN_KEY 或已保存的 CLI API key",
    "  --server-runtime / --no-server-runtime  为本次发行启用或关闭 Server 执行",
    "  --desktop-platform <macos|windows>       增加可下载的 Desktop 目标，可重复指定",
  ].join("\n"),

  // Locale and command line
  invalidLocale: "不支持语言 {{value}}，只能使用 zh-CN 或 en。",
  duplicateLocale: "--locale 只能指定一次。",
  missingOptionValue: "{{name}} 缺少值。",
  outputNotWritten: "输出无法写入，因此不完整：{{reason}}",
  unknownLocalCommand: "未知的 orvanta 命令：{{command}}",
  unknownOption: "未知选项：{{option}}",
  unknownWorkspaceCommand: "未知的 workspace 命令：{{command}}",
  missingPositional: "缺少参数 {{name}}。",

  // Local runner
  invalidParamResolveRequest:
    "resolve-params 的标准输入必须是有效的 WorkflowParamResolveRequest JSON 对象。",
  waitingForUserInput:
    "Workflow 正在等待用户输入。请使用 --run-id 和 --resolved-user-inputs-json 重新运行以继续。",
  requestsCutOff_one: "{{count}} 个请求在收到响应前被中断：{{servers}}。是否缺少 `await`？",
  requestsCutOff_other: "{{count}} 个请求在收到响应前被中断：{{servers}}。是否缺少 `await`？",
  lateSteps: "工作流结束时仍有步骤尚未开始，这些步骤已被略过。是否缺少 `await`？",
  programsEnded: "工作流启动的程序在其结束时仍在运行，已被终止。是否缺少 `await`？",
  noProgramInFolder: "{{folder}} 中没有 index.ts。如果它是看板，请在窗口中打开。",
  answerWithCommand: "要回答，请将以下命令中的值改为所需内容后运行：\n\n  {{command}}",
  toolAsksForApproval: "是否批准执行此工具？{{call}}",
  unusedArgument: "没有参数接收“{{argument}}”。",
  unusedArgumentForm: "没有参数接收“{{argument}}”。请写成：{{form}}",
  resolvedInputsMustBeArray: "--resolved-user-inputs-json 必须是数组。",
  invalidResolvedInput: "--resolved-user-inputs-json 中有一项用户输入无效。",

  // Sign-in and server refusals
  loginRequiresServer: "login 命令需要 --server。",
  deviceLoginPrompt: "请打开验证页面批准本次登录：\n{{url}}\n用户代码：{{code}}",
  notLoggedIn:
    "尚未登录。请运行 workspace login --server <url>，或传入 --token / ORVANTA_SERVER_ADMIN_KEY。",
  forbiddenBlocked: "403: 当前账号已被该项目禁止运行。",
  forbiddenNoPermission: "403: 当前账号对该项目没有足够权限。",
  forbiddenFallback: "403: {{message}}",

  // Workspace option checks
  versionOptionUnsupported: "--version 已不再支持，发布版本由系统管理。",
  invalidSourceMode: "--source-mode 只能是 bundled 或 source。",
  serverRuntimeOptionsConflict: "--server-runtime 与 --no-server-runtime 不能同时使用。",
  invalidDesktopPlatform: "不支持 --desktop-platform {{platform}}，只能是 macos 或 windows。",
  executionTargetCommandUnsupported: "执行目标选项仅支持 upload 和 publish 命令。",
  desktopPlatformRequiresSource:
    "--desktop-platform 不能与 --source-mode bundled 同时使用；Desktop 发行需要 source 模式。",
  noWaitReleaseLogConflict: "--no-wait 不能与 --release-log 同时使用，因为发布前必须完成草稿准备。",
  dependencyOptionCommandUnsupported: "--dependency 仅支持 pack、upload 和 publish 命令。",
  deploymentCommandUnsupported: "--deployment 仅支持 publish 命令。",
  deploymentOptionsConflict: "--deployment 不能与创建项目组或发布单个项目的选项同时使用。",
  grantDataAccessCommandUnsupported: "--grant-data-access 仅支持 upload 和 publish 命令。",
  noWaitCommandUnsupported: "--no-wait 仅支持 upload 命令。",
  noWaitProjectGroupUnsupported: "项目组上传不支持 --no-wait。",
  projectGroupCommandUnsupported: "--project-group 仅支持 pack、upload 和 publish 命令。",
  publishGroupCommandUnsupported: "--publish-group 仅支持 upload 命令。",

  // Project package and server binding
  workflowIdRequired:
    "Workflow package.json 必须包含 UUID 格式的 id。请在登录后使用 `orvanta workspace upload <workflow> --create` 创建并绑定服务器项目。",
  workflowNotBound:
    'Workflow "{{workflow}}" 尚未绑定服务器 UUID。请先使用 `orvanta workspace upload {{workflow}} --create` 创建或绑定。',
  serverProjectIdNeeded: "“{{folder}}”中还没有项目。请使用项目在服务器上的 id 代替“{{workflow}}”。",
  idOfAnotherProject:
    "package.json 中的 id 属于服务器上的“{{original}}”，“{{workflow}}”会取代它。如果这是一个新项目，请清空该 id；否则请去掉 --create。",
  projectCreationFailed: "创建 workflow 项目失败。",
  packageMustBeObject: 'Workflow 包 "{{path}}" 必须是 JSON 对象。',
  packageReadFailed: '无法读取 workflow 包 "{{path}}"。',
  packageStringRequired: 'Workflow package.json 必须包含字符串 "{{key}}"。',

  // Packing, upload and preparation
  archiveCreateFailed: "创建归档失败：{{details}}",
  preparationProgress: "准备任务 {{status}}：{{stage}}",
  localDependencyMissingPackage:
    'Workflow "{{workflow}}" 引用了本地 workflow "{{dependency}}"，但 {{path}} 缺少 package.json。',
  workflowIgnoreWarning:
    "警告：.workflowignore 缺失或没有有效规则，将上传全部常规项目文件。\n不会使用 .gitignore。文件数：{{files}}；字节数：{{bytes}}。",
  invalidWorkflowFilePath: 'Workflow 文件路径 "{{path}}" 无效。',
  namesWindowsCannotStore: "Windows 无法保存以下名称的文件：{{files}}。请先重命名这些文件。",
  unsupportedWorkflowEncoding: '不支持 workflow 文件 "{{path}}" 的编码。',
  invalidBase64Content: 'Workflow 文件 "{{path}}" 的 base64 内容无效。',
  workspaceDownloadPlatformUnsupported:
    "workspace download 仅支持 macOS 和 Windows，当前平台为 {{platform}}。",

  // Project groups: dependencies and data grants
  dependencyMustBeWorkflow: "依赖 {{sourceId}} 必须是 Workflow 项目。",
  dependencyPackageIdMismatch:
    "依赖 {{sourceId}} 的 package id 必须与声明的 projectId {{projectId}} 一致。",
  dependencyProjectPathConflict: "项目 {{projectId}} 对应了多个依赖路径。",
  duplicateDependencySource: "--dependency 的来源 id {{sourceId}} 重复。",
  duplicateGrantDataAccessSource: "--grant-data-access 的来源 id {{sourceId}} 重复。",
  invalidDependencyOption: "--dependency {{option}} 无效，格式应为 <source-id>=<project-path>。",
  projectGroupArchiveCreateFailed: "创建项目组归档失败：{{details}}",
  projectGroupRequiredPathForbidden: "项目组必需的路径 {{path}} 属于不能打包的宿主数据。",
  projectGroupRootIdRequired: "项目组根项目的 package.json 必须包含 UUID 格式的 id。",
  projectGroupRootMustBeKanban: "项目组根项目必须是 Kanban 项目。",
  projectGroupSelfReference: "Kanban 数据源 {{sourceId}} 不能引用项目组根项目自身。",
  projectGroupUploadFileUnsupported:
    "项目组上传不接受 --file；请使用 --path 和 --dependency，以便校验清单。",
  projectGroupUploadRootIdRequired:
    "项目组上传要求根项目的 package.json 包含 UUID 格式的 id，或使用 --create。",
  unknownGrantDataAccessSource: "未知的 --grant-data-access 来源 id {{sourceId}}。",

  // Project-group download checks
  projectGroupDownloadDirectoryCollision:
    "无法下载项目 {{projectName}}，因为多个项目对应同一个目录 {{path}}。",
  projectGroupDownloadDirectoryProjectMismatch:
    "无法下载项目 {{projectName}}，因为目录 {{path}} 已存在且项目 id 不同。",
  projectGroupDownloadDuplicateFile: "服务器项目组下载结果包含重复文件 {{path}}。",
  projectGroupDownloadForbiddenHostData: "服务器项目组下载结果包含不允许的宿主数据 {{path}}。",
  projectGroupDownloadInvalidOrDuplicateProjectId:
    "服务器项目组下载结果中的项目 id {{projectId}} 无效或重复。",
  projectGroupDownloadInvalidRootId: "服务器项目组下载结果中的根项目 id 无效。",
  projectGroupDownloadLockMismatch: "服务器项目组的依赖锁与根 Kanban 的声明不一致。",
  projectGroupDownloadPackageInvalidJson:
    "服务器项目组中 {{role}} 项目的 package.json 不是有效的 JSON。",
  projectGroupDownloadPackageUtf8:
    "服务器项目组中 {{role}} 项目的 package.json 必须是 UTF-8 文本。",
  projectGroupDownloadRootCountInvalid: "服务器项目组下载结果必须包含且仅包含一个匹配的根项目。",
  projectGroupDownloadRootPackageInvalidJson: "服务器项目组根项目的 package.json 不是有效的 JSON。",
  ownFileKept: "本地的 {{file}} 保持不变，未写入草稿中的版本。",
  projectGroupDownloadRootPackageUtf8: "服务器项目组根项目的 package.json 必须是 UTF-8 文本。",
  projectGroupDownloadRootSourceIdForbidden: "服务器项目组的根项目不能带有依赖来源 id。",
  projectGroupDownloadRootVersionMismatch: "服务器项目组的根项目版本与下载计划不一致。",
  projectGroupDownloadSelfReference: "服务器项目组的数据源 {{sourceId}} 不能引用根 Kanban 项目。",
  projectGroupDownloadSourceHashMismatch:
    "服务器项目组中 {{role}} 项目 {{projectId}} 的源码哈希与文件不一致。",
  projectGroupDownloadUndeclaredDependency:
    "服务器项目组下载结果包含未声明的依赖项目 {{projectId}}。",
  projectGroupDownloadedPackageIdMismatch: "已下载项目的 package id 与 {{projectId}} 不一致。",
  projectGroupDownloadedProjectTypeMismatch:
    "已下载项目 {{projectId}} 必须是 {{projectType}} 项目。",
};
