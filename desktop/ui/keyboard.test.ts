import assert from "node:assert/strict";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";

const NAME = `document.activeElement.ariaLabel || document.activeElement.innerText.trim()`;

test(
  "whoever has no mouse gets from the home page to an answered question",
  inBrowser,
  async (t) => {
    const home = await PageTestHome.create();
    t.after(() => home.close());
    const page = await home.open();

    const hasPlace = () => page.until("document.activeElement !== document.body");
    async function press(key: string): Promise<void> {
      await page.press(key);
      await hasPlace();
    }
    async function pressOn(name: string, walk = "Tab"): Promise<void> {
      const passed: unknown[] = [];
      while (passed.at(-1) !== name) {
        assert.ok(passed.length < 50, `${name} isn't among ${passed.join(", ")}`);
        await press(walk);
        passed.push(await page.evaluate(NAME));
      }
      await press("Enter");
    }
    /** What a key has set off may take its place from the user later. */
    async function comesTo(text: string): Promise<void> {
      await page.shows(text);
      await hasPlace();
    }

    await page.shows("No local workspaces");
    page.pickExample("treasure");
    // The last one, which makes room for the project.
    await pressOn("Open folder", "Shift+Tab");
    await comesTo("1 workspaces");
    await pressOn("Open project treasure");
    await comesTo("Look for the treasure");
    await pressOn("Run");
    for (const answer of ["cave", "open"]) {
      // Each question takes the focus to the first of its answers.
      await page.until(`document.activeElement.labels?.[0]?.innerText.trim() === "${answer}"`);
      await press(" ");
      await pressOn("Continue run");
    }
    await comesTo("The end.");
  },
);
