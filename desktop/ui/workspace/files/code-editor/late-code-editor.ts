import { getCurrentLocale } from "@orvanta/shared/i18n";
import { lazy } from "react";

/** Comes with the whole editor component, which is loaded when the first file is shown. */
export const LateCodeEditor = lazy(async () => {
  // The component reads its texts while it loads; English ones are built in.
  if (getCurrentLocale() === "zh-CN") await import("monaco-editor/nls/lang/zh-cn.js");
  const { CodeEditor } = await import("./monaco/index.ts");
  return { default: CodeEditor };
});
