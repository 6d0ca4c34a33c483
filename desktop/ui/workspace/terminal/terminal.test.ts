import { readFile, rename } from "node:fs/promises";
import path from "node:path";
import { after, before, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { isProcessRunning } from "@orvanta/shared/project-files";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome, type TestPage } from "@orvanta/testing/page";
import { publishProject, startServer, type StandInServer } from "@orvanta/testing/server";

let home: PageTestHome | undefined;
let server: StandInServer | undefined;
let page: TestPage;
let project: string;

// The tests carry the skip option themselves, but this hook has to look at it. When it returns
// early, `home` and `server` stay undefined, hence the `?.` in `after`.
before(async () => {
  if (inBrowser.skip) return;
  home = await PageTestHome.create();
  server = await startServer();
  // A fixed shell and prompt make the screen predictable. `prints("$")` finds the prompt `$ `
  // because it trims the end of a row.
  page = await home.open({
    env: { SHELL: "/bin/sh", PS1: "$ ", ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url },
  });
  project = await home.copyExample("hailstones");
  await page.openProject(project);
  await page.click("Terminal");
  await prints("$");
});

after(async () => {
  await home?.close();
  await server?.close();
});

/**
 * The terminal takes the focus a frame and a timer after it is shown, so a test has to wait for
 * it.
 */
const takesKeys = () => page.until(`document.activeElement.matches(".xterm textarea")`);

/**
 * Inserted text goes to whatever has the focus, so without the wait it could land outside the
 * terminal.
 */
async function enter(line: string): Promise<void> {
  await takesKeys();
  await page.window.command("Input.insertText", { text: line });
  await page.press("Enter");
}

/** Goes on to another view while the terminal is still finding its shell. */
async function passTerminal(): Promise<void> {
  // Gives source text for the page to evaluate, not an element.
  const tab = (view: string) => `document.getElementById("workspace-activity-${view}")`;
  await page.until(tab("terminal"));
  await page.evaluate(`new Promise((resolve) => {
    const pass = () => {
      if (document.querySelector(".xterm")) setTimeout(() => resolve(${tab("info")}.click()));
      else requestAnimationFrame(pass);
    };
    ${tab("terminal")}.click();
    pass();
  })`);
}

/** Waits for a line of the screen that ends with this. */
const prints = (line: string) =>
  page.until(
    `[...document.querySelectorAll(".xterm-rows > div")].some((row) => row.innerText.trimEnd().endsWith( ${JSON.stringify(line)}))`,
  );

test(
  "a shell goes on while the user is elsewhere, and when the page begins anew",
  inBrowser,
  async () => {
    // The variable lives only in this shell, so a later `echo $mark` proves that it is still the
    // same one. The job in the background prints after a second, while another view is likely in
    // sight.
    await enter("mark=here; (sleep 1; echo la''te) &");
    await page.click("Info");
    await page.shows("README preview");
    await page.click("Terminal");
    await prints("late");
    await page.click("Settings");
    await page.shows("Appearance");
    await page.evaluate("history.back()");
    await enter("clear; echo $mark");
    await prints("here");
    await page.reload();
    await passTerminal();
    await page.click("Terminal");
    await prints("here");
    await enter("echo $mark again");
    await prints("here again");
  },
);

test(
  "Control and C copy what is selected, and at the next press interrupt",
  inBrowser,
  async () => {
    // `cat` repeats each line it gets. The second round works only if the first Control and C has
    // copied without ending it; the last press finds no selection and interrupts.
    await enter("clear; cat");
    for (const text of ["copied", "goes on"]) {
      await enter(text);
      await prints(text);
      await page.drag(".xterm-rows span", [-60, 0]);
      await page.press("Control+c");
      await page.until(`document.querySelector("header [title=Copied]")`);
    }
    await page.press("Control+c");
    await enter("clear; echo in''terrupted");
    await prints("interrupted");
  },
);

test("a program that draws the whole screen goes down without going left", inBrowser, async () => {
  // With `-opost` the system adds no carriage return to `\n`. After the four letters of `left`,
  // `right` therefore begins in the fifth column, behind four spaces.
  await enter("clear; stty -opost; printf 'left\\nright\\r\\n'; stty opost");
  await prints("    right");
});

test("what is typed while the shell is being found waits for it", inBrowser, async () => {
  // Typing happens inside the page, as soon as the input has the focus: a round trip from the test
  // could come after the shell is ready and miss the case.
  await page.evaluate(`new Promise((resolve) => {
    const type = () => {
      if (!document.activeElement.matches(".xterm textarea")) return requestAnimationFrame(type);
      resolve(document.execCommand("insertText", false, "clear; echo ear''ly"));
    };
    document.querySelector("[title='Restart terminal']").click();
    type();
  })`);
  await page.press("Enter");
  await prints("early");
});

test("an emoji takes two columns, as shells count it", inBrowser, async () => {
  // The emoji fills columns 0 and 1, and the bar stands in 2. `\r` and two steps to the right lead
  // back to 2, where `next` overwrites the bar. Were the emoji one column wide, the bar would
  // remain.
  await enter("clear; printf '🎉|\\r\\033[2Cnext\\n'");
  await prints("🎉next");
});

test("text is bright on dark colours in the light theme, too", inBrowser, async () => {
  await enter("clear; printf '\\033[41;37mwhite on red\\033[0;7minverted\\033[0m\\n'");
  for (const text of ["white on red", "inverted"]) {
    await page.until(
      `[...document.querySelectorAll(".xterm-rows span")].some((span) => span.innerText === "${text}" &&
        getComputedStyle(span).color.match(/\\d+/g).every((part) => part > 200))`,
    );
  }
});

test("what an input method writes within a line is taken whole", inBrowser, async () => {
  await takesKeys();
  const send = (name: string, options: object) =>
    page.window.command(`Input.${name}`, options as Record<string, unknown>);
  await send("insertText", { text: "clear; echo " });
  // As the arrow keys do, which this shell doesn't know.
  await page.evaluate("document.activeElement.setSelectionRange(1, 1)");
  // Key code 229 is what browsers report for a key that an input method is handling.
  const key = { key: "Process", windowsVirtualKeyCode: 229 };
  await send("dispatchKeyEvent", { type: "rawKeyDown", ...key });
  await send("imeSetComposition", { text: "ni hao", selectionStart: 6, selectionEnd: 6 });
  await send("insertText", { text: "你好" });
  await send("dispatchKeyEvent", { type: "keyUp", ...key });
  await prints("echo 你好");
  // Drops the unfinished line, so that the next test starts at an empty prompt.
  await page.press("Control+c");
});

test("Tab is the shell's, and after Control and M it leads out", inBrowser, async () => {
  await enter("clear");
  await page.press("Tab");
  await takesKeys();
  await page.press("Control+m");
  await page.press("Shift+Tab");
  await page.until(`document.activeElement.title === "Close terminal"`);
  await page.press("Tab");
  await takesKeys();
});

test("an ended shell says so, and one that can't start says why", inBrowser, async () => {
  await enter("exit 3");
  await page.shows("Terminal exited, exitCode=3");
  await prints("[process exited with code 3]");
  // Without its folder the shell can't start. The name is restored below before the next restart.
  await rename(project, `${project}-moved`);
  await page.click("Restart terminal");
  await page.until(
    `document.querySelector(".xterm-rows").innerText.match(/terminal error.*\\smissing/s)`,
  );
  await rename(`${project}-moved`, project);
  await page.click("Restart terminal");
  await prints("$");
  await enter("echo a''gain");
  await prints("again");
  await page.click("Close terminal");
  await page.until(`document.querySelector("#workspace-view-run")`);
});

test(
  "a shell goes on while another project is open, until its own leaves the list",
  inBrowser,
  async () => {
    await page.click("Terminal");
    await prints("$");
    await enter("clear; mark=here; echo $$ > id; echo not''ed");
    await prints("noted");
    // The shell writes `id` before it prints `noted`, so the file is complete by now. `$$` is the
    // shell's own process id.
    const id = Number(await readFile(path.join(project, "id"), "utf8"));
    await page.evaluate(`location.hash = "#/home"`);
    await page.openProject(await home!.copyExample("breakfast"));
    await page.click("Terminal");
    await prints("$");
    // `mark` is unset in this other shell, so the line ends with `another`; the first shell would
    // print `anotherhere`.
    await enter("clear; echo another$mark");
    await prints("another");
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Open project hailstones");
    await page.click("Terminal");
    await enter("clear; echo still $mark");
    await prints("still here");
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Open project actions menu for hailstones");
    await page.click("Delete project");
    await page.click("Remove from list");
    // The process may end a little after the click, so this asks again every 25 ms.
    while (isProcessRunning(id)) await pause(25);
  },
);

test(
  "a project on the server has the server's shell, to which its tab leads",
  inBrowser,
  async () => {
    const files = { "index.html": "<p>Cups</p>", "kanban.json": `{ "version": 1, "params": [] }` };
    await publishProject(server!, { name: "Cups", projectType: "kanban", files });
    await page.evaluate(`location.hash = "#/home"`);
    await page.click("Cloud");
    await page.signIn();
    await page.click("Open project Cups");
    await page.click("Terminal");
    await page.shows("versions/0.0.1/Cups");
    // Puts the focus on the tab first, so that `enter` succeeds only if choosing the tab again
    // moves it into the terminal.
    await page.evaluate(`document.querySelector("#workspace-activity-terminal").focus()`);
    await page.click("Terminal");
    await enter("echo o''n the server");
    await prints("on the server");
  },
);
