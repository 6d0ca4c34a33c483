/** Looking at what runs have stored, and writing what they read: with long texts and large values. */
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { openLocalProjectData } from "../desktop/host/project-data/index.ts";
import { median, time, type Measurement } from "./measurement.ts";

const DOCUMENTS = 500;
const TRIES = 20;

/**
 * The value is looked at first, then closed with Escape so that the window is free for the
 * documents.
 */
export async function measureProjectData(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    await page.openProject("turnstile");
    const id = await page.evaluate(`orvantaDesktop.listLocalProjects().then(([{ id }]) => id)`);
    // Opens the project's data from this process, beside the running application, so that 50 MB
    // needn't be sent through the page to get there.
    const { workflowValues } = await openLocalProjectData(home.userData, id as string);
    await workflowValues.setValue("large", "x".repeat(50_000_000));
    await page.click("KV data");
    await page.shows("large");
    // The clock stops when the page says that the content is large; it isn't expected to show all
    // 50 million characters.
    const opened = await time(async () => {
      await page.click("large");
      await page.shows("Value content is large");
    });
    await page.press("Escape");
    await openLongDocument(page, id as string);
    const key = await median(TRIES, () => timeKey(page));
    return [
      { what: "value of 50 MB, opened", value: opened, unit: "ms", atMost: 500 },
      {
        what: `key in a document of 1 MB beside ${DOCUMENTS} others, without the browser's own work`,
        value: key,
        unit: "ms",
        atMost: 8,
      },
    ];
  } finally {
    await home.close();
  }
}

async function openLongDocument(page: TestPage, projectId: string): Promise<void> {
  // 499 short notes and then the long one make 500. The long one has 35,000 lines of 29
  // characters, a little over 1 MB.
  await page.evaluate(`(async () => {
    const create = (title, markdown) =>
      orvantaDesktop.createLocalProjectKnowledgeDocument(${JSON.stringify(projectId)}, { title, markdown });
    for (let number = 1; number < ${DOCUMENTS}; number += 1) await create("Note " + number, "Short.");
    await create("Long", "The harbour lies in the fog.\\n".repeat(35_000));
  })()`);
  await page.click("Knowledge base");
  // Every check scrolls to the end of the list before it counts, so a list that loads more on
  // scrolling goes on until all 500 entries are there.
  await page.until(`((list) => {
    list.scrollTop = list.scrollHeight;
    return list.querySelectorAll("li").length === ${DOCUMENTS};
  })(document.querySelector("[aria-label='Knowledge base document list']"))`);
  await page.click("Long");
  await page.click("Edit");
  await page.until(`document.querySelector("textarea")`);
}

/** What the page does when a letter has come. */
async function timeKey(page: TestPage): Promise<number> {
  // Two listeners on the window enclose the page's own: the capturing one starts the clock before
  // any handler further down, the other stops it after the event has bubbled up through them. The
  // browser has put the letter in before the event is sent, so its own work stays outside. The
  // caret stands near the middle of the document, where a letter has long text on both sides.
  return (await page.evaluate(`new Promise((resolve) => {
    const text = document.querySelector("textarea");
    text.focus();
    text.setSelectionRange(500_000, 500_000);
    let start;
    const options = { once: true };
    addEventListener("input", () => (start = performance.now()), { ...options, capture: true });
    addEventListener("input", () => resolve(performance.now() - start), options);
    document.execCommand("insertText", false, "x");
  })`)) as number;
}
