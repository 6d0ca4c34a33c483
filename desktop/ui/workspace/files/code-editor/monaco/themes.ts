import { editor } from "monaco-editor/editor.js";

/** The editor's surfaces, and the values of the page's theme that colour them. */
const SURFACES: Record<string, string> = {
  "editor.background": "--color-editor-bg",
  "editor.foreground": "--color-editor-text",
  "editorLineNumber.foreground": "--color-editor-line-number",
  "editorLineNumber.activeForeground": "--color-editor-line-number-active",
  "editorGutter.background": "--color-editor-bg",
  "editor.lineHighlightBackground": "--color-editor-current-line",
  "editorIndentGuide.background1": "--color-editor-indent",
  "editorIndentGuide.activeBackground1": "--color-editor-indent-active",
  "scrollbarSlider.background": "--color-editor-scrollbar",
  "scrollbarSlider.hoverBackground": "--color-editor-scrollbar-hover",
  "scrollbarSlider.activeBackground": "--color-editor-scrollbar-active",
};

const TRANSPARENT = "#00000000";

/** On our background, the green that the editor has for them is too dark to be read. */
const DARK_COMMENTS = { token: "comment", foreground: "6a9955" };

export function getThemeName(isDark: boolean): string {
  return isDark ? "workflow-dark" : "workflow-light";
}

export function showTheme(isDark: boolean): void {
  editor.setTheme(getThemeName(isDark));
  for (const instance of editor.getEditors()) {
    // Colours are copied together with their ground, which would be black in letters and mails.
    instance.updateOptions({ copyWithSyntaxHighlighting: !isDark });
  }
}

/** Read anew for each editor, in case the page's theme has changed. */
export function defineWorkflowThemes(): void {
  for (const isDark of [false, true]) {
    editor.defineTheme(getThemeName(isDark), {
      base: isDark ? "vs-dark" : "vs",
      inherit: true,
      rules: isDark ? [DARK_COMMENTS] : [],
      colors: { ...readSurfaceColors(isDark), "editor.lineHighlightBorder": TRANSPARENT },
    });
  }
}

/** Also of the theme that the page does not show at the moment. */
function readSurfaceColors(isDark: boolean): Record<string, string> {
  const sample = document.createElement("div");
  sample.dataset.theme = isDark ? "dark" : "light";
  document.body.append(sample);
  const style = getComputedStyle(sample);
  const colors = Object.entries(SURFACES).map(([surface, name]) => [
    surface,
    lengthenColor(style.getPropertyValue(name).trim()),
  ]);
  sample.remove();
  return Object.fromEntries(colors);
}

/** The editor reads "#ffffff", but not the "#fff" that a build makes of it. */
function lengthenColor(color: string): string {
  return color.replace(/^#(.)(.)(.)(.?)$/, "#$1$1$2$2$3$3$4$4");
}
