/** What a board costs the host that shows it: to be opened, and for each thing that its page asks for. */
import { mkdirSync, writeFileSync } from "node:fs";
import path from "node:path";
import {
  openNewProject,
  startTestApplication,
} from "../desktop/host/application/test-application.ts";
import { median, time, type Measurement } from "./measurement.ts";

const PROJECTS = 100;
const FILES = 3000;
const READS = 160;
const AT_ONCE = 16;

export async function measureBoards(): Promise<Measurement[]> {
  const closing: (() => unknown)[] = [];
  const application = await startTestApplication({
    after: (close) => closing.push(close as () => unknown),
  });
  const { call, home, shell } = application;
  try {
    for (let project = 0; project < PROJECTS; project += 1) await openNewProject(application, "");
    const folder = path.join(home, "board");
    mkdirSync(path.join(folder, "notes"), { recursive: true });
    const packageJson = {
      id: "",
      name: "board",
      version: "1.0.0",
      orvanta: { projectType: "kanban" },
    };
    writeFileSync(path.join(folder, "package.json"), JSON.stringify(packageJson));
    writeFileSync(path.join(folder, "index.html"), "<head></head>");
    for (let file = 0; file < FILES; file += 1) writeFileSync(`${folder}/notes/${file}.md`, "Note");
    shell.picks.push([folder]);
    const { project } = (await call("importLocalProjectFolder"))!;

    const opened = await median(9, () => time(() => call("openKanban", project.id)));
    const { preview } = await call("openKanban", project.id);
    const input = { key: "tasks" };
    const read = () =>
      call("invokeKanbanBridge", preview.sessionId, preview.nonce, {
        requestId: "1",
        operation: "kv.getValue",
        input,
      });
    const readAll = async () => {
      for (let done = 0; done < READS; done += AT_ONCE) {
        await Promise.all(Array.from({ length: AT_ONCE }, read));
      }
    };
    return [
      {
        what: `board of ${FILES} files opened, beside ${PROJECTS} projects`,
        value: opened,
        unit: "ms",
        atMost: 300,
      },
      {
        what: `value read by a board, ${AT_ONCE} at once`,
        value: (await median(9, () => time(readAll))) / READS,
        unit: "ms",
        atMost: 2,
      },
    ];
  } finally {
    for (const close of closing) await close();
  }
}
