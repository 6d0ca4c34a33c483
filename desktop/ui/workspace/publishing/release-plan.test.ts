/*
 * Checks the pure planning step without a window or a server. Contexts and choices are passed to
 * `planRelease`, and its plan is compared directly or after `createPublishOptions` has turned it
 * into what the store takes. The cases cover the inheritance from the last version, the reasons
 * that force the sources to be kept, and the defaults for the projects behind a board.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WorkflowProjectDependencyLock } from "@orvanta/shared/project-dependency-locks";
import {
  createPublishOptions,
  planRelease,
  type PreviousPublishSettings,
  type PublishDependency,
  type ReleaseContext,
} from "./release-plan.ts";

/**
 * `as const` makes the list readonly, while a context wants a mutable one; that is why the tests
 * set `dependencies` again when they spread this.
 */
const workflow = { projectType: "workflow", desktopPlatform: "macos", dependencies: [] } as const;
const previous: PreviousPublishSettings = {
  version: "1.0.0",
  sourceMode: "source",
  executionTargets: { server: false, desktop: ["macos", "windows"] },
  dependencies: [],
};

test("a version is like the one before it, as far as this machine can publish it", () => {
  const context = { ...workflow, dependencies: [], previous };
  // With no choices at all, each value has to come from `previous` or from a rule.
  const plan = planRelease(context, {});
  assert.partialDeepStrictEqual(plan, {
    targets: { server: false, isLocal: true },
    hasNoTarget: false,
  });
  // The comparison is strict and complete: the log is trimmed, "windows" is dropped on a Mac, and
  // `dependencies` and `dataGrants` must be absent, not empty or undefined.
  assert.deepEqual(createPublishOptions(context, plan, " Tea "), {
    releaseLog: "Tea",
    sourceMode: "source",
    executionTargets: { server: false, desktop: ["macos"] },
  });
  // Without a platform the desktop targets can't be inherited, and the last version did not run on
  // the server either, so nothing is left to run on.
  const elsewhere = planRelease({ ...context, desktopPlatform: null }, {});
  assert.partialDeepStrictEqual(elsewhere, { hasNoTarget: true, needsSource: false });
});

test("what has to keep its sources does so, and the user's choice comes back afterwards", () => {
  const context = { ...workflow, dependencies: [] };
  const choices = { keepsSource: false, targets: { server: true, isLocal: true } };
  assert.partialDeepStrictEqual(planRelease(context, choices), {
    needsSource: true,
    keepsSource: true,
  });
  // Changes the same object that was planned with before. `keepsSource: false` was overruled and
  // not overwritten, so it takes effect as soon as the local target is gone.
  choices.targets.isLocal = false;
  assert.partialDeepStrictEqual(planRelease(context, choices), {
    needsSource: false,
    keepsSource: false,
  });
  // A board ignores the chosen server target, yet isn't reported as having none, and keeps its
  // sources against the choice.
  const board = planRelease({ ...context, projectType: "kanban" }, choices);
  assert.partialDeepStrictEqual(board, {
    keepsSource: true,
    targets: { server: false },
    hasNoTarget: false,
  });
});

/**
 * Starts from a project that is neither on this machine nor on the server; a test names just what
 * differs.
 */
const source = (sourceId: string, known: Partial<PublishDependency>): PublishDependency => ({
  sourceId,
  projectId: sourceId,
  keyPrefixes: [`${sourceId}:`],
  serverAvailable: false,
  sourceDownloadAllowed: false,
  dataAuthorized: false,
  dataInitialized: false,
  ...known,
});

test("a board takes along what the server lacks, but nothing older than there, and may read what it declares", () => {
  const createLock = (sourceId: string, projectId: string): WorkflowProjectDependencyLock => ({
    version: "0.0.1",
    kind: "workflow-kv",
    sourceId,
    projectId,
    keyPrefixes: [],
    delivery: "included",
  });
  // "again" and "newer" differ in the server's latest version: 0.0.1 equals the locked one, 0.0.2
  // does not. "own" has no version to compare and relies on `isLatestHere`. "more" is a second
  // source of the project "here".
  const dependencies = [
    source("here", { localPath: "/here" }),
    source("there", { serverAvailable: true, dataAuthorized: true }),
    source("again", { localPath: "/again", serverAvailable: true, latestVersion: "0.0.1" }),
    source("newer", { localPath: "/newer", serverAvailable: true, latestVersion: "0.0.2" }),
    source("own", { localPath: "/own", serverAvailable: true, isLatestHere: true }),
    source("other", { localPath: "/other", serverAvailable: true, dataGrantManageAllowed: false }),
    source("lost", {}),
    source("more", { projectId: "here", localPath: "/here" }),
  ];
  const context: ReleaseContext = {
    projectType: "kanban",
    desktopPlatform: null,
    dependencies,
    previous: {
      ...previous,
      dependencies: [
        createLock("again", "again"),
        createLock("newer", "newer"),
        createLock("own", "own"),
        createLock("there", "another"),
      ],
    },
  };
  const plan = planRelease(context, {});
  // "there" is left out of the included ones because its lock names another project. "newer" stays
  // out as the server has moved on, but its data may still be read.
  assert.deepEqual(plan.dependencies, {
    included: ["here", "again", "own", "more"],
    granted: ["here", "there", "again", "newer", "own", "more"],
  });
  // The two unresolved ones are "other", whose grant isn't this account's to give, and "lost",
  // which exists nowhere.
  assert.deepEqual([plan.isGroup, plan.unresolvedCount], [true, 2]);

  const chosen = planRelease(context, { dependencies: { included: ["here"], granted: ["here"] } });
  const options = createPublishOptions(context, chosen, "");
  assert.deepEqual(options.dependencies, [{ sourceId: "here", projectId: "here", path: "/here" }]);
  // Granting "here" brings "more" with it, though it was not chosen: both belong to the project
  // "here", and its grant has to list the key prefixes of both.
  assert.deepEqual(
    options.dataGrants!.map(({ sourceId }) => sourceId),
    ["here", "more"],
  );
});
