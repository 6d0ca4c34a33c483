import { getCurrentLocale } from "@orvanta/shared/i18n";

/** The commands that talk to the Orvanta Server are not part of this version. */
export async function main(
  _args: string[],
  _options: { localeInitialized: boolean },
): Promise<void> {
  throw new Error(
    getCurrentLocale() === "en"
      ? "This version has no workspace commands: it runs workflows on this machine only."
      : "此版本没有 workspace 命令：它只在本机运行工作流。",
  );
}
