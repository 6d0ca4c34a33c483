/** What the window does for the output of a run: a long text that is opened, and an entry behind many others. */
import { cp } from "node:fs/promises";
import path from "node:path";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { median, type Measurement } from "./measurement.ts";
import { readWorkTime } from "./page-time.ts";

const PROGRAM = path.join(import.meta.dirname, "fixtures/long-output");
/** As many as the program adds one by one. */
const NEW_ENTRIES = 40;
const FEW = 50;
const MANY = 5000;
const TRIES = 5;

export async function measureRunOutput(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    await page.window.command("Performance.enable");
    const folder = await home.copyExample("hailstones");
    await cp(PROGRAM, folder, { recursive: true });
    await page.openProject(folder);
    const amongFew = await timeNewEntry(page, FEW);
    const amongMany = await timeNewEntry(page, MANY);
    const opening = await timeLongText(page);
    const styling = (await timeStyling(page, 16_000)) / (await timeStyling(page, 4000));
    return [
      { what: `new entry in a run's output, behind ${FEW} others`, value: amongFew, unit: "ms" },
      { what: `… behind ${MANY} others`, value: amongMany / amongFew, unit: "×", atMost: 2 },
      { what: "item of 10 MB opened", value: opening, unit: "ms", atMost: 500 },
      { what: "style of 16,000 siblings, against 4,000", value: styling, unit: "×", atMost: 8 },
    ];
  } finally {
    await home.close();
  }
}

/** How long the page is at work for each. */
async function timeNewEntry(page: TestPage, others: number): Promise<number> {
  await start(page, others);
  // The last one tells: to count them all would take the page longer than to show one.
  const shows = (entries: number) =>
    page.until(
      `document.querySelector("[role=log]")?.lastElementChild.textContent.includes("Entry ${entries - 1} ")`,
    );
  await shows(others + 1);
  const before = await readWorkTime(page, WORK);
  await shows(others + NEW_ENTRIES);
  const spent = (await readWorkTime(page, WORK)) - before;
  await page.until(`document.querySelector("[aria-label='Run result actions']")`);
  await page.click("New workflow");
  return spent / (NEW_ENTRIES - 1);
}

async function start(page: TestPage, entries: number): Promise<void> {
  await page.write("entries", String(entries));
  await page.use("form button:enabled", "Run", "element.click()");
}

const WORK = ["ScriptDuration", "RecalcStyleDuration", "LayoutDuration"];

/** Until its beginning is on the screen. */
async function timeLongText(page: TestPage): Promise<number> {
  await start(page, 0);
  await page.until(`document.querySelector("[role=log] summary")`);
  return median(TRIES, async () => {
    const duration = await page.evaluate(`(async () => {
      const summary = document.querySelector("[role=log] summary");
      if (summary.parentElement.open) summary.click();
      await new Promise((resolve) => setTimeout(resolve, 500));
      const startedAt = performance.now();
      summary.click();
      while (!document.querySelector("[role=log] pre")) await new Promise(requestAnimationFrame);
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      return performance.now() - startedAt;
    })()`);
    return Number(duration);
  });
}

/**
 * A single rule such as `.picker ~ *`, wherever it is meant for, makes the browser compare all siblings of the
 * page with one another.
 */
function timeStyling(page: TestPage, siblings: number): Promise<number> {
  return median(TRIES, async () => {
    const duration = await page.evaluate(`(() => {
      const list = document.createElement("div");
      for (let entry = 0; entry < ${siblings}; entry += 1) list.append(document.createElement("span"));
      document.querySelector("[role=log]").append(list);
      const startedAt = performance.now();
      getComputedStyle(list.lastChild).color;
      const duration = performance.now() - startedAt;
      list.remove();
      return duration;
    })()`);
    return Number(duration);
  });
}
