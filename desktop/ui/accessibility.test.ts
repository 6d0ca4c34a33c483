import assert from "node:assert/strict";
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { test } from "node:test";
import { inBrowser } from "@orvanta/testing/browser";
import { visitScreens } from "@orvanta/testing/screens";
import type { AxeResults, RunOptions, Spec } from "axe-core";

const RULES: Spec = {
  rules: [
    // What else stands in a button describes it, or is a part of a longer name.
    {
      id: "label-content-name-mismatch",
      selector: ":not([aria-describedby], [aria-description], [role=option])",
    },
  ],
};

const OPTIONS: RunOptions = {
  runOnly: ["wcag2a", "wcag2aa", "wcag21a", "wcag21aa", "wcag22aa"],
  resultTypes: ["violations"],
  // Our browsers let the keyboard into whatever scrolls.
  rules: { "scrollable-region-focusable": { enabled: false } },
  // What a board shows is its author's.
  iframes: false,
};

/** The tool knows no top layer, and would take a dialog for covered by what follows it in the page. */
const DIALOGS_ON_TOP = `document.head.insertAdjacentHTML("beforeend", "<style>dialog { z-index: 1 }</style>")`;

test("every screen keeps the rules of WCAG 2.2 AA", inBrowser, async () => {
  const axe = await readFile(createRequire(import.meta.url).resolve("axe-core/axe.min.js"), "utf8");
  const findings: string[] = [];
  let isLoaded = false;
  await visitScreens(async (screen, page) => {
    if (!isLoaded) {
      await page.evaluate(`${axe}; axe.configure(${JSON.stringify(RULES)}); ${DIALOGS_ON_TOP}`);
      isLoaded = true;
    }
    for (const [theme, width] of [
      ["light", 1440],
      ["dark", 960],
    ] as const) {
      await page.resize(width, 900);
      await page.window.command("Emulation.setEmulatedMedia", {
        features: [
          { name: "prefers-color-scheme", value: theme },
          { name: "prefers-reduced-motion", value: "reduce" },
        ],
      });
      await page.until(`document.documentElement.dataset.theme === "${theme}"`);
      const results = await page.evaluate(`axe.run(${JSON.stringify(OPTIONS)})`);
      for (const { id, nodes } of (results as AxeResults).violations) {
        findings.push(
          ...nodes.map((node) => `${screen}, ${theme}: ${id}: ${node.html} ${node.failureSummary}`),
        );
      }
    }
  });
  assert.deepEqual(findings, []);
});
