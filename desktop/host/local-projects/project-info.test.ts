/*
 * Checks what is written when a project's info changes, which projects and folders the assistant
 * may be linked to, and how registrations are removed. Each test makes a home of its own, writes
 * folders into it and registers them before it calls the operation in question. Results are read
 * from the answers, from `package.json` or from the registry file. Refusals are compared by their
 * full message, so a changed wording fails here too.
 */
import assert from "node:assert/strict";
import { readFile, rm } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { createDefaultWorkflowProjectInfo } from "@orvanta/shared/project-info";
import {
  importLocalProjectFolder,
  registerBuiltinProjectFolder,
  registerLocalWorkspaceFolder,
  removeBuiltinProjectRegistration,
  removeLocalProjectRegistration,
  updateDeveloperAssistantLinks,
  updateLocalProjectInfo,
} from "./index.ts";
import { createTestHome, workflowFiles } from "./home.testing.ts";

const projectInfo = { ...createDefaultWorkflowProjectInfo(), localizedNames: { en: "Numbers" } };

test("a project's name, info and card are written into its package, and nothing else", async (context) => {
  const home = await createTestHome(context);
  const folder = await home.write("mine", workflowFiles({ license: "MIT" }));
  const { project } = await importLocalProjectFolder(folder);
  // The card starts from the one that the import has answered, so that the colour is the sole
  // difference.
  const appCard = { ...project.appCard, iconBackgroundColor: "#102030" };
  const updated = await updateLocalProjectInfo(project.id, { name: " New ", projectInfo, appCard });
  assert.deepEqual(
    [updated.name, updated.projectInfo, updated.appCard.iconBackgroundColor],
    ["New", projectInfo, "#102030"],
  );
  // Kept as raw text, so that the comparison at the end notices even a change of spacing.
  const text = await readFile(path.join(folder, "package.json"), "utf8");
  const { id, license, orvanta } = JSON.parse(text);
  assert.deepEqual([id, license], ["", "MIT"]);
  // The order counts here: the info is written first, and the card after it.
  assert.deepEqual(Object.keys(orvanta), ["projectInfo", "projectCard"]);

  // The card is checked before the project's turn begins, so the valid new name must not reach the
  // file either.
  const refused = { name: "Other", projectInfo, appCard: { ...appCard, icon: "none" as never } };
  await assert.rejects(updateLocalProjectInfo(project.id, refused), {
    message: "Project card icon is invalid.",
  });
  assert.equal(await readFile(path.join(folder, "package.json"), "utf8"), text);
});

test("the assistant is linked to projects and folders that can be edited", async (context) => {
  const home = await createTestHome(context);
  const open = async (id: string) =>
    (await importLocalProjectFolder(await home.write(id, workflowFiles({ id })))).project;
  // The three imports run side by side, and none may overwrite what another has put on record.
  await Promise.all(["a", "b", "c"].map(open));
  const builtin = { builtinId: "builtin", projectType: "workflow" } as const;
  await registerBuiltinProjectFolder(await home.write("d", workflowFiles({ id: "d" })), builtin);
  const plain = await home.write("plain", { file: "" });
  const { folder } = await registerLocalWorkspaceFolder(plain);

  // Ids are trimmed and named once. They come back as b, c, though c was given first.
  const linked = await updateDeveloperAssistantLinks("a", ["c", " b ", "c"], [folder.id]);
  assert.deepEqual(linked.assistantLinkedProjectIds, ["b", "c"]);
  assert.deepEqual(linked.assistantLinkedFolderIds, [folder.id]);

  // What is linked already may be away for a while.
  await rm(plain, { recursive: true });
  // The call passes if it doesn't throw: the folder is gone from the disk, but "a" is linked to it
  // already. For "b", which has no such link, the same folder is refused below.
  await updateDeveloperAssistantLinks("a", ["b"], [folder.id]);
  const cases: [projects: string[], folders: string[], message: string][] = [
    [["a"], [], "A project cannot manually link itself to the developer assistant workspace."],
    [["d"], [], 'Linked project "d" is not an imported editable user project.'],
    [[], ["x"], 'Linked folder "x" is not a registered local workspace folder.'],
    [["."], [], 'Invalid developer assistant linked project id ".".'],
    // The form of both lists comes first.
    [["."], {} as string[], "Developer assistant linked folder ids must be an array."],
  ];
  for (const [projects, folders, message] of cases) {
    await assert.rejects(updateDeveloperAssistantLinks("a", projects, folders), { message });
  }
  await assert.rejects(updateDeveloperAssistantLinks("b", [], [folder.id]), {
    message: `Linked folder "${folder.id}" is not a registered local workspace folder.`,
  });
});

test("each kind of project is forgotten in its own way", async (context) => {
  const home = await createTestHome(context);
  await importLocalProjectFolder(await home.write("a", workflowFiles({ id: "a" })));
  const builtin = { builtinId: "builtin", projectType: "workflow" } as const;
  await registerBuiltinProjectFolder(await home.write("b", workflowFiles({ id: "b" })), builtin);
  // Both refusals are tried while both projects are on record: one operation answers false for the
  // wrong kind, the other throws.
  assert.equal(await removeBuiltinProjectRegistration("a"), false);
  await assert.rejects(removeLocalProjectRegistration("b"), {
    message: 'Local project "b" is not imported.',
  });
  assert.equal(await removeBuiltinProjectRegistration("b"), true);
  await removeLocalProjectRegistration("a");
  assert.deepEqual((await home.readRegistryFile()).projects, {});
});
