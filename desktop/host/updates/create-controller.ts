/*
 * Builds an UpdateController from what the host hands in, what this process knows about itself and
 * what a test overrides. The running version's notes are loaded first, because the controller's
 * constructor already builds its first state from the options.
 */
import path from "node:path";
import { sendHttpRequest } from "@orvanta/shared/http-request";
import type { DesktopReleaseChannel } from "../configuration/index.ts";
import { UpdateController, type UpdateControllerOptions } from "./controller.ts";
import { DESKTOP_UPDATE_FEED_HOST } from "./feed-host.ts";
import { loadCurrentDesktopReleaseNotesByLocale } from "./release-notes.ts";
import { StaticFeed, type StaticFeedOptions } from "./static-feed/static-feed.ts";
import type { DesktopUpdateState } from "./types.ts";

interface UpdateSurroundings {
  version: string;
  isPackaged: boolean;
  channel: DesktopReleaseChannel;
  /** The application's own folder, where its changelogs lie. */
  appPath: string;
  userDataDirectory: string;
  homeDirectory: string;
  install: StaticFeedOptions["install"];
  onChange(state: DesktopUpdateState): void;
}

/** What a test says, in place of what is found here. */
export type UpdateSettings = Partial<UpdateControllerOptions>;

export async function createUpdateController(
  surroundings: UpdateSurroundings,
  settings: UpdateSettings = {},
): Promise<UpdateController> {
  const { version, appPath, userDataDirectory } = surroundings;
  // Later entries win, so a platform or feed host from the settings reaches both the controller
  // and the StaticFeed.
  const options = {
    ...surroundings,
    releaseNotes: await loadCurrentDesktopReleaseNotesByLocale(version, appPath),
    platform: process.platform,
    executablePath: process.execPath,
    feedHost: DESKTOP_UPDATE_FEED_HOST,
    send: sendHttpRequest,
    ...settings,
  };
  const folder = path.join(userDataDirectory, "updates");
  // The options follow createFacility, so a factory among the settings replaces this one.
  return new UpdateController({
    createFacility: () => new StaticFeed({ ...options, folder }),
    ...options,
  });
}
