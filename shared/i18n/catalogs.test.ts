/*
 * Flattens the tables of both languages into lists of id and text, then compares language with
 * language, and the on-demand catalog with the i18next one. An id is the namespace, a space and
 * the dotted key; the second test splits it at that space again.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { i18n as pageCatalog, loadLateTexts } from "./instance/i18next.ts";
import { i18n as processCatalog } from "./instance/on-demand.ts";
import { SUPPORTED_LOCALES } from "./locale.ts";
import { resources } from "./resources/index.ts";
import { lateResources } from "./resources/late.ts";
import type { MessageNamespace, MessageTable } from "./types.ts";

/** Its Chinese text names the developer assistant itself. */
const NAMES_ITS_PROJECT = "desktop builtinRuntimeDependencyMissingDetails";

/**
 * With the prefix "common ", the table { a: { b: "x" } } gives ["common a.b", "x"].
 */
function listTexts(table: MessageTable, prefix: string): [id: string, text: string][] {
  return Object.entries(table).flatMap(([key, value]) =>
    typeof value === "string"
      ? [[prefix + key, value] as [string, string]]
      : listTexts(value, `${prefix}${key}.`),
  );
}

function listCatalog(catalog: Record<string, MessageTable>): [id: string, text: string][] {
  return Object.entries(catalog).flatMap(([name, table]) => listTexts(table, `${name} `));
}

/**
 * Sorted, because word order differs between languages; a name that is used twice counts twice.
 */
function placeholders(id: string, text: string): string[] {
  const names = [...text.matchAll(/\{\{(\w+)\}\}/g)].map((match) => match[1]!).sort();
  // "1 file" needs no count.
  if (id.endsWith("_one")) return names.filter((name) => name !== "count");
  return id === NAMES_ITS_PROJECT ? names.filter((name) => name !== "project") : names;
}

/**
 * The spread replaces whole tables, so a namespace found in both sources would keep only its late
 * one.
 */
const english = listCatalog({ ...resources.en, ...lateResources.en });
const chinese = listCatalog({ ...resources["zh-CN"], ...lateResources["zh-CN"] });

test("both languages hold the same keys and placeholders, in the same order", () => {
  const outline = (texts: typeof english) =>
    texts.map(([id, text]) => `${id} ${text.trim() ? placeholders(id, text).join() : "is empty"}`);
  assert.deepEqual(outline(chinese), outline(english));
});

test("a process and the page show the same text for every key", async () => {
  // Without this the page's catalog lacks the late tables, whose ids are in the list too.
  await loadLateTexts();
  for (const locale of SUPPORTED_LOCALES) {
    processCatalog.changeLanguage(locale);
    await pageCatalog.changeLanguage(locale);
    const withoutItsValue = processCatalog.t("attachmentPreview");
    assert.equal(withoutItsValue, pageCatalog.t("attachmentPreview"));
    // The two added ids lead to no text, so both catalogs must fall back alike.
    for (const [id, text] of [...english, ["common schedule", ""], ["common absent", ""]]) {
      const [ns, key] = id!.split(" ") as [MessageNamespace, string];
      const names = text!.matchAll(/\{\{(\w+)\}\}/g);
      // A value that looks like nesting, a placeholder and markup shows whether one catalog
      // expands or escapes what it fills in.
      const replace = Object.fromEntries([...names].map(([, name]) => [name, "<$t(copy) {{a}}>"]));
      for (const count of [1, 2]) {
        const options = { ns, count, replace: { ...replace, count } };
        // The suffix goes, as callers ask without it: "fileCount_one" is asked as "fileCount", and
        // the count picks the form.
        const asked = key.replace(/_(one|other)$/, "") as never;
        assert.equal(processCatalog.t(asked, options), pageCatalog.t(asked, options), id);
      }
    }
  }
});
