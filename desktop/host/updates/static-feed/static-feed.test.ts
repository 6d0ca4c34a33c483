/*
 * Runs `StaticFeed` against a feed held in memory and a real temporary folder, from the check
 * through the download to the installation. The tests cover the checksum that guards each of the
 * last two steps, the errors for broken manifests, and the withholding of prereleases. Installing
 * only records what the package contained at that moment.
 */
import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { StaticFeed } from "./static-feed.ts";

const FEED = { url: "https://feed.example/desktop/stable/", allowsPrereleases: false };
const PACKAGE = "The new Orvanta";
const sha512 = createHash("sha512").update(PACKAGE).digest("base64");
/**
 * The version is unquoted on purpose: read as a number, 1.10 would become 1.1. The space in the
 * file's name has to survive the way through an address.
 */
const MANIFEST = `version: 1.10\npath: Orvanta 1.10.exe\nsha512: ${sha512}\nreleaseDate: 2026-12-30\n`;

/** A feed with these files; what stands in it can be changed while it is used. */
function openFeed(t: TestContext, files: Record<string, string>) {
  // A folder of its own below the temporary one, since the feed removes it as a whole, already
  // when it is constructed.
  const folder = path.join(createTemporaryFolder(t), "updates");
  const installed: string[] = [];
  const feed = new StaticFeed({
    platform: "win32",
    folder,
    async send(url) {
      // Looked up at each request, so a test can repair a file between two downloads. Decoding
      // turns "Orvanta%201.10.exe" back into the key "Orvanta 1.10.exe".
      const body = files[decodeURIComponent(url.slice(FEED.url.length))];
      return new Response(body, { status: body === undefined ? 404 : 200 });
    },
    async install(file) {
      installed.push(readFileSync(file, "utf8"));
    },
  });
  return { feed, folder, installed };
}

test("a package that has its checksum is installed, and no other", async (t) => {
  // The package lacks its last letter, so it arrives without an error but with another checksum.
  const files = { "latest.yml": MANIFEST, "Orvanta 1.10.exe": "The new Orvant" };
  const { feed, folder, installed } = openFeed(t, files);
  const release = await feed.check(FEED);
  assert.partialDeepStrictEqual(release, { version: "1.10", date: "2026-12-30" });

  await assert.rejects(
    feed.download(() => {}),
    /arrived damaged/,
  );
  // A damaged package doesn't stay behind, and so there is nothing that could be installed next.
  assert.equal(existsSync(folder), false);
  await assert.rejects(feed.quitAndInstall());

  // No new check is needed: the feed still knows the package from the first one.
  files["Orvanta 1.10.exe"] = PACKAGE;
  await feed.download(() => {});
  const file = path.join(folder, "Orvanta 1.10.exe");
  writeFileSync(file, "Something else");
  await assert.rejects(feed.quitAndInstall(), /has changed/);
  // The altered file fails its checksum, so this download fetches the package again instead of
  // keeping what is there.
  await feed.download(() => {});
  await feed.quitAndInstall();
  assert.deepEqual(installed, [PACKAGE]);
});

test("a feed that is broken or incomplete says what is wrong", async (t) => {
  // An empty manifest parses without errors, but to no record; the unclosed bracket is a parsing
  // error. Both paths at the end are refused on every system, as slashes, backslashes and colons
  // are looked for in the text itself.
  const cases: [manifest: string | undefined, expected: RegExp][] = [
    [undefined, /latest\.yml is missing \(404\)/],
    ["", /latest\.yml holds no release/],
    ["version: [1", /latest\.yml holds no release/],
    ["version: 1.10\npath: Orvanta.exe", /names no package with its checksum/],
    [MANIFEST.replace(sha512, "abc"), /names no package with its checksum/],
    [MANIFEST.replace("Orvanta 1.10.exe", "../Orvanta.exe"), /doesn't lie beside it/],
    [MANIFEST.replace("Orvanta 1.10.exe", String.raw`C:\Orvanta.exe`), /doesn't lie beside it/],
  ];
  for (const [manifest, expected] of cases) {
    const { feed } = openFeed(t, manifest === undefined ? {} : { "latest.yml": manifest });
    await assert.rejects(feed.check(FEED), expected);
  }
});

test("versions that are being tried out are for those who asked for them", async (t) => {
  const manifest = MANIFEST.replace("1.10\n", "1.10.0-20261230001\n");
  const { feed } = openFeed(t, { "latest.yml": manifest });
  // A withheld prerelease is no failure: the check answers as if the feed had nothing to offer.
  assert.equal(await feed.check(FEED), undefined);
  const release = await feed.check({ ...FEED, allowsPrereleases: true });
  assert.equal(release?.version, "1.10.0-20261230001");
});
