/** By the words with which a code block may name them. */
const LANGUAGES = {
  bash: ["cmd", "console", "shell", "sh", "terminal", "zsh"],
  css: [],
  diff: [],
  javascript: ["js", "jsx"],
  json: [],
  markdown: ["md", "mdx"],
  python: ["py"],
  sql: [],
  typescript: ["ts", "tsx"],
  xml: ["html"],
  yaml: ["yml"],
} satisfies Record<string, string[]>;

export type CodeLanguage = keyof typeof LANGUAGES;

const BY_NAME = new Map<string, CodeLanguage>(
  (Object.keys(LANGUAGES) as CodeLanguage[]).flatMap((language) =>
    [language, ...LANGUAGES[language]].map((name) => [name, language] as const),
  ),
);

/** None for a language that has no colours here. */
export function normalizeMarkdownCodeLanguage(info = ""): CodeLanguage | undefined {
  return BY_NAME.get(info.trim().split(/\s/, 1)[0]!.toLowerCase());
}
