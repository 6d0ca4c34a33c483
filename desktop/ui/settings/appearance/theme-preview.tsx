/*
 * Draws a small decorative window for each theme a preference can lead to, hidden from assistive
 * technology.
 */
import type { ResolvedTheme, ThemePreference } from "../../kit/theme/index.ts";
import styles from "./theme-preview.module.css";

/** The application in small, in the colours of the theme; both themes, where the system decides. */
export function ThemePreview({ theme }: { theme: ThemePreference }) {
  // "system" gives two windows, light then dark; a fixed theme gives one. Each sets its own
  // colorScheme, so a preview can differ from the theme the application has now.
  const themes: ResolvedTheme[] = theme === "system" ? ["light", "dark"] : [theme];
  return (
    <span aria-hidden className={styles.preview}>
      {themes.map((colorScheme) => (
        <span key={colorScheme} className={styles.window} style={{ colorScheme }}>
          <span className={styles.rail}>
            <b />
            <b />
            <b />
            <b />
          </span>
          <span className={styles.list}>
            <b />
            <b />
            <b />
            <b />
          </span>
          <span className={styles.sheet}>
            <b />
            <b />
            <b />
            <b className={styles.accent} />
          </span>
        </span>
      ))}
    </span>
  );
}
