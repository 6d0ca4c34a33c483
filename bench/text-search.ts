/** What the window does while somebody searches in the report of a run. */
import { cp } from "node:fs/promises";
import path from "node:path";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { middle, type Measurement } from "./measurement.ts";
import { timeFrame } from "./page-time.ts";

const PROGRAM = path.join(import.meta.dirname, "fixtures/listing");
/**
 * Checked against the counter of the search below, so it has to change together with the program
 * that writes the report.
 */
const MATCHES = 60_000;
/**
 * Each try types six letters, which makes 18 figures for the middle.
 */
const TRIES = 3;

export async function measureTextSearch(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    const folder = await home.copyExample("hailstones");
    // Laid over the copied example: files of the same name are replaced, the others stay.
    await cp(PROGRAM, folder, { recursive: true });
    await page.openProject(folder);
    await page.use("form button:enabled", "Run", "element.click()");
    await page.click("Show Logs");
    await page.until(`document.querySelector("pre[aria-label^='report.json']")`);
    const letters: number[] = [];
    for (let index = 0; index < TRIES; index += 1) letters.push(...(await typeWord(page)));
    // The counter after the last word proves that the search really had as many matches as the row
    // claims.
    await page.shows(`1/${MATCHES}`);
    return [
      {
        what: `letter typed into a search with ${MATCHES} matches`,
        value: middle(letters),
        unit: "ms",
        atMost: 100,
      },
    ];
  } finally {
    await home.close();
  }
}

/** Each letter until its matches are on the screen. */
async function typeWord(page: TestPage): Promise<number[]> {
  // Deletes as a user would, so that the page hears of it. Without this, the second try would
  // search for "needleneedle".
  await page.evaluate(`(() => {
    const input = document.querySelector("[aria-label='Search diagnostics']");
    input.focus();
    input.select();
    document.execCommand("delete");
  })()`);
  const times: number[] = [];
  // One letter after another, as each search has to be on the screen before the next begins.
  // Whatever matches the whole word also matches its beginnings, so the earlier letters find no
  // fewer.
  for (const letter of "needle") {
    times.push(await timeFrame(page, `document.execCommand("insertText", false, "${letter}")`));
  }
  return times;
}
