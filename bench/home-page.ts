/** Where everybody starts: with very many projects, and with the runs of many projects of a server. */
import { mkdir, writeFile } from "node:fs/promises";
import path from "node:path";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { startServer } from "@orvanta/testing/server";
import { createApiClient } from "../desktop/ui/server/index.ts";
import { median, type Measurement } from "./measurement.ts";
import { timeFrame } from "./page-time.ts";

const PROJECTS = 1000;
const SERVER_PROJECTS = 100;
const TRIES = 7;

export async function measureHomePage(): Promise<Measurement[]> {
  const home = await PageTestHome.create();
  try {
    // The registry has to be on disk before the page opens, and the text awaited below shows that
    // all the projects have arrived before anything is timed.
    await registerProjects(home, PROJECTS);
    const page = await home.open();
    await page.shows(`${PROJECTS} workspaces`);
    const drawn = await median(TRIES, () => timeHomePage(page));
    // The editing commands in timeLetter act on whatever has the focus, so without this the letter
    // would not reach the search field.
    await page.evaluate(`document.querySelector("[role=search] input").focus()`);
    const letter = await median(TRIES, () => timeLetter(page));
    await scrollToEnd(page);
    // Timed once, not as a median, and only after scrollToEnd has gone through the whole list. It
    // has to stay behind the other two measurements, which are about a page nobody has scrolled
    // yet.
    const laterLetter = await timeLetter(page);
    const unit = "ms";
    return [
      { what: `home page of ${PROJECTS} projects, drawn`, value: drawn, unit, atMost: 200 },
      { what: "letter in its search", value: letter, unit, atMost: 50 },
      {
        what: "… by somebody who has looked at all of them",
        value: laterLetter,
        unit,
        atMost: 150,
      },
    ];
  } finally {
    await home.close();
  }
}

export async function measureServerTasks(): Promise<Measurement[]> {
  // Disposed of when the function is left, which is after the finally block below, so the page is
  // closed while its server still runs.
  await using server = await startServer();
  const account = { email: "ada@harbour.example", password: "stand-in" };
  const { data } = await createApiClient(server.url).loginWithPassword(account);
  // The first client has no token and serves just to log in; creating projects goes through this
  // second one, which carries the token. A failed login without data ends the measurement here
  // with a TypeError.
  const client = createApiClient(server.url, data!.accessToken);
  for (let index = 0; index < SERVER_PROJECTS; index += 1) {
    const project = { name: `project ${index}`, projectType: "workflow", visibility: "private" };
    await client.createWorkflowProject(project as never);
  }
  const home = await PageTestHome.create();
  try {
    const page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
    await page.click("Cloud");
    // Two buttons read "Sign in": this one in the main part opens the way to the form, and the one
    // in the dialog sends it. The selectors keep them apart.
    await page.use("main button:enabled", "Sign in", "element.click()");
    await page.write("Email", account.email);
    await page.write("Password", account.password);
    await page.use("dialog button:enabled", "Sign in", "element.click()");
    await page.shows(`${SERVER_PROJECTS} projects`);
    // Waiting for this text as well as the number of projects lets the first loading of the tasks
    // finish, so it doesn't run into the first timed refresh.
    await page.shows("No cloud records");
    const refreshed = await median(TRIES, () => timeRefresh(page));
    const what = `recent tasks of ${SERVER_PROJECTS} server projects`;
    return [{ what, value: refreshed, unit: "ms", atMost: 1000 }];
  } finally {
    await home.close();
  }
}

/** As the host keeps them, which would take longer to open one after the other. */
export async function registerProjects(
  { folder, userData }: Pick<PageTestHome, "folder" | "userData">,
  count: number,
): Promise<void> {
  const now = new Date().toISOString();
  const projects: Record<string, object> = {};
  for (let index = 0; index < count; index += 1) {
    // The same id names the folder, the package and the key in the registry, so these must stay
    // equal. The visible name is merely numbered.
    const id = crypto.randomUUID();
    const common = { id, name: `project ${index}`, version: "1.0.0" };
    const folderPath = path.join(folder, "projects", id);
    await mkdir(folderPath, { recursive: true });
    const description = { ...common, orvanta: { projectType: "kanban" } };
    await writeFile(path.join(folderPath, "package.json"), JSON.stringify(description));
    await writeFile(path.join(folderPath, "index.html"), "");
    projects[id] = {
      ...common,
      packageId: id,
      projectType: "kanban",
      folderPath,
      dirty: false,
      importedAt: now,
      updatedAt: now,
    };
  }
  // One file holds the entries of all projects, so it is written once, after every folder that it
  // points to exists.
  await writeFile(path.join(userData, "local-projects.json"), JSON.stringify({ projects }));
}

/** From the settings to the page's next frame. */
async function timeHomePage(page: TestPage): Promise<number> {
  await page.evaluate(`location.hash = "#/settings"`);
  // The old list must be gone first. Otherwise the loop below would find an article of the
  // previous drawing at once and measure next to nothing.
  await page.until(`!document.querySelector("#home-heading")`);
  return timeFrame(
    page,
    `location.hash = "#/home";
    while (!document.querySelector("#home-workspaces article")) await new Promise((resolve) => setTimeout(resolve))`,
  );
}

/**
 * Only the typing counts. The letter is deleted again, and the frame for that awaited, so that the
 * next try starts from the same text and doesn't pay for this one. Of the names "project 0" to
 * "project 999", 271 contain a 7.
 */
async function timeLetter(page: TestPage): Promise<number> {
  const time = await timeFrame(page, `document.execCommand("insertText", false, "7")`);
  await timeFrame(page, `document.execCommand("delete")`);
  return time;
}

async function scrollToEnd(page: TestPage): Promise<void> {
  // Moves by half a window and lets a frame be drawn after each step, so that no part of the list
  // is jumped over. The height is read anew for each step, which also reaches the end of a list
  // that grows on the way.
  await page.evaluate(`(async () => {
    const list = document.querySelector("#home-workspaces");
    for (let top = 0; top < list.scrollHeight; top += innerHeight / 2) {
      list.scrollTop = top;
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    }
  })()`);
}

async function timeRefresh(page: TestPage): Promise<number> {
  const button = `document.querySelector("[aria-label='Refresh recent tasks']")`;
  // The button being disabled is the sign of a refresh under way. The loop waits one turn before
  // its first look, because the button may not be disabled yet right after the click.
  return timeFrame(
    page,
    `${button}.click();
    do await new Promise((resolve) => setTimeout(resolve)); while (${button}.disabled)`,
  );
}
