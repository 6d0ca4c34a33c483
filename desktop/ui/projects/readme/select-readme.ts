import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { canonicalizeProjectFilePath } from "./readme-images.ts";

/** Only a project that declares itself multilingual has a README for readers of English alone. */
export function selectProjectReadmeFile(
  files: readonly WorkflowSourceFile[],
  { locale, multilingual }: { locale: string; multilingual: boolean },
): WorkflowSourceFile | undefined {
  const find = (name: string) =>
    files.find(({ path, encoding }) => !encoding && canonicalizeProjectFilePath(path) === name);
  const isEnglish = locale.trim().toLowerCase().startsWith("en");
  return (isEnglish && multilingual ? find("README.en.md") : undefined) ?? find("README.md");
}
