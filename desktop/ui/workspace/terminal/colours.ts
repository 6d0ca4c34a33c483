/** Each colour of the terminal: the property of the theme that holds it, and what stands in for an empty one. */
const COLOURS = {
  background: ["--color-terminal-bg", "#f8fafc"],
  foreground: ["--color-terminal-text", "#1f2937"],
  cursor: ["--color-terminal-cursor", "#111827"],
  cursorAccent: ["--color-terminal-cursor-accent", "#ffffff"],
  selectionBackground: ["--color-terminal-selection-bg", "#bfdbfe99"],
  black: ["--color-terminal-ansi-black", "#1f2937"],
  red: ["--color-terminal-ansi-red", "#b91c1c"],
  green: ["--color-terminal-ansi-green", "#15803d"],
  yellow: ["--color-terminal-ansi-yellow", "#a16207"],
  blue: ["--color-terminal-ansi-blue", "#1d4ed8"],
  magenta: ["--color-terminal-ansi-magenta", "#7e22ce"],
  cyan: ["--color-terminal-ansi-cyan", "#0e7490"],
  white: ["--color-terminal-ansi-white", "#475569"],
  brightBlack: ["--color-terminal-ansi-bright-black", "#64748b"],
  brightRed: ["--color-terminal-ansi-bright-red", "#dc2626"],
  brightGreen: ["--color-terminal-ansi-bright-green", "#16a34a"],
  brightYellow: ["--color-terminal-ansi-bright-yellow", "#ca8a04"],
  brightBlue: ["--color-terminal-ansi-bright-blue", "#2563eb"],
  brightMagenta: ["--color-terminal-ansi-bright-magenta", "#9333ea"],
  brightCyan: ["--color-terminal-ansi-bright-cyan", "#0891b2"],
  brightWhite: ["--color-terminal-ansi-bright-white", "#111827"],
} as const;

type TerminalColours = Record<keyof typeof COLOURS, string>;

/** The colours of the theme that the page has now. */
export function readTerminalColours(): TerminalColours {
  const style = getComputedStyle(document.documentElement);
  return Object.fromEntries(
    Object.entries(COLOURS).map(([name, [property, standard]]) => [
      name,
      style.getPropertyValue(property).trim() || standard,
    ]),
  ) as TerminalColours;
}

/** Tells every change of the theme, until the answered function is called. */
export function followTheme(onChange: () => void): () => void {
  const observer = new MutationObserver(onChange);
  observer.observe(document.documentElement, { attributeFilter: ["data-theme"] });
  return () => observer.disconnect();
}
