/**
 * Draws every screen of the application, in both themes and at two sizes, and every piece of the kit:
 *
 *     npm run pictures
 *     npm run pictures -- --only run,files --folder /tmp/pictures
 *     npm run pictures -- --only kit
 *     npm run pictures -- --only run-diagram --size 1200x850 --folder guide/pictures
 *
 * Whoever adds a screen adds it to `SCREENS` in `testing/screens`; whoever adds a piece to the kit adds it to the
 * page in `testing/kit`.
 */
import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { parseArgs } from "node:util";
import { openKitPage } from "@orvanta/testing/kit";
import type { TestPage } from "@orvanta/testing/page";
import { SCREENS, visitScreens } from "@orvanta/testing/screens";
import { root } from "./is-outdated.ts";

const SIZES = [
  { width: 1440, height: 900 },
  { width: 960, height: 640 },
];

const NAMES = [...Object.keys(SCREENS), "kit"];

/** Long enough for what moves to come to rest. */
const REST_MS = 350;

async function draw(page: TestPage, screen: string, folder: string): Promise<void> {
  for (const { width, height } of sizes) {
    await page.resize(width, height);
    await pause(REST_MS);
    // What is longer than the window is drawn whole.
    await page.resize(width, Number(await page.evaluate("document.body.scrollHeight")));
    for (const theme of ["light", "dark"] as const) {
      await page.preferTheme(theme);
      // Nobody's keyboard is there, whose place a ring would show.
      await page.evaluate("document.activeElement?.blur()");
      await pause(REST_MS);
      const file = path.join(folder, `${screen}-${theme}-${width}.png`);
      await writeFile(file, await page.window.screenshot());
    }
  }
}

const { values } = parseArgs({
  options: {
    folder: { type: "string", default: path.join(root, "out", "pictures") },
    /** Names of screens, joined by commas. */
    only: { type: "string", default: NAMES.join() },
    /** Width and height, in place of both sizes. */
    size: { type: "string" },
  },
});
const [width = 0, height = 0] = values.size?.split("x").map(Number) ?? [];
const sizes = values.size ? [{ width, height }] : SIZES;
const wanted = values.only.split(",");
const unknown = wanted.filter((name) => !NAMES.includes(name));
if (unknown.length > 0) {
  console.error(
    `There is no screen "${unknown.join('", "')}". These are there: ${NAMES.join(", ")}`,
  );
  process.exit(1);
}
await mkdir(values.folder, { recursive: true });
if (wanted.includes("kit")) {
  await using kit = await openKitPage();
  await kit.page.shows("Kit");
  await draw(kit.page, "kit", values.folder);
}
if (wanted.some((name) => name in SCREENS)) {
  await visitScreens(async (screen, page) => {
    if (wanted.includes(screen)) await draw(page, screen, values.folder);
  });
}
console.log(`The pictures lie in ${path.relative("", values.folder)}`);
