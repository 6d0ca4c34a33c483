/** What the window does while somebody searches in the report of a run. */
import { cp, mkdir } from "node:fs/promises";
import path from "node:path";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { middle, type Measurement } from "./measurement.ts";

const EXAMPLE = path.join(import.meta.dirname, "../examples/hailstones/package.json");
const PROGRAM = path.join(import.meta.dirname, "fixtures/listing/index.ts");
const MATCHES = 60_000;
const TRIES = 3;

export async function measureTextSearch(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    const folder = path.join(home.folder, "listing");
    await mkdir(folder);
    await cp(EXAMPLE, path.join(folder, "package.json"));
    await cp(PROGRAM, path.join(folder, "index.ts"));
    page.shell.picks.push([folder]);
    await page.click("Open folder");
    await page.click("Open project");
    await page.use("form button:enabled", "Run", "element.click()");
    await page.click("Show Logs");
    await page.until(`document.querySelector("pre[aria-label^='report.json']")`);
    const letters: number[] = [];
    for (let index = 0; index < TRIES; index += 1) letters.push(...(await typeWord(page)));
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
  return (await page.evaluate(`(async () => {
    const input = document.querySelector("[aria-label='Search diagnostics']");
    input.focus();
    input.select();
    document.execCommand("delete");
    const times = [];
    for (const letter of "needle") {
      const startedAt = performance.now();
      document.execCommand("insertText", false, letter);
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      times.push(performance.now() - startedAt);
    }
    return times;
  })()`)) as number[];
}
