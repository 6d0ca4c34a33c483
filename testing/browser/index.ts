import { findBrowser } from "../../desktop/shell/browser/find-browser.ts";

function findReasonToSkip(): string | false {
  // Where every test has to run, a missing browser is a failure like any other.
  if (process.env["CI"]) return false;
  try {
    findBrowser();
    return false;
  } catch {
    return "needs an installed browser of the Chromium family";
  }
}

/** Options of tests that open real windows: a machine without a browser for them skips them. */
export const inBrowser = { skip: findReasonToSkip() };
