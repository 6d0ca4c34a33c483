/*
 * Checks the status bar at two levels: the text alone, made by formatStatus from a built state,
 * and the whole path of an update in a browser page, where a scripted facility decides when each
 * step succeeds or fails.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";
import { ScriptedUpdateFacility } from "../../../host/updates/scripted-facility.testing.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { formatStatus } from "./status-texts.ts";

test("of a project with two sides, the status bar names the one that is open", () => {
  initI18n({ preference: "en" });
  // With both sides present, only selectedProjectSource can make the two results differ.
  const project = { id: "tea", local: {}, server: {} } as ProjectSummary;
  const state = { ...useDesktopStore.getState(), workflows: [project], selectedWorkflow: "tea" };
  // The place comes first in the text; what follows the first " · ", the saved state and the
  // connection, is cut off.
  const format = (selectedProjectSource: "local" | "server") =>
    formatStatus({ ...state, selectedProjectSource }, "workspace", false).split(" · ")[0];
  assert.deepEqual([format("local"), format("server")], ["Local project", "Server workflow"]);
});

test("the status bar leads to a newer version, a step at a time", inBrowser, async (t) => {
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const facility = new ScriptedUpdateFacility();
  const page = await home.open({
    updates: {
      isPackaged: true,
      platform: "win32",
      feedHost: "feed.example",
      createFacility: () => facility,
      send: () => Promise.reject(new Error("No notes.")),
    },
  });

  await page.shows("Checking for updates");
  // A failed check must leave a way to try again, and pressing it must show the check as running
  // once more.
  facility.fail(new Error("No network."));
  await page.click("Recheck");
  await page.shows("Checking for updates");
  facility.answer({ version: "v9.0.0" });
  await page.click("Quick update to v9.0.0");
  await page.shows("Downloading update");
  // 49.6 is rounded for display, so the page has to show 50%.
  facility.progress({ percent: 49.6, transferred: 1, total: 2, bytesPerSecond: 1 });
  await page.shows("Downloading update 50%");
  facility.answer();

  // Declining must only close the dialog: the same offer is still there to be pressed a second
  // time.
  await page.click("Restart and install v9.0.0");
  await page.click("Install later");
  await page.until(`!document.querySelector("dialog")`);
  await page.click("Restart and install v9.0.0");
  await page.shows("Update version v9.0.0");
  await page.click("Restart and install");
  await page.shows("Restarting");
  facility.answer();
  // Once the install request is answered and the page still stands, the button returns from
  // "Restarting" to its offer.
  await page.shows("Install v9.0.0");
});
