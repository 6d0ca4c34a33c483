/** What the page's one thread and its host spend on a project that is opened and edited. */
import { mkdirSync, writeFileSync } from "node:fs";
import path from "node:path";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore, type TestStore } from "@orvanta/testing/store";
import { apiClient } from "../desktop/ui/server/index.ts";
import {
  loadWorkflows,
  previewStructure,
  selectWorkflow,
  setConnection,
  updateFileContent,
  useDesktopStore,
} from "../desktop/ui/store/index.ts";
import { asInTest, median, time, type Measurement } from "./measurement.ts";

const TRIES = 9;
const FILES = 2000;
const PROJECTS = 100;
const KEY_STROKES = 200;

/**
 * The steps build on each other and none is undone: first the plain opening, then the same with a
 * server that is silent, then the keys with more projects listed, and the previews at the end.
 * Another order would change what the figures compare.
 */
export async function measureOpenProject(): Promise<Measurement[]> {
  return asInTest(async (t) => {
    const store = await startTestStore(t);
    const small = await openNewProject(store.application, "");
    const large = await openNewProject(store.application, "");
    const folder = path.join(large.folderPath, "notes");
    mkdirSync(folder);
    // 3400 bytes a file, 6.8 MB for all 2000.
    const text = "A line that somebody has written.\n".repeat(100);
    for (let file = 0; file < FILES; file += 1) writeFileSync(`${folder}/${file}.md`, text);
    await loadWorkflows({ selectDefault: false });

    const opened = await median(TRIES, () => timeFirstFile(small.id, large.id));
    showOnServer(large.id);
    // Only the ratio to the first figure is judged, so the speed of the machine hardly matters:
    // 100 ms before and 130 ms now give 1.3, the most that is allowed.
    const besideSlowServer = await median(TRIES, () => timeFirstFile(small.id, large.id));
    return [
      { what: `open a project of ${FILES} files, to the first file`, value: opened, unit: "ms" },
      {
        what: "… while the server doesn't answer",
        value: besideSlowServer / opened,
        unit: "×",
        atMost: 1.3,
      },
      {
        what: `key stroke, ${FILES} files and ${PROJECTS} projects listed`,
        value: await timeKeyStroke(),
        unit: "ms",
        atMost: 8,
      },
      {
        what: "ten previews of a structure at once, against one",
        value: await comparePreviews(store, small.id),
        unit: "×",
        atMost: 2.5,
      },
    ];
  });
}

/**
 * Another project is selected first, so that each try is a real change. The store is watched
 * before the selection starts, or a quick change could be missed.
 */
async function timeFirstFile(otherId: string, projectId: string): Promise<number> {
  await selectWorkflow(otherId);
  const shown = Promise.withResolvers<void>();
  // The id alone isn't enough, as it may be set while the list of files is still empty.
  const stop = useDesktopStore.subscribe(({ selectedWorkflow, files }) => {
    if (selectedWorkflow === projectId && files.length > 0) shown.resolve();
  });
  const duration = await time(async () => {
    // Not awaited: the clock stops at the first files, whatever the selection still has to do
    // after them.
    void selectWorkflow(projectId);
    await shown.promise;
  });
  stop();
  return duration;
}

/** From now on the project is on a server, too, which takes requests and never answers. */
function showOnServer(projectId: string): void {
  // Replaces the method on the shared client for the rest of the process, with a promise that
  // never settles. Code that waits for it before showing files would hang here and not merely be
  // slow.
  apiClient.listVersions = () => new Promise(() => {});
  setConnection({ serverUrl: "http://127.0.0.1:9", apiKey: "key" });
  useDesktopStore.setState(({ workflows }) => ({
    workflows: workflows.map((project) =>
      project.id === projectId ? { ...project, server: {} as never } : project,
    ),
  }));
}

async function timeKeyStroke(): Promise<number> {
  // Lists 100 copies of the first project, with ids from 0 to 99 so that no two of them are the
  // same entry.
  useDesktopStore.setState(({ localProjects }) => {
    const [project] = localProjects;
    const others = Array.from({ length: PROJECTS }, (_, index) => ({
      ...project!,
      id: `${index}`,
    }));
    return { localProjects: [...localProjects, ...others] };
  });
  const { files } = useDesktopStore.getState();
  const { path: file, content } = files.at(-1)!;
  return median(TRIES, async () => {
    const duration = await time(() => {
      // Each text is one letter longer than the last, so no update can be skipped as unchanged.
      for (let key = 1; key <= KEY_STROKES; key += 1) {
        updateFileContent(file, content + "x".repeat(key));
      }
      // Back to the saved text: the project is clean again.
      updateFileContent(file, content);
    });
    // The update that restores the text is within the time but not in the divisor, which adds
    // about half a percent.
    return duration / KEY_STROKES;
  });
}

async function comparePreviews({ until }: TestStore, projectId: string): Promise<number> {
  await selectWorkflow(projectId);
  // Waits for a structure to be there, so that the first preview doesn't also pay for the opening
  // of the project.
  await until(({ structure }) => structure);
  // All previews of a try start together and the time ends with the slowest. Ten that ran one
  // after another would come to about 10 times the single one; 40 ms for one and 90 ms for ten
  // give 2.25.
  const measure = (count: number) =>
    median(3, () =>
      time(() => Promise.all(Array.from({ length: count }, () => previewStructure()))),
    );
  const one = await measure(1);
  return (await measure(10)) / one;
}
