/*
 * Times two things that could hold up the page: long Markdown that arrives bit by bit, and a large
 * uncompressed picture. For the text a script runs wholly inside a bare kit page, sets ever longer
 * beginnings of it and notes the longest gap between messages it sends itself. For the picture the
 * whole application is started, a bitmap is uploaded into a project once, and then it is fetched
 * by its id and decoded several times. Both give figures with an upper limit.
 */
import { writeFile } from "node:fs/promises";
import path from "node:path";
import { openKitPage } from "@orvanta/testing/kit";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { median, type Measurement } from "./measurement.ts";

const PIECES = 10_000;
/**
 * Pieces that come within one frame are shown together, so 10,000 of them make 625 updates.
 */
const PIECES_PER_FRAME = 16;

/** What a model writes: a bit of everything. */
const ANSWER = `Some **text** with \`code\` and a [link](https://example.com), and words that go on for a while.

- first
- second

\`\`\`ts
const total = orders.reduce((sum, { price }) => sum + price, 0);
\`\`\`

| a | b |
| --- | --- |
| 1 | 2 |

<details>
<summary>More</summary>
Who wants to know reads this.
</details>

`;

/** Texts that stream in, as the page draws them: nothing else may have to wait for them. */
export async function measureMarkdown(): Promise<Measurement[]> {
  await using kit = await openKitPage("production");
  const unit = "ms";
  return [
    {
      what: "2 MB of Markdown in 10,000 pieces, longest task",
      value: await streamText(kit.page, ANSWER, 2_000_000),
      unit,
      atMost: 50,
    },
    {
      what: "0.5 MB of details that never end, longest task",
      value: await streamText(kit.page, "<details>\n<summary>More</summary>\n", 500_000),
      unit,
      atMost: 50,
    },
  ];
}

/** The longest time for which the page could do nothing else. */
async function streamText(page: TestPage, part: string, size: number): Promise<number> {
  // The text is repeated until it has at least the wanted size: 34 characters for 500,000 give
  // 14,706 repeats. `last` is carried over from one update to the next, so the gap before the
  // first message after setText includes the work that setText caused. Messages are used between
  // tasks because timers are held back by a few milliseconds when nested, which would count as
  // work. The half second at the start lets the emptied page settle.
  return (await page.evaluate(`(async () => {
    const text = ${JSON.stringify(part)}.repeat(${Math.ceil(size / part.length)});
    const channel = new MessageChannel();
    const nextTask = () => new Promise((resolve) => {
      channel.port1.onmessage = resolve;
      channel.port2.postMessage(0);
    });
    setText("");
    await new Promise((resolve) => setTimeout(resolve, 500));
    let longest = 0;
    let last = performance.now();
    for (let piece = 0; piece < ${PIECES}; piece += ${PIECES_PER_FRAME}) {
      setText(text.slice(0, Math.ceil((text.length * piece) / ${PIECES})));
      for (let frame = last; last - frame < 16; ) {
        await nextTask();
        const now = performance.now();
        longest = Math.max(longest, now - last);
        last = now;
      }
    }
    return longest;
  })()`)) as number;
}

/** From the question for a file of a run to its picture, ready to be drawn. */
export async function measurePictures(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    const page = await home.open();
    page.pickExample("treasure");
    await page.click("Open folder");
    await page.shows("treasure");
    const file = path.join(home.folder, "picture.bmp");
    await writeFile(file, createBitmap(2600));
    // Queued before the upload below, which has to find this file as its pick.
    page.shell.picks.push([file]);
    // The uploaded file is kept on the window, where the timed script finds it by its bare name.
    await page.evaluate(`(async () => {
      const [project] = await orvantaDesktop.listLocalProjects();
      [window.picture] = await orvantaDesktop.uploadLocalWorkflowFiles(project.id);
    })()`);
    // Each try fetches the file anew and makes a new image and address for it, so no decoded
    // picture is reused. decode() settles once the picture can be drawn without further work.
    const show = () =>
      page.evaluate(`(async () => {
        const start = performance.now();
        const image = new Image();
        image.src = URL.createObjectURL(await orvantaDesktop.openLocalWorkflowFile(picture.id));
        await image.decode();
        return performance.now() - start;
      })()`) as Promise<number>;
    return [
      { what: "a picture of 20 MB, shown", value: await median(5, show), unit: "ms", atMost: 300 },
    ];
  } finally {
    await home.close();
  }
}

/** A square of one colour that nobody has compressed. */
function createBitmap(size: number): Buffer {
  // 14 bytes of file header and 40 of picture header. Fields that aren't written stay zero, and
  // zero in the compression field means none.
  const header = Buffer.alloc(54);
  // Rows of a bitmap are padded to a multiple of 4 bytes: 2600 pixels take 7800 bytes as they are,
  // 2601 would take 7804 instead of 7803.
  const rowLength = Math.ceil((size * 3) / 4) * 4;
  header.write("BM");
  // The size of the whole file: 54 + 7800 × 2600 = 20,280,054 bytes.
  header.writeUInt32LE(header.length + rowLength * size, 2);
  header.writeUInt32LE(header.length, 10);
  header.writeUInt32LE(40, 14);
  header.writeInt32LE(size, 18);
  header.writeInt32LE(size, 22);
  header.writeUInt16LE(1, 26);
  // 24 bits for a pixel, which has to agree with the 3 bytes in the row length.
  header.writeUInt16LE(24, 28);
  return Buffer.concat([header, Buffer.alloc(rowLength * size, 0x80)]);
}
