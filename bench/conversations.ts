/** How long it takes until a message that somebody sends can't be lost any more. */
import { DatabaseSync } from "node:sqlite";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { LocalDesktopStore, type WorkflowConversations } from "../desktop/host/store/index.ts";
import { KILOBYTE_OF_TEXT } from "./desktop-store.ts";
import { median, type Measurement } from "./measurement.ts";

const TRIES = 9;

export async function measureSentMessage(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const id = await storeConversations(home, "rubber-duck", (id) => createConversations(id));
    const page = await home.open();
    await page.evaluate(`location.hash = "#/workspace/local/${id}"`);
    // A second connection to the file that the application writes. It closes at the end of the try
    // block, before the home does.
    using database = new DatabaseSync(readDatabasePath(home));
    const value = await median(TRIES, () => timeMessage(page, database));
    const what = "message sent among 30,000, from the key to the database";
    return [{ what, value, unit: "ms", atMost: 50 }];
  } finally {
    await home.close();
  }
}

/** Takes a project in, and stores conversations of it before the window opens again. Answers the project's id. */
export async function storeConversations(
  home: PageTestHome,
  folder: string,
  create: (projectId: string) => Record<string, WorkflowConversations>,
): Promise<string> {
  // The import comes first, since the conversations are stored under the id that it gives. The
  // application quits before the store is opened here, so that the two don't work on one database
  // at once.
  const page = await home.open();
  page.pickExample(folder);
  const id = String(
    await page.evaluate(
      "orvantaDesktop.importLocalProjectFolder().then(({ project }) => project.id)",
    ),
  );
  await page.quit();
  const store = new LocalDesktopStore(readDatabasePath(home));
  store.replaceWorkflowConversations(create(id));
  store.close();
  return id;
}

const readDatabasePath = ({ userData }: PageTestHome) => path.join(userData, "orvanta.sqlite");

async function timeMessage(page: TestPage, database: DatabaseSync): Promise<number> {
  // A new text for each try, so that the lookup below can't find the message of an earlier one.
  const text = crypto.randomUUID();
  await page.write("Message", text);
  // Set after the writing, whose own keys could otherwise use up the single call. In the capture
  // phase on the window it runs ahead of handlers further down, so their work counts.
  await page.evaluate(
    `addEventListener("keydown", () => (window.pressedAt = ${CLOCK}), { capture: true, once: true })`,
  );
  // What the writing has set off ends first.
  await pause(300);
  // Not awaited yet: the function reads the version before its first pause, and so before the key
  // is pressed.
  const stored = waitForChange(database);
  await page.press("Enter");
  const time = (await stored) - Number(await page.evaluate("window.pressedAt"));
  // Any commit by the application ends the wait, so the message itself is looked up.
  const find = database.prepare("SELECT 1 FROM conversation_messages WHERE content = ?");
  if (!find.get(text)) throw new Error("Something else was stored.");
  // Otherwise what the answer still writes could end the wait of the next try.
  await page.until(`!document.body.innerText.includes("Running")`);
  return time;
}

/** The same in the page and here. */
const CLOCK = "performance.timeOrigin + performance.now()";

/**
 * SQLite changes data_version when another connection commits, not for writes of this one, so the
 * same connection has to be asked throughout. The polling can add a millisecond or so, and there
 * is no time limit.
 */
async function waitForChange(database: DatabaseSync): Promise<number> {
  const readVersion = () => database.prepare("PRAGMA data_version").get()!.data_version;
  const before = readVersion();
  while (readVersion() === before) await pause(1);
  return performance.timeOrigin + performance.now();
}

/** 30,000 messages in 600 conversations, some of them those of the given project. */
export function createConversations(
  project: string,
  kilobytes = 1,
): Record<string, WorkflowConversations> {
  const createdAt = "2026-01-01T00:00:00.000Z";
  const times = { createdAt, updatedAt: createdAt };
  const createMessage = (id: string, index: number) => {
    const content = `${index} ${KILOBYTE_OF_TEXT.repeat(kilobytes)}`;
    const message = { id, status: "success" as const, ...times };
    // Even places are the user's, odd ones the assistant's, whose text stands in items instead of
    // content.
    return index % 2 === 0
      ? { ...message, role: "user" as const, content }
      : {
          ...message,
          role: "assistant" as const,
          content: "",
          items: [{ id, title: "", content }],
        };
  };
  const createSession = (conversationId: string) => ({
    conversationId,
    contextKey: "",
    title: "A conversation",
    titleLocked: false,
    ...times,
    messages: Array.from({ length: 50 }, (_, index) =>
      createMessage(`${conversationId}-${index}`, index),
    ),
  });
  // Five workflows of 120 conversations with 50 messages each make the 30,000; the given project
  // has 6,000 of them.
  return Object.fromEntries(
    [project, "a", "b", "c", "d"].map((workflow) => [
      workflow,
      {
        sessions: Array.from({ length: 120 }, (_, index) => createSession(`${workflow}-${index}`)),
      },
    ]),
  );
}
