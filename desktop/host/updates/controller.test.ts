/*
 * Drives an UpdateController through checks, downloads, installs and channel changes, with a
 * scripted facility standing in for a real feed. An operation that reaches the facility is started
 * without awaiting it, then the test lets the facility answer, report progress or fail, and only
 * then awaits the resulting state. Expectations mostly compare the status and text keys that
 * readHint joins, so rewording a message breaks nothing here.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { UpdateController, type UpdateControllerOptions } from "./controller.ts";
import { ScriptedUpdateFacility } from "./scripted-facility.testing.ts";
import type { DesktopUpdateState } from "./types.ts";

/**
 * No such bundle has to exist on the machine: when looking it up fails with ENOENT, its
 * writability counts as unknown, and that doesn't block an install.
 */
const IN_APPLICATIONS = "/Applications/Orvanta.app/Contents/MacOS/orvanta";
const MOUNTED = "/Volumes/Orvanta/Orvanta.app/Contents/MacOS/orvanta";

/**
 * The controller keeps the returned settings object itself, not a copy, so a test can change
 * executablePath later and the controller reads the new value at its next change.
 */
function start(options: Partial<UpdateControllerOptions> = {}) {
  const facility = new ScriptedUpdateFacility();
  const heard: DesktopUpdateState[] = [];
  const settings: UpdateControllerOptions = {
    version: "1.4.0",
    releaseNotes: { "zh-CN": "本版" },
    platform: "darwin",
    isPackaged: true,
    feedHost: "feed.example",
    channel: "stable",
    executablePath: IN_APPLICATIONS,
    homeDirectory: "/Users/ana",
    createFacility: () => facility,
    // Localized notes can't be fetched here, so a found release keeps the notes that the feed gave
    // it.
    send: () => Promise.reject(new Error("No notes.")),
    onChange: (state) => heard.push(state),
    ...options,
  };
  const controller = new UpdateController(settings);
  // checkForUpdates runs synchronously up to its call of the facility, so the question is already
  // pending when the answer is given on the next line.
  const check = async (version?: string) => {
    const checked = controller.checkForUpdates();
    facility.answer({ version });
    return checked;
  };
  return { controller, facility, heard, settings, check };
}

/**
 * A state without an error leaves no gap: an idle one reads "idle updateMacChannelHint", a failed
 * one has the error's key as a third word.
 */
const readHint = ({ status, messageI18n, errorI18n }: DesktopUpdateState) =>
  [status, messageI18n.key, errorI18n?.key].filter(Boolean).join(" ");

test("an update is found, downloaded and installed, each when the user asks for it", async () => {
  const { controller, facility, heard, check } = start();
  assert.equal(readHint(controller.getState()), "idle updateMacChannelHint");
  assert.equal(
    readHint(await controller.downloadUpdate()),
    "error updateNoDownloadAvailable updateDownloadRequiresNewVersion",
  );

  // Left pending on purpose, so that the second check and the change of channel meet the status
  // "checking".
  const checked = controller.checkForUpdates();
  assert.equal((await controller.checkForUpdates()).status, "checking", "only one at a time");
  assert.throws(() => controller.setReleaseChannel("alpha"), /while an update is active/);
  facility.answer({ version: "1.5.0", notes: "New" });
  assert.partialDeepStrictEqual(await checked, {
    status: "available",
    availableVersion: "1.5.0",
    releaseName: null,
    releaseNotes: "New",
    canDownload: true,
    canInstall: false,
    error: undefined,
  });
  assert.equal(facility.feeds.length, 1);
  assert.equal(
    readHint(await controller.installUpdate()),
    "error updateCompleteDownloadFirst updateInstallRequiresDownload",
  );

  // The refused install has left the status at "error", from which no download starts, so the
  // release must be found again.
  await check("1.5.0");
  const downloaded = controller.downloadUpdate();
  // Progress is normalized before it is shown: 140 percent is cut to 100, and a total that is not
  // a number becomes 0.
  facility.progress({ percent: 140, transferred: 5, total: NaN, bytesPerSecond: 1 });
  assert.partialDeepStrictEqual(heard.at(-1), {
    status: "downloading",
    canCheck: false,
    downloadProgress: { percent: 100, total: 0 },
  });
  facility.answer();
  assert.equal(readHint(await downloaded), "downloaded updateDownloadedReady");

  const installed = controller.installUpdate();
  // The word "signature" in the failure picks the error's key, while the message comes from the
  // install step.
  facility.fail(new Error("The signature is wrong."));
  assert.equal(readHint(await installed), "error updateCheckOrDownloadFailed updateErrorSignature");
});

test("what a feed holds is offered only when it is newer", async () => {
  // The running version is 1.4.0. Parts are compared as numbers, so 1.10.0 is newer although it
  // sorts before 1.4.0 as text. A blank version is treated like a missing one.
  const cases: [version: string | undefined, expected: string][] = [
    ["1.4.0", "not-available updateUpToDate"],
    ["1.3.2", "not-available updateChannelVersionNotNewer"],
    ["v1.4", "not-available updateChannelVersionNotNewer"],
    [" ", "not-available updateChannelVersionInvalid"],
    [undefined, "not-available updateChannelVersionInvalid"],
    ["1.10.0", "available updateAvailableMessage"],
  ];
  const { check } = start();
  for (const [version, expected] of cases) assert.equal(readHint(await check(version)), expected);
});

test("another channel may lead back to an older version, until its next check has ended", async () => {
  const { controller, facility, check } = start({ channel: "alpha" });
  await check("1.5.0");
  // The switch builds a fresh state, which drops the 1.5.0 found on the alpha channel.
  const switched = controller.setReleaseChannel("stable");
  assert.equal(readHint(switched), "idle updateMacChannelHint");
  assert.equal(switched.availableVersion, undefined);
  // 1.3.2 is older than the running 1.4.0 and is offered only because the channel has just
  // changed. That check uses the permission up, so the same answer is refused next time.
  assert.equal((await check("1.3.2")).availableVersion, "1.3.2");
  assert.equal((await check("1.3.2")).status, "not-available");
  assert.deepEqual(
    facility.feeds.map(({ url, allowsPrereleases }) => [url, allowsPrereleases]),
    [
      ["https://feed.example/desktop/alpha/", true],
      ["https://feed.example/desktop/stable/", false],
      ["https://feed.example/desktop/stable/", false],
    ],
  );

  // Saving comes before anything is changed. When it throws, neither the channel nor the
  // permission for older versions is touched, so 1.3.2 is still refused.
  const fail = () => assert.fail("The disk is full.");
  assert.throws(() => controller.setReleaseChannel("alpha", fail), /disk is full/);
  assert.equal((await check("1.3.2")).status, "not-available");

  controller.setReleaseChannel("alpha");
  // A check that fails uses the permission up as well, since it is withdrawn in a finally block.
  const failed = controller.checkForUpdates();
  facility.fail(new Error("https://feed.example/latest-mac.yml is missing (404)."));
  assert.equal(readHint(await failed), "error updateCheckFailedDetail updateErrorMissingArtifacts");
  assert.equal((await check("1.3.2")).status, "not-available");
});

test("nobody is asked where the application can't replace itself", async () => {
  const cases: [options: Partial<UpdateControllerOptions>, hint: string][] = [
    [{ isPackaged: false }, "updateDevelopmentModeUnsupported"],
    [{ platform: "linux" }, "updatePlatformUnsupported"],
    [{ feedHost: "" }, "updateFeedMissing"],
  ];
  for (const [options, hint] of cases) {
    // The facility is created on first use, so this factory fails the test if an unsupported
    // operation gets as far as needing one.
    const { controller } = start({ ...options, createFacility: () => assert.fail("asked") });
    const { canCheck } = controller.getState();
    assert.equal(canCheck, false);
    for (const operation of ["checkForUpdates", "downloadUpdate", "installUpdate"] as const) {
      assert.equal(readHint(await controller[operation]()), `unsupported ${hint}`);
    }
  }
});

test("an application that can't be replaced where it lies shows the offer and what to do", async () => {
  const { controller, facility, check, settings } = start({ executablePath: MOUNTED });
  const found = await check("1.5.0");
  assert.equal(readHint(found), "available updateAvailableInstallBlocked");
  assert.equal(found.canDownload, false);
  // The refusal changes the message but not the status, so the offer stays and can be taken up
  // once the application has been moved.
  assert.equal(
    readHint(await controller.downloadUpdate()),
    "available updateRecoveryMoveToApplications",
  );

  settings.executablePath = IN_APPLICATIONS;
  const downloaded = controller.downloadUpdate();
  // Moving the application back while the download runs shows that the place is looked up again at
  // its end. The package still counts as downloaded, but the advice replaces the ready message.
  settings.executablePath = MOUNTED;
  facility.answer();
  assert.equal(readHint(await downloaded), "downloaded updateRecoveryMoveToApplications");
  assert.equal((await controller.installUpdate()).canInstall, false);
});

test("the check after a start leaves alone what a window has found before", async () => {
  const { controller, facility, check } = start();
  await check("1.5.0");
  // This resolves without an answer from the facility, because a startup check goes ahead only
  // from "idle".
  assert.equal((await controller.checkForUpdates("startup")).status, "available");
  assert.equal(facility.feeds.length, 1);
});
