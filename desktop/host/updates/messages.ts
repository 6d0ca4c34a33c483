/** What the updates say. A page shows the descriptors in its own language, and these texts where it can't. */
import type { MessageValues, OrvantaI18nDescriptor } from "@orvanta/shared/i18n";

/**
 * Each key does two jobs: it picks the text here, and it goes into the descriptor as the key that
 * a page looks up. Renaming one therefore also changes what pages must know. A placeholder is
 * filled only if it is written as `{{name}}`, with word characters and no spaces inside the
 * braces.
 */
const TEXTS = {
  updateDevelopmentModeUnsupported:
    "自动更新只在已打包的 macOS 或 Windows x64 Desktop 中启用；开发模式不会访问所选更新源。",
  updatePlatformUnsupported:
    "自动更新当前仅支持已打包的 macOS 和 Windows x64 Desktop；请从下载页手动安装新版本。",
  updateWindowsChannelHint: "将从 {{channel}} 通道检查 Windows x64 安装包。",
  updateMacChannelHint: "将从 {{channel}} 通道检查 macOS zip 更新包。",
  updateStartupChecking: "启动后正在自动检查 {{channel}} 更新...",
  updateManualChecking: "正在手动检查 {{channel}} 更新...",
  updateChannelVersionNotNewer:
    "{{channel}} 通道版本 {{availableVersion}} 不高于当前版本 {{currentVersion}}，已跳过安装。",
  updateChannelVersionInvalid: "{{channel}} 更新源没有返回有效版本号。",
  updateAvailableMessage: "发现新版本 {{version}}，可下载后重启安装。",
  updateAvailableInstallBlocked:
    "发现新版本 {{version}}。当前运行位置不支持重启安装，请先把 Desktop 移到 /Applications 或 ~/Applications 后再下载更新。",
  updateUpToDate: "当前已是 {{channel}} 通道最新版本（{{version}}）。",
  updateCheckFailedDetail: "检查更新失败，请确认网络、当前平台更新包和 {{channel}} feed 可访问。",
  updateCheckOrDownloadFailed: "检查或下载更新失败，请稍后重试。",
  updateDownloadingReadyToInstall: "正在下载更新包，下载完成后可重启安装。",
  updateDownloadingVersion: "正在下载 {{version}}...",
  updateDownloadedReady: "版本 {{version}} 已下载，重启后会完成安装。",
  updateNoDownloadAvailable: "没有可下载的新版本。",
  updateDownloadFailedDetail: "下载更新失败，请重新检查更新后再试。",
  updateCompleteDownloadFirst: "请先完成下载，再重启安装。",
  updateDownloadRequiresNewVersion: "请先检查并确认存在高于当前版本的新版本。",
  updateInstallRequiresDownload: "更新包尚未下载完成，不能安装。",
  updateErrorUnknown: "未知错误",
  updateErrorReadOnlyVolume:
    "当前 Desktop 位于 macOS 不允许自动替换的位置，请退出后把 Orvanta.app 移到 /Applications 或 ~/Applications，再重新打开并检查更新：{{detail}}",
  updateErrorCertificate:
    "更新源 HTTPS 证书或域名校验失败，请确认 {{channel}} feed、zip 和 blockmap 使用同一个有效 HTTPS 发行域名：{{detail}}",
  updateErrorSignature:
    "系统拒绝安装更新包的签名，请重新发布同一应用标识、同一签名身份生成的更新包：{{detail}}",
  updateErrorMissingArtifacts:
    "{{channel}} 更新源缺少当前平台的清单（latest*.yml）、安装包或 blockmap，请重新发布完整的更新目录：{{detail}}",
  updateErrorGeneric: "{{detail}}",
  updateReadinessUnknown:
    "无法识别当前 Desktop 安装位置，macOS 自动更新可能不能替换正在运行的 Desktop。",
  updateReadinessAppTranslocation:
    "macOS 正在用 App Translocation 隔离路径运行当前 Desktop，自动更新不能替换这个临时只读位置。",
  updateReadinessDownloads:
    "当前 Desktop 位于 Downloads 目录，系统更新安装程序无法在这里完成安装。",
  updateReadinessMountedVolume:
    "当前 Desktop 位于 /Volumes 挂载卷或只读镜像中，自动更新不能替换正在运行的 Desktop。",
  updateReadinessNotWritable:
    "当前用户不能写入 Desktop 的安装目录，系统更新安装程序无法替换 Desktop。",
  updateReadinessNotInApplications:
    "当前 Desktop 不在 Applications 目录中运行，macOS 自动更新不能可靠替换正在运行的 Desktop。",
  updateRecoveryAppTranslocation:
    "请退出 Orvanta，用 Finder 把 Orvanta.app 拖到 /Applications 或 ~/Applications 后重新打开；如果它已经在 Applications 里但仍被隔离，请对这个 Desktop 执行 xattr -dr com.apple.quarantine 后再打开。",
  updateRecoveryNotWritable:
    "请退出 Orvanta，把 Orvanta.app 移到当前用户可写的 ~/Applications，或让管理员修复 /Applications 中该 Desktop 的权限后再检查更新。",
  updateRecoveryMoveToApplications:
    "请退出 Orvanta，用 Finder 把 Orvanta.app 移到 /Applications 或 ~/Applications 后从那里重新打开，再回到“系统偏好 -> Desktop 更新”检查并安装更新；不要直接从 Downloads、浏览器解压目录、DMG 或其它只读挂载卷运行。",
  updateFeedMissing: "当前 Desktop 没有设置更新源，请手动安装新版本。",
};

/**
 * Derived from the table, so a text that is removed or renamed breaks every caller at type
 * checking and not on screen.
 */
export type UpdateTextKey = keyof typeof TEXTS;

interface UpdateText {
  text: string;
  descriptor: OrvantaI18nDescriptor;
}

/**
 * Fills in the text and also hands on the raw values, so that a page can build its own sentence
 * from them. `updateDownloadingVersion` with `{ version: "1.5.0" }` gives "正在下载 1.5.0..." and a
 * descriptor that still holds key and version apart. The types don't tie a key to its
 * placeholders: callers must pass each name that the text uses, as a missing one is printed as
 * "undefined".
 */
export function createUpdateText(key: UpdateTextKey, values?: MessageValues): UpdateText {
  // A function as the replacement puts values in literally: a `$&` in an error's detail stays as
  // it is, and braces inside a value aren't filled in again.
  const text = TEXTS[key].replace(/\{\{(\w+)\}\}/g, (_, name: string) => String(values?.[name]));
  // Without values the descriptor has no `values` property at all, not one that is undefined.
  return { text, descriptor: { namespace: "desktop", key, ...(values && { values }) } };
}

/** The hint of a state. */
export function hint(key: UpdateTextKey, values?: MessageValues) {
  // The names of the result are those of `DesktopUpdateState`, so it can be spread into a change,
  // and text and descriptor can't drift apart.
  const { text, descriptor } = createUpdateText(key, values);
  return { message: text, messageI18n: descriptor };
}

/** The failure of a state. */
export function failure(key: UpdateTextKey, values?: MessageValues) {
  // Sets the pair that `NO_ERROR` in state.ts clears; `message` stays untouched.
  const { text, descriptor } = createUpdateText(key, values);
  return { error: text, errorI18n: descriptor };
}
