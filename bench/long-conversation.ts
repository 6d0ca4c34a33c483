/** What the window does in a long conversation: for a piece of an answer, a key, and the messages before. */
import { cp } from "node:fs/promises";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import type { WorkflowConversations } from "../desktop/host/store/index.ts";
import { storeConversations } from "./conversations.ts";
import { median, type Measurement } from "./measurement.ts";
import { timeLongestTask } from "./page-time.ts";

/**
 * Copied over the example project in storeConversation, so a file of the same name there gives way
 * to the one from this folder.
 */
const PROGRAM = path.join(import.meta.dirname, "fixtures/long-answer");
/** As many as are shown at first, and once more before them. */
const ANSWERS = 160;
const ATTACHMENTS = 20;
const KEYS = 30;
const TRIES = 7;
const WATCHED_MS = 1000;

/**
 * The order counts. Keys are timed while no answer is streaming, Enter then sends what they have
 * left in the box, and Cancel ends that answer so that it takes no time from the scrolling
 * measured last. The scrolling comes at the end because it brings in the older half of the
 * messages, which would weigh on the other figures.
 */
export async function measureLongConversation(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const id = await storeConversation(home);
    const page = await home.open();
    await page.evaluate(`location.hash = "#/workspace/local/${id}"`);
    // Of the 160 stored messages the page shows 80 at first. The other 80 have to be still absent
    // here, or there would be nothing left to put in above.
    await page.until(`document.querySelectorAll("[role=log] article").length === 80`);
    await attachFiles(page);
    // No try empties the box, so after 7 tries of 30 letters it holds 210, and these are the
    // message that Enter sends.
    const key = await median(TRIES, () => timeKey(page));
    await page.press("Enter");
    await page.shows("And another word");
    const chunk = await median(TRIES, () => timeLongestTask(page, WATCHED_MS));
    await page.click("Cancel");
    await page.until(`!document.body.innerText.includes("Running")`);
    const earlier = await showEarlierMessages(page);
    return [
      { what: `key in a message with ${ATTACHMENTS} files`, value: key, unit: "ms", atMost: 8 },
      { what: "longest task while an answer streams", value: chunk, unit: "ms", atMost: 16 },
      {
        what: "longest task while 80 earlier messages are put in above",
        value: earlier.pause,
        unit: "ms",
        atMost: 100,
      },
      { what: "… by which those in sight move", value: earlier.jump, unit: "px", atMost: 1 },
    ];
  } finally {
    await home.close();
  }
}

/** A project with one conversation, which has been going on for long. */
async function storeConversation(home: PageTestHome): Promise<string> {
  const folder = await home.copyExample("rubber-duck");
  await cp(PROGRAM, folder, { recursive: true });
  return storeConversations(home, folder, (id) => ({ [id]: createConversation() }));
}

function createConversation(): WorkflowConversations {
  const createdAt = "2026-01-01T00:00:00.000Z";
  const times = { createdAt, updatedAt: createdAt };
  // Emphasis, code, a link, a list and a fenced block give each message something of every kind to
  // draw, instead of one plain text that costs next to nothing.
  const paragraph = "A *long* answer with `code`, a [link](https://example.com) and words. ".repeat(
    8,
  );
  const content = `## Heading\n\n${paragraph}\n\n- one\n- two\n\n\`\`\`ts\nconst answer = 42;\n\`\`\`\n\n${paragraph}`;
  const messages = Array.from({ length: ANSWERS }, (_, index) => ({
    id: `m${index}`,
    role: "assistant" as const,
    content: "",
    items: [{ id: `i${index}`, title: "Output", content }],
    status: "success" as const,
    runId: `r${index}`,
    ...times,
  }));
  const title = "A long conversation";
  const session = { conversationId: "c", contextKey: "", title, titleLocked: false };
  return { sessions: [{ ...session, ...times, messages }] };
}

/**
 * Source text, not an element: it is pasted into the scripts below and looked up anew by the page
 * each time.
 */
const BOX = `document.querySelector("#conversation-default-message")`;

async function attachFiles(page: TestPage): Promise<void> {
  // Files can't be handed to the page from here, so the script makes them there and drops them on
  // the box. The event bubbles to reach a listener further up, and is cancelable so that one can
  // take it over.
  await page.evaluate(`(() => {
    const dataTransfer = new DataTransfer();
    for (let index = 0; index < ${ATTACHMENTS}; index++)
      dataTransfer.items.add(new File(["text"], index + ".txt"));
    ${BOX}.dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
  })()`);
  // Names count from 0, so the last of 20 files is 19.txt.
  await page.shows(`${ATTACHMENTS - 1}.txt`);
}

/** Until the page is laid out again. */
async function timeKey(page: TestPage): Promise<number> {
  // Awaiting undefined lets queued microtasks run, with any drawing put off until then, and asking
  // for the box's rectangle forces the layout. Without the two, the loop would time little more
  // than the insertion.
  const duration = await page.evaluate(`(async () => {
    ${BOX}.focus();
    const startedAt = performance.now();
    for (let index = 0; index < ${KEYS}; index++) {
      document.execCommand("insertText", false, "x");
      await undefined;
      ${BOX}.getBoundingClientRect();
    }
    return performance.now() - startedAt;
  })()`);
  // The mean for one key: 240 ms for 30 keys gives 8, just within the limit.
  return Number(duration) / KEYS;
}

/** How long the page is held up at most, and by how much that moves what the user sees who has turned the wheel. */
async function showEarlierMessages(page: TestPage): Promise<{ pause: number; jump: number }> {
  const readTop = `document.querySelector("#first-in-sight").getBoundingClientRect().top`;
  // Leaves 300 px above, so that the wheel still has a way to go and a scroll event comes. The
  // pause after it keeps this first scrolling away from the listener added next.
  await page.evaluate(`document.querySelector("[role=log]").parentElement.scrollTo(0, 300)`);
  await pause(300);
  // The topmost article gets an id by which it is found again once others stand before it. Scroll
  // events of an element don't bubble, hence the capture, and only the first is heard, so that the
  // later ones don't overwrite the position.
  await page.evaluate(`(() => {
    document.querySelector("[role=log] article").id = "first-in-sight";
    addEventListener("scroll", () => (window.topBefore = ${readTop}), { capture: true, once: true });
  })()`);
  // Not awaited yet: the watching has to be under way when the wheel turns.
  const longest = timeLongestTask(page, WATCHED_MS);
  const turn = { type: "mouseWheel", deltaX: 0, deltaY: -1000 };
  await page.window.command("Input.dispatchMouseEvent", { ...turn, ...(await findMiddle(page)) });
  // At least, not exactly: the message sent before and its answer may stand in the list beside the
  // 160 stored ones.
  await page.until(`document.querySelectorAll("[role=log] article").length >= ${ANSWERS}`);
  // Both positions are of the same article. With its top at 20 px before and 20.4 px after, the
  // jump is 0.4.
  const jump = `Math.abs(${readTop} - window.topBefore)`;
  return { pause: await longest, jump: Number(await page.evaluate(jump)) };
}

async function findMiddle(page: TestPage): Promise<{ x: number; y: number }> {
  // A wheel event goes to what lies under the pointer, so it needs a point inside the scrolled
  // element: with its left edge at 200 and a width of 800, x is 600.
  const middle = await page.evaluate(`(({ x, y, width, height }) =>
    ({ x: x + width / 2, y: y + height / 2 }))(document.querySelector("[role=log]").parentElement.getBoundingClientRect())`);
  return middle as { x: number; y: number };
}
