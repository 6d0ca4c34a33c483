/** What the window does while somebody types into a file of a large project, saves it, and looks for another one. */
import { cp, mkdir, readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { median, time, type Measurement } from "./measurement.ts";
import { readWorkTime, timeFrame, timeLongestTask } from "./page-time.ts";

const EXAMPLE = path.join(import.meta.dirname, "../examples/hailstones");
const FILES = 10_000;
/**
 * File counts should be multiples of this, since writeNotes fills whole folders: 150 would give
 * 200 files.
 */
const FILES_IN_FOLDER = 100;
const KEY_STROKES = 50;
const TRIES = 7;

const LONG_FILES = 2000;
/**
 * 34 characters, 115 times: 3,910 bytes, the 4 KB named in the result.
 */
const LONG_TEXT = "A line that somebody has written.\n".repeat(115);
/** By then the saved file has come back as a change on the disk, too. */
const SAVE_MS = 1500;

const DATA_FILES = 1000;
/**
 * 28 characters, 3,600 times: 100,800 bytes.
 */
const DATA_TEXT = '{"harbour":"fog","ships":3}\n'.repeat(3600);
/** By then a change shows in a file's times. */
const REST_MS = 2500;

export async function measureFileEditor(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    await page.window.command("Performance.enable");
    // Gives the measure for the large project, which has the same files and 10,000 notes besides:
    // 5 ms here and 6 ms there make 1.2.
    await openProject(page, path.join(home.folder, "small"), 0);
    const keyStroke = await median(TRIES, () => timeKeyStroke(page));
    await saveAndLeave(page);
    await openProject(page, path.join(home.folder, "large"), FILES);
    const amongMany = await median(TRIES, () => timeKeyStroke(page));
    const search = await median(TRIES, () => timeSearch(page));
    await saveAndLeave(page);
    await openProject(page, path.join(home.folder, "long"), LONG_FILES, LONG_TEXT);
    const pause = await median(TRIES, () => timePauseOfSave(page));
    return [
      { what: "key stroke in the editor, 3 files", value: keyStroke, unit: "ms" },
      {
        what: `… beside ${FILES} others`,
        value: amongMany / keyStroke,
        unit: "×",
        atMost: 1.3,
      },
      { what: `search of ${FILES} files, shown`, value: search, unit: "ms", atMost: 100 },
      {
        what: `longest pause while a file is saved, beside ${LONG_FILES} of 4 KB`,
        value: pause,
        unit: "ms",
        atMost: 75,
      },
    ];
  } finally {
    await home.close();
  }
}

/** What a program leaves that fetches something each hour. */
export async function measureDataFolder(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    const folder = path.join(home.folder, "data");
    await writeProject(folder, DATA_FILES, DATA_TEXT);
    await sleep(REST_MS);
    const opened = await time(() => openFolder(page, folder));
    const pause = await median(TRIES, async () => {
      // Lets the work that the last file has caused end first, so that it isn't counted again.
      await sleep(SAVE_MS);
      // Starts to watch before the file is written and is awaited afterwards, so that the reaction
      // falls within its 1,500 ms.
      const longest = timeLongestTask(page, SAVE_MS);
      // The time as a name makes it a new file in each try, not a change of an old one.
      await writeFile(path.join(folder, "notes", `${Date.now()}.json`), DATA_TEXT);
      return longest;
    });
    return [
      {
        what: `open a project with ${DATA_FILES} texts of 100 KB, from the home page to a file`,
        value: opened,
        unit: "ms",
        atMost: 3000,
      },
      { what: "… longest pause when a run writes another", value: pause, unit: "ms", atMost: 50 },
    ];
  } finally {
    await home.close();
  }
}

async function openProject(
  page: TestPage,
  folder: string,
  notes: number,
  note?: string,
): Promise<void> {
  await writeProject(folder, notes, note);
  await openFolder(page, folder);
}

async function writeProject(folder: string, notes: number, note = "Note\n"): Promise<void> {
  const name = path.basename(folder);
  await cp(EXAMPLE, folder, { recursive: true });
  const packageJson = path.join(folder, "package.json");
  const text = await readFile(packageJson, "utf8");
  // The copies would otherwise share the example's name. Just the first occurrence in the text is
  // replaced.
  await writeFile(packageJson, text.replace("hailstones", name));
  await writeNotes(folder, notes, note);
}

/**
 * Waits for the editor itself, which may appear some time after the click, and focuses it, as the
 * keys pressed later go to whatever has the focus.
 */
async function openFolder(page: TestPage, folder: string): Promise<void> {
  await page.openProject(folder);
  await page.click("Files");
  await page.click("index.ts");
  const editor = `document.querySelector("[data-uri$='index.ts'] [role=textbox]")`;
  await page.until(editor);
  await page.evaluate(`${editor}.focus()`);
}

async function saveAndLeave(page: TestPage): Promise<void> {
  await page.press("Control+s");
  // Leaves when the mark of unsaved changes is gone, so that the save is over before the next
  // project opens.
  await page.until(`!document.querySelector("[aria-label=Unsaved]")`);
  await page.click("Back to previous page");
}

/**
 * Names a folder after its first file, so number 250 goes to notes/from-200/250.md. A count of 0
 * writes nothing, not even the notes folder.
 */
async function writeNotes(folder: string, count: number, text: string): Promise<void> {
  for (let first = 0; first < count; first += FILES_IN_FOLDER) {
    const notes = path.join(folder, "notes", `from-${first}`);
    await mkdir(notes, { recursive: true });
    for (let file = first; file < first + FILES_IN_FOLDER; file += 1) {
      await writeFile(path.join(notes, `${file}.md`), text);
    }
  }
}

/** The time of all scripts, the editor's own among them. */
async function timeKeyStroke(page: TestPage): Promise<number> {
  // The work is the difference between two readings of a running total: 250 ms for 50 keys is 5 ms
  // a key.
  const before = await readWorkTime(page, ["ScriptDuration"]);
  for (let key = 0; key < KEY_STROKES; key += 1) await page.press("a");
  return ((await readWorkTime(page, ["ScriptDuration"])) - before) / KEY_STROKES;
}

/** Until the rows are on the screen. Another text each time, so that there is something to do. */
async function timeSearch(page: TestPage): Promise<number> {
  const input = `document.querySelector("[aria-label='Search workspace files']")`;
  // Selects the old text, so that the insertion replaces it.
  await page.evaluate(`(${input}.focus(), ${input}.select())`);
  // Alternates between two searches: 9 when the field is empty or holds the word note, and that
  // word when it holds 9.
  const insert = `document.execCommand("insertText", false, ${input}.value === "9" ? "note" : "9")`;
  return timeFrame(page, insert);
}

/** How long the user's next key has to wait at worst. */
async function timePauseOfSave(page: TestPage): Promise<number> {
  // Gives the save something to write. The sleep then lets the typing and an earlier save settle,
  // so that the watch, started before Control+s, sees this save.
  await page.press("a");
  await sleep(SAVE_MS);
  const longest = timeLongestTask(page, SAVE_MS);
  await page.press("Control+s");
  return longest;
}
