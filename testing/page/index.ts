/** The real application in a real browser without a screen, operated as a user does. */
import assert from "node:assert/strict";
import { cp, mkdir, mkdtemp, readFile, realpath, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { startApplication, type StartOptions } from "../../desktop/host/application/index.ts";
import { createDesktopShell, type ShellWindow } from "../../desktop/shell/index.ts";
import {
  createScriptedShell,
  type ScriptedShell,
} from "../../desktop/shell/scripted-shell.testing.ts";
import { buildPage } from "../../scripts/build-page.ts";
import { WITHOUT_SERVERS } from "../application/index.ts";

const mainScript = path.resolve(import.meta.dirname, "../../desktop/host/main.ts");
const examples = path.resolve(import.meta.dirname, "../../examples");

/** Far longer than anything takes here: a busy machine must not fail a test. */
export const PATIENCE_MS = 60_000;

export interface PageTestOptions extends Pick<StartOptions, "updates" | "builtinProjects"> {
  /** The languages of the user's system. */
  languages?: string[];
  /** Settings of the application, beside those that keep it in a home of its own. */
  env?: NodeJS.ProcessEnv;
}

/** A home on this machine in which the application is started, ended and started again. */
export class PageTestHome {
  readonly folder: string;
  readonly userData: string;
  readonly #browser = createDesktopShell({ name: "orvanta", headless: true });
  readonly #pages: TestPage[] = [];

  private constructor(folder: string) {
    this.folder = folder;
    this.userData = path.join(folder, "user-data");
  }

  static async create(): Promise<PageTestHome> {
    const home = new PageTestHome(
      await realpath(await mkdtemp(path.join(tmpdir(), "orvanta-page-"))),
    );
    await buildPage();
    await mkdir(home.userData);
    await home.#browser.claimInstance(home.userData);
    return home;
  }

  /** A copy of an example, to be changed, with the given files in the place of its own or beside them. */
  async copyExample(example: string, files: Record<string, string | Buffer> = {}): Promise<string> {
    const folder = path.join(this.folder, example);
    await cp(path.join(examples, example), folder, { recursive: true });
    // Whoever uploads an example, as the guide suggests, gives it an id.
    const packageFile = path.join(folder, "package.json");
    const metadata = await readFile(packageFile, "utf8");
    await writeFile(packageFile, metadata.replace(/"id": ".*?"/, `"id": ""`));
    for (const [name, content] of Object.entries(files)) {
      await writeFile(path.join(folder, name), content);
    }
    return folder;
  }

  /** Starts the application; the one before must have been quit. */
  async open({ languages = ["en"], env = {}, ...stated }: PageTestOptions = {}): Promise<TestPage> {
    const shell = createScriptedShell({ home: this.folder, languages });
    let window!: ShellWindow;
    shell.createWindow = (options) => (window = this.#browser.createWindow(options));
    shell.handleScheme = this.#browser.handleScheme;
    shell.schemeAddress = this.#browser.schemeAddress;
    await startApplication({
      shell,
      mainScript,
      args: [],
      env: {
        PATH: process.env["PATH"],
        HOME: this.folder,
        ORVANTA_DESKTOP_USER_DATA_DIR: this.userData,
        WORKFLOW_LOCAL_SOURCE_MODE: "1",
        ...WITHOUT_SERVERS,
        ...env,
      },
      ...stated,
      // What is new in a version is told once, and would stand before everything else.
      updates: { releaseNotes: {}, ...stated.updates },
    });
    await window.loaded;
    const page = new TestPage(shell, () => window);
    this.#pages.push(page);
    return page;
  }

  async close(): Promise<void> {
    for (const page of this.#pages) await page.quit();
    await Promise.all(this.#browser.windows.map((window) => window.close()));
    await rm(this.folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  }
}

/** The application's window. Pickers answer what the test says. */
export class TestPage {
  readonly shell: ScriptedShell;
  readonly #readWindow: () => ShellWindow;

  constructor(shell: ScriptedShell, readWindow: () => ShellWindow) {
    this.shell = shell;
    this.#readWindow = readWindow;
  }

  get window(): ShellWindow {
    return this.#readWindow();
  }

  async quit(): Promise<void> {
    await this.shell.quit();
    await this.window.close();
  }

  evaluate(expression: string): Promise<unknown> {
    return this.window.evaluate(expression);
  }

  /** Waits until a condition holds in the page; while the page is loaded, none does. */
  async until(condition: string): Promise<void> {
    const check = `Promise.resolve().then(() => ${condition}).then(Boolean)`;
    for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await pause(25)) {
      if (await this.evaluate(check).catch(() => false)) return;
    }
    const shown = await this.evaluate("document.body.innerText");
    assert.fail(`The page never came to ${condition}:\n${shown}`);
  }

  shows(text: string): Promise<void> {
    return this.until(`document.body.innerText.includes(${JSON.stringify(text)})`);
  }

  /** Waits for an element as the browser tells screen readers of it: its role, and how its name begins. */
  async hears(role: string, start: string): Promise<{ name: string; description: string }> {
    let names: string[] = [];
    for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await pause(25)) {
      const { nodes } = (await this.window.command("Accessibility.getFullAXTree")) as {
        nodes: Record<"role" | "name" | "description", { value: string } | undefined>[];
      };
      const elements = nodes.filter((node) => node.role?.value === role);
      names = elements.map(({ name }) => name?.value ?? "");
      const place = names.findIndex((name) => name.startsWith(start));
      const description = elements[place]?.description?.value ?? "";
      if (place !== -1) return { name: names[place]!, description };
    }
    assert.fail(`No ${role} is called "${start}", only:\n${names.join("\n")}`);
  }

  /** Does something to an element as soon as there is one that the user can reach. */
  async use(selector: string, name: string, action: string): Promise<void> {
    const found = `[...([...document.querySelectorAll("dialog[open]")].at(-1) ?? document).querySelectorAll(${JSON.stringify(selector)})]
      .find((element) => element.checkVisibility() && [element.innerText.trim(), element.ariaLabel, element.labels?.[0]?.innerText]
        .some((name) => name?.startsWith(${JSON.stringify(name)})))`;
    const act = `((element) => element !== undefined && (${action}, true))(${found})`;
    // By then the page may have drawn another one in its place.
    do await this.until(found);
    while (!(await this.evaluate(act)));
  }

  click(name: string): Promise<void> {
    return this.use(
      "button:enabled, label, a[href], [role=tab], [role=menuitem], [role=option]",
      name,
      "element.click()",
    );
  }

  write(name: string, text: string): Promise<void> {
    const insert = `document.execCommand("insertText", false, ${JSON.stringify(text)})`;
    return this.use("input, textarea", name, `(element.focus(), element.select(), ${insert})`);
  }

  choose(name: string, value: string): Promise<void> {
    const change = `element.dispatchEvent(new Event("change", { bubbles: true }))`;
    return this.use("select", name, `(element.value = ${JSON.stringify(value)}, ${change})`);
  }

  /** Presses a key as the keyboard does, such as "Tab", "Escape", "Control+s" or "Shift+Tab". */
  async press(keys: string): Promise<void> {
    const names = keys.split("+");
    const key = names.pop()!;
    const modifiers = names.reduce((sum, name) => sum + MODIFIERS[name]!, 0);
    const { code, windowsVirtualKeyCode, text } = readKey(key);
    const event = { key, code, windowsVirtualKeyCode, modifiers };
    const isText = text !== undefined && (modifiers & ~MODIFIERS["Shift"]!) === 0;
    await this.window.command("Input.dispatchKeyEvent", {
      type: isText ? "keyDown" : "rawKeyDown",
      ...event,
      ...(isText && { text }),
    });
    await this.window.command("Input.dispatchKeyEvent", { type: "keyUp", ...event });
  }

  /** Presses a button or an option, and the same place again once a condition holds, whatever stands there by then. */
  async doubleClick(name: string, condition = "true"): Promise<void> {
    await this.use("button:enabled, [role=option]", name, "window.pressed = element");
    const [x, y] = await this.#findMiddle("pressed");
    const press = async (clickCount: number) => {
      for (const type of ["mousePressed", "mouseReleased"]) {
        const event = { type, x, y, button: "left", clickCount };
        await this.window.command("Input.dispatchMouseEvent", event);
      }
    };
    await press(1);
    await this.until(condition);
    await press(2);
  }

  async #findMiddle(element: string): Promise<[x: number, y: number]> {
    const middle = await this.evaluate(
      `(${element}.scrollIntoViewIfNeeded(), (({ x, y, width, height }) =>
        [x + width / 2, y + height / 2])(${element}.getBoundingClientRect()))`,
    );
    return middle as [number, number];
  }

  /** Presses in the middle of an element, moves by each of the offsets in turn, and lets go. */
  async drag(selector: string, ...offsets: [x: number, y: number][]): Promise<void> {
    const middle = await this.#findMiddle(`document.querySelector(${JSON.stringify(selector)})`);
    const press = { button: "left", clickCount: 1 };
    let [x, y] = middle;
    const send = (type: string, options = {}) =>
      this.window.command("Input.dispatchMouseEvent", { type, x, y, ...options });
    await send("mouseMoved");
    await send("mousePressed", press);
    for (const offset of offsets) {
      [x, y] = [middle[0] + offset[0], middle[1] + offset[1]];
      await send("mouseMoved", { button: "left", buttons: 1 });
    }
    await send("mouseReleased", press);
  }

  /** The room that the page has, in pixels. */
  async resize(width: number, height: number): Promise<void> {
    await this.window.command("Emulation.setDeviceMetricsOverride", {
      width,
      height,
      deviceScaleFactor: 1,
      mobile: false,
    });
  }

  /** What the user's system prefers. */
  async preferTheme(theme: "light" | "dark"): Promise<void> {
    await this.window.command("Emulation.setEmulatedMedia", {
      features: [{ name: "prefers-color-scheme", value: theme }],
    });
  }

  async reload(): Promise<void> {
    await this.evaluate("(window.isOld = true), void location.reload()");
    await this.until("!window.isOld");
  }

  /** Signs in on the home page, to a stand-in server as its owner unless told otherwise. */
  async signIn(email = "you@stand-in.example"): Promise<void> {
    await this.click("Sign in");
    await this.write("Email", email);
    await this.write("Password", "stand-in");
    await this.click("Sign in");
    await this.until(`!document.querySelector("dialog")`);
  }

  /** Lets the picker answer with one of the examples, or with any other folder. */
  pickExample(folder: string): void {
    this.shell.picks.push([path.resolve(examples, folder)]);
  }

  /** Takes a project onto the home page, which has to be open, and opens it there. */
  async openProject(folder: string): Promise<void> {
    this.pickExample(folder);
    await this.click("Open folder");
    await this.click(`Open project ${path.basename(folder)}`);
  }
}

/** Finds the control of a form's field by the beginning of its label: of several, the first. */
export function controlOf(label: string): string {
  const start = JSON.stringify(label);
  return `document.getElementById([...document.querySelectorAll("label[id$=-label]")]
    .find(({ innerText }) => innerText.startsWith(${start}))?.id.slice(0, -"-label".length))`;
}

const MODIFIERS: Record<string, number> = { Alt: 1, Control: 2, Meta: 4, Shift: 8 };

const KEY_CODES: Record<string, number> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Escape: 27,
  PageUp: 33,
  PageDown: 34,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Delete: 46,
  F12: 123,
};

function readKey(key: string) {
  // Letters and digits have the codes of their characters; those of "." and others belong to other keys.
  const windowsVirtualKeyCode =
    KEY_CODES[key] ?? (/^[a-z0-9 ]$/i.test(key) ? key.toUpperCase().charCodeAt(0) : 0);
  const code = key.length === 1 && /[a-z]/i.test(key) ? `Key${key.toUpperCase()}` : key;
  const text = key === "Enter" ? "\r" : key.length === 1 ? key : undefined;
  return { code: key === " " ? "Space" : code, windowsVirtualKeyCode, text };
}
