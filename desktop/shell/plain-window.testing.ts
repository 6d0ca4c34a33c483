/*
 * Gives tests ready options for a window whose page answers every request with the same small HTML
 * and every operation with nothing.
 */
import type { ShellWindowOptions } from "./shell.ts";

/** A window whose page is empty. */
export const PLAIN_WINDOW: ShellWindowOptions = {
  title: "orvanta",
  width: 800,
  height: 600,
  minWidth: 100,
  minHeight: 100,
  background: { light: "#fff", dark: "#000" },
  page: {
    startArguments: [],
    preload: "() => {}",
    servePage: () => ({ status: 200, headers: { "Content-Type": "text/html" }, body: "<p>" }),
    operations: () => {},
  },
};
