/*
 * Checks a project's card from reading to writing: stored values are read leniently, values to be
 * saved strictly, and the card goes into `package.json` and comes out again. The fixtures are the
 * complete default card and a complete custom one, which the cases change by a field or two.
 * Colour pairs are drawn first from fixed numbers, so that exact results can be compared, and then
 * from the default source, where only the contrast can be checked.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  generateProjectCardColorPair,
  getProjectCardColorContrastRatio,
  normalizeProjectCardMetadata,
  readBestEffortProjectCardMetadata,
  readProjectCardMetadataFromPackageJson,
  validateProjectCardMetadata,
  writeProjectCardMetadataToPackageJson,
} from "./index.ts";

const DEFAULT_CARD = {
  icon: "message-circle",
  iconColor: "#ffffff",
  iconBackgroundColor: "#0f766e",
};
const CARD = { icon: "bot", iconColor: "#ffffff", iconBackgroundColor: "#1f2937" };

test("a stored card is read with defaults in place of what cannot be used", () => {
  // The second member holds just what differs from the default card. `sparkles` comes back as
  // `workflow`, while `Bot`, with its capital, falls back to the default icon.
  const cases: [unknown, object][] = [
    ["no card", {}],
    [{ icon: "Bot", iconUrl: "ftp://a/b", iconColor: "#abc" }, {}],
    [{ icon: "sparkles" }, { icon: "workflow" }],
    [
      { iconBackgroundColor: " #ABCDEF ", iconUrl: " HTTPS://Example.com" },
      { iconBackgroundColor: "#abcdef", iconUrl: "https://example.com/" },
    ],
  ];
  for (const [value, changes] of cases) {
    assert.deepEqual(normalizeProjectCardMetadata(value, "conversation"), {
      ...DEFAULT_CARD,
      ...changes,
    });
  }
});

test("a saved card is checked field by field", () => {
  // A missing icon colour is filled in, and an `iconUrl` of 42 leaves no key behind. The result
  // equals `CARD` only because its colour is the default one.
  const { iconColor, ...withoutColor } = CARD;
  assert.deepEqual(validateProjectCardMetadata({ ...withoutColor, iconUrl: 42 }), CARD);
  assert.equal(iconColor, "#ffffff");

  const cases: [unknown, RegExp][] = [
    [[], /must be an object/],
    [{ ...CARD, kind: undefined }, /orvanta\.projectCard\.kind was removed/],
    [{ ...CARD, icon: undefined }, /icon is invalid/],
    [{ ...CARD, iconUrl: "ftp://a/b" }, /must use http:\/\/ or https:\/\//],
    [{ ...CARD, iconColor: null }, /icon color must be/],
    [{ ...CARD, iconBackgroundColor: undefined }, /background color must be/],
  ];
  for (const [value, message] of cases) {
    assert.throws(() => validateProjectCardMetadata(value), message);
  }
});

test("package.json keeps everything but the card, and an older card is read until then", () => {
  const read = (orvanta: unknown) =>
    readProjectCardMetadataFromPackageJson({ orvanta }, "conversation").icon;
  // `null` falls through to the older `appCard`, but an empty object counts as a card and gets the
  // defaults.
  assert.equal(read({ projectCard: null, appCard: CARD }), "bot");
  assert.equal(read({ projectCard: {}, appCard: CARD }), "message-circle");

  const migrated = { orvanta: { appCard: { ...CARD, kind: "workflow" } } };
  assert.throws(() => read(migrated.orvanta), { name: "ProjectCardMetadataMigrationError" });
  assert.deepEqual(readBestEffortProjectCardMetadata(migrated, "conversation"), CARD);

  // Compared as text, since the order of keys counts too: `projectCard` comes last in its section,
  // and `orvanta` stays between `name` and `version`.
  const packageJson = { name: "x", orvanta: { kanban: {}, appCard: 1 }, version: "1.0.0" };
  assert.equal(
    JSON.stringify(writeProjectCardMetadataToPackageJson(packageJson, CARD)),
    `{"name":"x","orvanta":{"kanban":{},"appCard":1,"projectCard":${JSON.stringify(CARD)}},"version":"1.0.0"}`,
  );
});

test("generated colours are readable and follow the numbers drawn", () => {
  const pair = generateProjectCardColorPair(() => 0.25);
  assert.equal(pair.iconColor, "#e4eef1");
  assert.equal(pair.iconBackgroundColor, "#324c18");
  assert.equal(pair.contrastRatio.toFixed(2), "8.15");
  // A source that yields `NaN` has to count as one that yields 0.
  assert.deepEqual(
    generateProjectCardColorPair(() => NaN),
    generateProjectCardColorPair(() => 0),
  );
  for (let round = 0; round < 200; round += 1) {
    assert.ok(generateProjectCardColorPair().contrastRatio >= 4.5);
  }
  assert.equal(getProjectCardColorContrastRatio("#2563eb", "#ffffff").toFixed(2), "5.17");
});
