/*
 * Runs the public functions against the real catalogs. The language, the system's languages and
 * the storage key are state of the module that all these tests share, so each test starts from a
 * fresh call of initI18n. That call resets the language and the storage key, but a list of system
 * languages stays until another is passed.
 */
import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import {
  createOrvantaLocalizedError,
  getCurrentLocale,
  i18n,
  initI18n,
  translateDynamicKeyWithFallback,
  translateOrvantaError,
} from "./index.ts";

beforeEach(() => {
  initI18n({ preference: "en" });
});

test("a failure is told in the current language, wherever its descriptor stands", () => {
  const error = createOrvantaLocalizedError("Version v2 is unknown.", {
    orvantaI18n: {
      namespace: "serverWeb",
      key: "appHeaderVersionBadge",
      values: { version: "v2" },
    },
  });
  // The descriptor lies two levels down, under error and then cause, and still wins over the outer
  // message.
  const outer = { message: "The request failed.", error: new Error("Refused.", { cause: error }) };
  assert.equal(translateOrvantaError(outer), "Version v2");
  initI18n({ preference: "zh-CN" });
  assert.equal(translateOrvantaError(outer), "版本 v2");
});

test("a failure that the catalogs can't tell is shown by its own message", () => {
  // An unknown key, a key without a text of its own and an inherited name each come back as the
  // key, which counts as not found; the last one already fails the descriptor check.
  const descriptors = [
    { namespace: "common", key: "keyOfANewerVersion" },
    { namespace: "common", key: "schedule" },
    { namespace: "common", key: "toString", values: { defaultValue: "chosen from outside" } },
    { namespace: "Common", key: "copy" },
  ];
  for (const orvantaI18n of descriptors) {
    assert.equal(translateOrvantaError({ message: " Own text. ", orvantaI18n }), "Own text.");
  }
  assert.equal(
    translateOrvantaError({ metadata: { message: "hidden" } }),
    "Unexpected workflow error.",
  );
});

test("values from outside fill placeholders and nothing else", () => {
  // These names are also options of i18next. Passed as plain values they change neither language
  // nor namespace, and the nesting syntax stays as written.
  const values = { value: "$t(copy)", lng: "zh-CN", ns: "desktop", replace: {} };
  assert.equal(translateDynamicKeyWithFallback("quotedValue", "common", "", values), " “$t(copy)”");
});

test("a count chooses the plural form of the language", () => {
  const tell = (count: number) => i18n.t("openCodeOutput.fileCount", { count });
  assert.deepEqual([0, 1, 2].map(tell), ["0 files", "1 file", "2 files"]);
  // Chinese has a single plural category, so 1 takes the same form as 2.
  initI18n({ preference: "zh-CN" });
  assert.equal(tell(1), "1 个文件");
});

// The type checker does the checking here: an expected error that no longer occurs is itself an
// error.
test("a key that no catalog has does not compile", () => {
  // @ts-expect-error: no such text
  i18n.t("copyy");
  // @ts-expect-error: the text is in another namespace
  i18n.t("duplicateLocale");
  createOrvantaLocalizedError("", {
    // @ts-expect-error: no such text
    orvantaI18n: { namespace: "cli", key: "copy" },
  });
});

test("the page follows the system's language only while the user wants it to", (context) => {
  const stored = new Map<string, string>();
  const localStorage = { getItem: (key: string) => stored.get(key) ?? null };
  const page = Object.assign(new EventTarget(), { localStorage });
  // The listener is added by the first initI18n that finds a window, so this must come before the
  // calls below.
  Object.assign(globalThis, { window: page });
  context.after(() => Reflect.deleteProperty(globalThis, "window"));
  const changeSystemLanguage = () => page.dispatchEvent(new Event("languagechange"));

  initI18n({ storageKey: "locale", systemLanguages: ["fr-FR", "en-GB"] });
  assert.equal(getCurrentLocale(), "en");

  // Moves the language away from the system's, so that the event has something to bring back.
  i18n.changeLanguage("zh-CN");
  changeSystemLanguage();
  assert.equal(getCurrentLocale(), "en");

  // The list from the first call still holds, so following the system here would give "en".
  stored.set("locale", "zh-CN");
  initI18n({ storageKey: "locale" });
  changeSystemLanguage();
  assert.equal(getCurrentLocale(), "zh-CN");

  // Only the exact spelling counts as a stored choice; "EN" reads as "system", and the kept list
  // gives "en".
  stored.set("locale", "EN");
  initI18n({ storageKey: "locale" });
  assert.equal(getCurrentLocale(), "en");
});
