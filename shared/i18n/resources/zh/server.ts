import type { SameKeys } from "../../types.ts";
import type { messages as english } from "../en/server.ts";

/**
 * What the server's API answers. No program here asks for these texts by name: a descriptor in an
 * answer of the server does.
 */
export const messages: SameKeys<typeof english> = {
  // Sign-in, keys and access
  unauthorized: "登录态无效或未获授权。",
  permissionDenied: "权限不足。",
  adminKeyInvalid: "管理员密钥无效。",
  invalidDeviceCode: "设备代码无效。",
  accountDisabled: "账号已停用。",
  userAccountRequired: "需要用户账号。",
  publicRunLoginRequired: "运行公开项目前需要登录账号。",
  publicAiOptionsLoginRequired: "读取公开项目的 AI 选项前需要登录账号。",
  externalRunApiKeyRequired: "外部运行 workflow 需要 API key。",
  invitationLoginRequired: "接受邀请前需要登录账号。",
  kanbanLoginRequired: "使用 Kanban 配置需要登录账号。",
  kanbanEmbedLoginRequired: "打开 Kanban 嵌入页需要登录账号。",
  embedTokenRequired: "需要嵌入访问令牌。",
  invalidEmbedToken: "Workflow 嵌入访问令牌无效。",
  invalidWebhookSecret: "Orvanta Webhook 密钥无效。",
  projectRunBlocked: "当前账号已被该项目禁止运行。",
  adminKeyRequired: "需要设置 ORVANTA_SERVER_ADMIN_KEY。",
  accountCreateDeploymentRequired: "创建项目部署需要用户账号。",
  accountViewSourceRequestRequired: "查看源码访问申请需要用户账号。",
  accountRequestSourceAccessRequired: "申请源码访问需要用户账号。",

  // Records and routes not found
  userNotFound: "用户不存在。",
  invitationNotFound: "邀请不存在。",
  deviceCodeNotFound: "设备代码不存在。",
  apiRouteNotFound: "API 路由不存在。",
  embedRouteNotFound: "嵌入路由不存在。",
  webhookRouteNotFound: "Webhook 路由不存在。",
  externalRouteNotFound: "外部 API 路由不存在。",
  workflowMissing: "Workflow“{{workflowId}}”不存在。",
  pendingSourceAccessMissing: "待审批的源码访问申请“{{requestId}}”不存在。",

  // Request limits and server features
  tooManyRequests: "请求过于频繁。",
  terminalNotEnabled: "服务器未启用远程终端。请设置 ORVANTA_SERVER_TERMINAL_ENABLED=1。",
  requestBodyTooLarge: "请求正文过大。",
  sub2apiProxyBodyTooLarge: "Sub2API LLM 代理的请求正文超过 50 MiB 限制。",

  // Request sources
  nonWebClientSourceType: 'source 必须是 "desktop" 或 "cli"。',
  invalidNonWebClientSource: "非 Web 客户端来源“{{source}}”无效。",
  invalidRunSource: "运行来源“{{source}}”无效。",

  // Schedules
  scheduleDeleteActive: "定时任务存在活跃触发时不能删除。",
  scheduleExactVersionRequired: "Server 定时任务必须使用精确的已发布版本。",
  schedulerStopping: "调度器正在停止。",
  scheduleNotFound: "未找到定时任务。",
  scheduleStorageUnavailable: "定时任务需要 PostgreSQL 账号和 workflow 存储。",
  schedulePostgresStorageRequired: "定时任务需要 PostgreSQL 存储。",
  scheduleTargetChanged: "定时任务的目标已变化，或不再对应固定的版本。",
  scheduleUpdateActive: "定时任务存在活跃触发时不能更新。",
  scheduleUserRequired: "使用定时任务需要用户账号。",
  scheduleServerUnavailable: "服务器调度不可用。",
  schedulesWorkflowOnly: "定时任务的目标必须是 Workflow 项目。",
  scheduleIdInvalid: "定时任务 ID“{{scheduleId}}”无效。",

  // Source access requests
  sourceAccessStatusInvalid: 'status 必须是 "approved" 或 "rejected"。',
  sourceAccessLimitInvalid: "limit 必须是 1 到 200 之间的整数。",
  sourceAccessReasonLength: "访问申请理由必须包含 2 到 1000 个字符。",
  sourceAccessLinkInvalid: "项目源码访问申请链接无效或已过期。",

  // Kanban data sources and data grants
  kanbanDataSourceUnavailable: "Kanban 数据源不可用。",
  dataGrantSourceType: "数据授权来源必须是已存在的 Workflow 项目。",
  dataGrantConsumerType: "数据授权使用方必须是已存在的 Kanban 项目。",
  dataGrantPrefixCount: "数据授权必须包含 1 到 32 个 key 前缀。",
  dataGrantPrefixDuplicates: "数据授权的 keyPrefixes 不能重复。",
  dataGrantPrefixType: "数据授权的 keyPrefixes[{{index}}] 必须是字符串。",
  dataGrantPrefixInvalid: "数据授权的 keyPrefixes[{{index}}] 无效。",
  kanbanDataSourceUnauthorized: "Kanban 数据源“{{sourceId}}”未获共享授权。",

  // Project groups and dependency locks
  projectGroupRootInvalid: "项目组根项目必须是已存在的 Kanban 项目。",
  projectGroupPackageFormat: "项目组包必须使用 .tar.gz 或 .tgz 格式。",
  projectGroupManifestMismatch: "上传的项目组清单与部署计划不一致。",
  projectGroupRootArchiveType: "项目组根归档必须是 Kanban 项目。",
  projectGroupPreviousLockMismatch: "项目组依赖锁与之前的依赖锁不一致。",
  projectGroupImmutableDownload: "项目组只能下载不可变的已发布版本。",
  projectGroupRootMissing: "缺少项目组根项目。",
  projectGroupDraftChanged: "项目组草稿发生了变化。",
  projectDependencyStorageUnavailable: "项目依赖交付需要 PostgreSQL 存储。",
  dependencyLocksKanbanOnly: "只有 Kanban 项目可以发布数据源依赖锁。",
  dependencyLockDeclarationMismatch: "依赖锁与声明的数据源不一致。",
  includedProjectMissing: "缺少 included 项目“{{projectId}}”。",
  includedDependencyType: "included 依赖“{{projectId}}”必须是 Workflow 项目。",
  projectGroupManifestFileInvalid: "project-group.json 无效：{{details}}",
  projectGroupForbiddenFile: "项目组不能包含文件“{{path}}”。",
  includedProjectHostData: "included 项目“{{projectId}}”包含不允许的宿主数据“{{path}}”。",
  includedDependencyArchiveType: "included 依赖“{{projectId}}”的归档必须是 Workflow 项目。",
  projectGroupHostData: "项目“{{projectId}}”版本“{{version}}”包含不允许的宿主数据。",
  projectNotKanban: "项目“{{projectName}}”不是 Kanban 项目。",
  dependencyLockSourceMismatch: "依赖锁与数据源“{{sourceId}}”的声明不一致。",
  versionDependencyLockInvalid: "Workflow“{{workflowId}}”版本“{{version}}”的依赖锁无效。",

  // Deployments and version reservations
  deploymentMissing: "部署“{{deploymentId}}”不存在。",
  deploymentInvalidStatus: "部署“{{deploymentId}}”处于状态“{{status}}”，不能开始准备。",
  deploymentBusy: "部署“{{deploymentId}}”正在处理中。",
  deploymentPrepareRequired: "部署“{{deploymentId}}”发布前必须先完成准备。",
  deploymentProjectsIncomplete: "部署“{{deploymentId}}”的项目不完整。",
  deploymentReservationIncomplete: "部署“{{deploymentId}}”的版本预留不完整。",
  reservedVersionChanged: "项目“{{projectId}}”的预留版本已变化。",
  workflowReservationUnavailable: "Workflow“{{workflowId}}”的版本预留不可用。",
  workflowReservationChanged: "Workflow“{{workflowId}}”的版本预留已变化。",
  workflowDraftChanged: "Workflow“{{workflowId}}”的草稿发生了变化。",
  workflowOwnedByAnotherAccount: "Workflow“{{workflowId}}”属于其他账号。",

  // Uploaded archives
  archiveInspectFailed: "tar.gz 包检查失败。",
  archiveEntryLimit: "归档包含的条目过多。",
  archiveExpandedSizeLimit: "归档解压后的大小超过 512 MB 限制。",
  archiveEntrySizeInvalid: "归档条目“{{path}}”的大小无效。",
  archiveUnsupportedType: "归档条目“{{path}}”的类型“{{type}}”不受支持，只允许普通文件和目录。",

  // Runs, entrypoints and execution targets
  conversationEntrypointForbidden: "Conversation 项目不接受 entrypointId。",
  targetBuildRequired: "目标尚未构建成功。",
  runPreflightChanged: "运行预检结果已变化。",
  webhookInputsUndeclared: "Webhook 映射包含所选入口未声明的输入。",
  workflowVersionSourceUnavailable: "Workflow“{{workflowId}}”版本“{{version}}”的源码不可用。",
  projectNotExecutable: "项目“{{projectName}}”不可执行。",
  unknownEntrypoint: "Workflow“{{workflowId}}”没有入口“{{entrypointId}}”。",
  entrypointResumeLocked: "等待中的运行恢复时不能更改 entrypointId。",
  workflowVersionServerDisabled:
    "Workflow“{{workflowId}}”版本“{{version}}”不支持 Server 执行，请在受支持的 Desktop 平台下载后运行。",
  workflowDraftServerDisabled: "Workflow“{{workflowId}}”的草稿不支持 Server 执行。",
  orvantaServerLatestUnavailable: "Workflow“{{workflowId}}”没有可供 Server 执行的在线版本。",
  orvantaDesktopLatestUnavailable:
    "Workflow“{{workflowId}}”没有可供 {{platform}} Desktop 下载的在线版本。",
  orvantaDesktopVersionUnsupported:
    "Workflow“{{workflowId}}”版本“{{version}}”未发行到 {{platform}} Desktop。",
  workflowRuntimeArtifactUnavailable:
    "Workflow“{{workflowId}}”版本“{{version}}”的 Server runtime 产物不可用。",
};
