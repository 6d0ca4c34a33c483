/*
 * Checks how environment variables become the locale, the platform and plain values. The cases set
 * real variables of this process through one helper, and the earlier values are put back after
 * each test, so no test depends on another.
 */
import assert from "node:assert/strict";
import { afterEach, describe, test } from "node:test";
import {
  WORKFLOW_RUNTIME_LOCALE_ENV,
  WORKFLOW_RUNTIME_PLATFORM_ENV,
  getEnv,
  getRuntimeLocale,
  getRuntimePlatform,
  isCli,
} from "./index.ts";

describe("the run's environment", () => {
  const names = [WORKFLOW_RUNTIME_LOCALE_ENV, WORKFLOW_RUNTIME_PLATFORM_ENV, "TEST_VALUE"];
  const saved = names.map((name) => process.env[name]);
  const set = (name: string, value: string | undefined) => {
    // Assigning undefined to process.env would store the text "undefined", so an unset variable
    // has to be deleted.
    if (value === undefined) delete process.env[name];
    else process.env[name] = value;
  };
  afterEach(() => names.forEach((name, index) => set(name, saved[index])));

  test("the locale is English or Chinese", () => {
    // Case, outer spaces and region do not matter: " en_GB" gives "en". An unsupported language
    // such as "fr" falls back to Chinese.
    const cases = [
      [undefined, "zh-CN"],
      ["EN", "en"],
      [" en_GB", "en"],
      ["zh_TW", "zh-CN"],
      ["fr", "zh-CN"],
    ] as const;
    for (const [value, locale] of cases) {
      set(WORKFLOW_RUNTIME_LOCALE_ENV, value);
      assert.equal(getRuntimeLocale(), locale);
    }
  });

  test("the platform is the terminal unless another is named", () => {
    const cases = [
      [undefined, "cli"],
      [" Desktop ", "desktop"],
      ["web", "web"],
      ["server", "cli"],
    ] as const;
    for (const [value, platform] of cases) {
      set(WORKFLOW_RUNTIME_PLATFORM_ENV, value);
      assert.equal(getRuntimePlatform(), platform);
      assert.equal(isCli(), platform === "cli");
    }
    // Other unknown names fall back to the terminal, but this one must throw, and the message
    // shows it in lower case.
    set(WORKFLOW_RUNTIME_PLATFORM_ENV, "APP");
    assert.throws(isCli, {
      name: "TypeError",
      message: 'WORKFLOW_RUNTIME_PLATFORM="app" is no longer supported; use "desktop".',
    });
  });

  test("a blank variable counts as unset", () => {
    set("TEST_VALUE", " a ");
    // The name is trimmed as well as the value; a name of spaces alone finds nothing.
    assert.equal(getEnv(" TEST_VALUE "), "a");
    set("TEST_VALUE", " ");
    assert.equal(getEnv("TEST_VALUE"), undefined);
    assert.equal(getEnv(" "), undefined);
  });
});
