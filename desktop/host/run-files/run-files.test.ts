import assert from "node:assert/strict";
import {
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { pathToFileURL } from "node:url";
import { openExample, openNewProject, startTestApplication } from "@orvanta/testing/application";
import type { PageFile } from "../../shell/index.ts";
import { parseClipboardFilePaths } from "./clipboard-paths.ts";

/**
 * Repeats MAX_FILE_BYTES of run-files.ts, which isn't exported, so the two must change together.
 */
const LIMIT = 50 * 1024 * 1024;

test("chosen files are kept, shown and deleted; one that is too large keeps all out", async (t) => {
  const application = await startTestApplication(t);
  const { call, shell, home } = application;
  const { id } = await openExample(application, "treasure");
  // The letter é is two bytes in UTF-8, so size 2 leaves it whole, while a larger size extends the
  // file with zeros and spares the test from building 50 MB in memory.
  const file = (name: string, size: number) => {
    const filePath = path.join(home, name);
    writeFileSync(filePath, "é");
    truncateSync(filePath, size);
    return filePath;
  };
  const folder = path.join(home, "user-data", "workflow-files");

  // The good file comes first on purpose: sizes are checked for the whole choice before anything
  // is copied, so a.txt must not be stored either.
  shell.picks.push([file("a.txt", 2), file("big.png", LIMIT + 1)]);
  await assert.rejects(call("uploadLocalWorkflowFiles", id), {
    message: "File big.png exceeds 50MB.",
  });
  // Not even the parent folder exists, as it is made along with the first file's own.
  assert.equal(existsSync(folder), false);

  // Two choices are queued: the first for the next upload, the empty one for the upload after it.
  // The home folder is skipped as it is no file, and exactly LIMIT bytes still pass, because only
  // more than that is refused.
  shell.picks.push([home, file("a.txt", 2), file("B.PNG", LIMIT)], []);
  const saved = await call("uploadLocalWorkflowFiles", id, { conversationId: " c " });
  const common = { storage: "local", workflowId: id, conversationId: "c" } as const;
  // One time is taken per upload, so the first file's createdAt is expected on both.
  const [{ createdAt }] = saved as [(typeof saved)[number]];
  assert.deepEqual(saved, [
    {
      id: saved[0]!.id,
      name: "a.txt",
      mimeType: "text/plain",
      size: 2,
      kind: "file",
      ...common,
      createdAt,
    },
    {
      id: saved[1]!.id,
      name: "B.PNG",
      mimeType: "image/png",
      size: LIMIT,
      kind: "image",
      ...common,
      createdAt,
    },
  ]);
  assert.deepEqual(await call("uploadLocalWorkflowFiles", id), []);

  const [text, image] = saved as [(typeof saved)[number], (typeof saved)[number]];
  // The two bytes of é, C3 A9, are "w6k=" in base64.
  assert.deepEqual(await call("getLocalWorkflowFile", text.id), {
    metadata: text,
    dataUrl: "data:text/plain;base64,w6k=",
  });
  // Here the call yields the host's PageFile, whose path shows which file on disk the page would
  // read.
  const { path: content, ...shown } = (await call(
    "openLocalWorkflowFile",
    image.id,
  )) as unknown as PageFile;
  assert.deepEqual(shown, { name: "B.PNG", mimeType: "image/png" });
  assert.equal(content, path.join(folder, image.id, "content"));
  assert.deepEqual(await call("deleteLocalWorkflowFile", image.id), { id: image.id });
  assert.deepEqual(readdirSync(folder), [text.id]);
  // An id becomes a folder name, so a malformed one must be refused before a path is built from
  // it. One is too short, the other holds "../".
  for (const badId of [`wf_${"a".repeat(19)}`, `wf_../${"a".repeat(20)}`]) {
    const message = `Invalid workflow file id "${badId}".`;
    await assert.rejects(call("getLocalWorkflowFile", badId), { message });
    await assert.rejects(call("openLocalWorkflowFile", badId), { message });
    await assert.rejects(call("deleteLocalWorkflowFile", badId), { message });
  }
});

test("the dialog offers pictures alone where nothing else is asked for", async (t) => {
  const application = await startTestApplication(t);
  const { call, shell } = application;
  const { id } = await openExample(application, "treasure");
  const offered: string[][] = [];
  // Replaces the dialog with one that notes the filter names and chooses nothing.
  shell.pickFiles = async ({ filters }) => {
    offered.push(filters.map(({ name }) => name));
    return [];
  };
  // The first list counts as images only, despite the space and capitals; the second has a PDF in
  // it and the third is empty, so neither gets a filter.
  for (const accept of [[" IMAGE/png", "image/*"], [".pdf", "image/*"], []]) {
    await call("uploadLocalWorkflowFiles", id, { accept });
  }
  assert.deepEqual(offered, [["Images"], [], []]);
});

test("a file that a run has made is found by its folder", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  const { id } = await openExample(application, "treasure");
  const bytes = new Uint8Array([1]);
  const files = [{ name: "x", mimeType: "", bytes }];
  // A blank conversation id is trimmed to nothing, and the reference then has no such field at
  // all.
  const [saved] = await call("uploadLocalWorkflowFileBuffers", id, files, { conversationId: " " });
  // Drops the database record but leaves the folder, which is the state of a file that a run has
  // made.
  await application.host.store.withMigrationFileReferenceWrite((database) =>
    database.deleteWorkflowFile(saved!.id),
  );
  // The first read finds metadata.json and registers the file again; the second finds the record.
  // Both must look the same, and the attempt number in the comparison tells which one failed.
  for (const attempt of [1, 2]) {
    const { metadata, dataUrl } = await call("getLocalWorkflowFile", saved!.id);
    assert.deepEqual([metadata.name, "conversationId" in metadata, attempt], ["x", false, attempt]);
    // An empty type falls back to the general one; "AQ==" is the single byte 1.
    assert.equal(dataUrl, "data:application/octet-stream;base64,AQ==");
  }
});

test("the clipboard's image is a copied file, or else a copied picture", async (t) => {
  const application = await startTestApplication(t);
  const { call, shell, home } = application;
  const { id } = await openExample(application, "treasure");
  const picture = path.join(home, "a picture.PNG");
  writeFileSync(picture, "file");
  const add = () => call("addLocalWorkflowClipboardImage", id);

  await assert.rejects(add(), { message: "Clipboard does not contain an image." });
  shell.clipboardContent.image = Buffer.from("bitmap");
  // Neither path will do: /gone.png has an image's name but doesn't exist, and a.txt is no image.
  // So the search falls through to the bitmap.
  shell.clipboardContent.texts = { "text/uri-list": `/gone.png\n${path.join(home, "a.txt")}` };
  const [bitmap] = await add();
  assert.match(bitmap!.name, /^clipboard-image-\d+\.png$/);
  shell.clipboardContent.texts["TEXT/URI-LIST"] = "";
  // Mixed case in the format, a comment line, quotes, a trailing comma and an encoded space must
  // all be coped with at once.
  shell.clipboardContent.texts = { "Text/URI-List": `#\r\n"${pathToFileURL(picture)}",\r\n` };
  const [file] = await add();
  assert.deepEqual([file!.name, file!.kind], ["a picture.PNG", "image"]);
  // The bitmap is still on the clipboard, so the content "file" proves that the copied file wins.
  const content = path.join(home, "user-data", "workflow-files", file!.id, "content");
  assert.equal(readFileSync(content, "utf8"), "file");
});

test("copied files are named in many ways", () => {
  const picture = path.resolve("/c d.png");
  // Only Windows finds the files of another machine by such an address.
  const remote = process.platform === "win32" ? [String.raw`\\other-machine\a.png`] : [];
  // Text that parses as JSON is read as a list or a single string, dropping the number 1 and the
  // relative "b.png"; whatever yields no path that way is split into lines.
  const cases: [text: string, paths: string[]][] = [
    [`["/a.txt", 1, "b.png", "${pathToFileURL(picture)}"]`, ["/a.txt", picture]],
    [`"/a.png"`, ["/a.png"]],
    [`"/a.png",\r\n# comment\n  /b.png  `, ["/a.png", "/b.png"]],
    ["file://other-machine/a.png\nrelative.png\n", remote],
    ["", []],
  ];
  for (const [text, paths] of cases) assert.deepEqual(parseClipboardFilePaths(text), paths, text);
});

test("a file goes with its run, unless a form shows it or runs have kept it", async (t) => {
  const application = await startTestApplication(t);
  const { call, host, home } = application;
  // The program gets the saved references as its argument. It never uses "shown", stores "kept" as
  // a workflow value and mentions "noted" in a document, with "-1" after the id, which must still
  // count as a reference. "done" is known from the argument alone.
  const { id } = await openNewProject(
    application,
    `const [shown, kept, noted] = JSON.parse(args[0]);
    await context.kv.workflow.setValue("receipt", kept);
    await workflow.createKnowledgeDocument(context, { title: "Trip", markdown: "![](" + noted.id + "-1)" });`,
  );
  const names = ["shown", "kept", "noted", "done"];
  const files = names.map((name) => ({ name, mimeType: "", bytes: new Uint8Array() }));
  const saved = await call("uploadLocalWorkflowFileBuffers", id, files);
  const { runRecord } = await call("runLocalProject", id, [JSON.stringify(saved)]);
  assert.equal(runRecord!.status, "success");
  const userData = path.join(home, "user-data");
  // Runs the clean-up and answers the names whose folders are left, in the order of upload.
  const clean = async () => {
    await host.store.getMigrationFileCleanupCoordinator().cleanup();
    const left = readdirSync(path.join(userData, "workflow-files"));
    return saved.flatMap((file) => (left.includes(file.id) ? file.name : []));
  };

  // From here on a draft form refers to "shown".
  await call("keepDrafts", JSON.stringify({ form: saved[0] }));
  const values = path.join(userData, "workflow-kv");
  // A plain file takes the place of the values folder, so the values can't be read. The clean-up
  // must then keep all four files, though the run's record is gone.
  renameSync(values, `${values}-away`);
  writeFileSync(values, "Not to be read as a folder.");
  await call("deleteLocalRunRecord", id, runRecord!.runId);
  assert.deepEqual(await clean(), names);
  rmSync(values);
  renameSync(`${values}-away`, values);
  // With the values readable again, only "done" has nothing left that refers to it.
  assert.deepEqual(await clean(), ["shown", "kept", "noted"]);
  await call("keepDrafts", "");
  assert.deepEqual(await clean(), ["kept", "noted"]);

  // Losing the values doesn't by itself release "kept"; it is expected to go only once
  // removeAbandonedFiles has run. The document still holds "noted".
  rmSync(values, { recursive: true });
  assert.deepEqual(await clean(), ["kept", "noted"]);
  await host.store.removeAbandonedFiles();
  assert.deepEqual(await clean(), ["noted"]);
});
