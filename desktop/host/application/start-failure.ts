/** What the window shows when the application can't start, or its page can't: that may be what is missing. */
import { i18n, initI18n, type MessageKey } from "@orvanta/shared/i18n";
import { readWindowsLanguages } from "@orvanta/shared/windows-languages";
import type { ShellPage, ShellResponse } from "../../shell/index.ts";
import { HostStore } from "../store/index.ts";

type Advice = Extract<MessageKey<"desktop">, `startFailed${string}`>;

/** By the codes of the system and of SQLite. */
const ADVICE: [codes: unknown[], advice: Advice][] = [
  [["ENOSPC", "EDQUOT", 13], "startFailedDiskFull"],
  [[11, 26], "startFailedDatabaseDamaged"],
  [["EACCES", "EPERM", "EROFS", 8, 14], "startFailedNoAccess"],
  [["ERR_DLOPEN_FAILED"], "startFailedModuleRefused"],
];

/** SQLite itself doesn't say which file it could not read. */
export function describeStartFailure(error: unknown, userDataDirectory?: string): string {
  if (!(error instanceof Error)) return String(error);
  const isFromDatabase = "code" in error && error.code === "ERR_SQLITE_ERROR";
  if (!isFromDatabase || userDataDirectory === undefined) return error.message;
  const store = new HostStore(userDataDirectory);
  return `"${store.localDesktopStorePath()}": ${error.message}`;
}

export function createStartFailurePage(
  reason: string,
  error: unknown,
  languages: readonly string[],
): ShellPage {
  speakFirstOf(languages);
  const document = createDocument("startFailedTitle", findAdvice(error), reason);
  return {
    servePage: () => document,
    preload: "() => {}",
    startArguments: [],
    operations: async () => {},
  };
}

/** In place of a page that has died, was loaded anew and has died again. */
export function createPageEndDocument(languages: readonly string[]): ShellResponse {
  speakFirstOf(languages);
  return createDocument("pageEndedTitle", "pageEndedAdvice");
}

/** Windows leaves it to the browser to know them, which is asked too late here. */
function speakFirstOf(languages: readonly string[]): void {
  initI18n({ systemLanguages: languages.length > 0 ? languages : readWindowsLanguages() });
}

function findAdvice(error: unknown): Advice {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    const { code, errcode } = cause as { code?: unknown; errcode?: unknown };
    const found = ADVICE.find(([codes]) => codes.includes(code) || codes.includes(errcode));
    if (found) return found[1];
  }
  return "startFailedOtherwise";
}

/** Drawn as any state of the page that failed. */
function createDocument(
  title: MessageKey<"desktop">,
  advice: MessageKey<"desktop">,
  reason?: string,
): ShellResponse {
  const body = `<!doctype html>
<meta charset="utf-8">
<title>Orvanta</title>
<style>
  :root { color-scheme: light dark; background: light-dark(#f1efeb, #11100d); color: light-dark(#26241d, #e8e6e0); }
  body { display: grid; place-content: center; justify-items: center; gap: 4px; height: 100vh; margin: 0; padding: 0 24px;
    box-sizing: border-box; font: 13px/20px system-ui, sans-serif; text-align: center; }
  h1 { margin: 0; font-size: 15px; font-weight: 600; }
  p { max-width: 440px; margin: 0; color: light-dark(#5e5b52, #a9a69e); text-wrap: balance; }
  pre { max-width: 640px; margin: 12px 0 0; padding: 12px 16px; border-radius: 12px; background: light-dark(#ffffff, #1b1a17);
    font: 12.5px/20px monospace; text-align: left; white-space: pre-wrap; overflow-wrap: anywhere; user-select: text; }
</style>
<h1>${escapeHtml(i18n.t(title, { ns: "desktop" }))}</h1>
<p>${escapeHtml(i18n.t(advice, { ns: "desktop" }))}</p>
${reason === undefined ? "" : `<pre>${escapeHtml(reason)}</pre>`}`;
  return {
    status: 200,
    headers: {
      "Content-Type": "text/html; charset=utf-8",
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'",
    },
    body,
  };
}

function escapeHtml(text: string): string {
  return text.replace(/[&<]/g, (character) => (character === "&" ? "&amp;" : "&lt;"));
}
