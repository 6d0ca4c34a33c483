import { readExtension } from "../file-extension.ts";

const LANGUAGES = new Map([
  ["ts", "typescript"],
  ["tsx", "typescript"],
  ["js", "javascript"],
  ["mjs", "javascript"],
  ["cjs", "javascript"],
  ["json", "json"],
  ["md", "markdown"],
  ["yaml", "yaml"],
  ["yml", "yaml"],
  ["html", "html"],
  ["css", "css"],
  ["sh", "shell"],
]);

/** The editor's name for the language of a file, told by its extension. */
export function getLanguage(path: string): string {
  return LANGUAGES.get(readExtension(path)) ?? "plaintext";
}
