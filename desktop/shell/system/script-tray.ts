import { spawn } from "node:child_process";
import { createInterface } from "node:readline";
import { setTimeout as sleep } from "node:timers/promises";
import type { ShellTray, ShellTrayOptions } from "../shell.ts";
import { createPowerShellArguments } from "./run-tool.ts";

/** So long a script may take to remove its icon. */
const REMOVAL_MS = 2000;
/** So many characters of what a script has complained of are told when it fails. */
const MOST_WORDS = 2000;

/**
 * Shows a tray icon through a script of the system's own automation. The script prints a line for
 * each choice: the number of the menu entry, or "click" for the icon itself. When its input ends, also because
 * the application was killed, it removes the icon and ends.
 */
function runTrayScript(program: string, args: string[], options: ShellTrayOptions): ShellTray {
  const child = spawn(program, args, {
    stdio: "pipe",
    windowsHide: true,
    // Ctrl+C in the terminal is for the application, which may go on.
    detached: process.platform !== "win32",
  });
  // Without the tool, or when it fails, there is no tray; the application works on.
  const warn = (reason: string) => console.warn("[desktop-shell] the tray has no icon:", reason);
  let lastWords = "";
  child.stderr.setEncoding("utf8").on("data", (text: string) => {
    lastWords = (lastWords + text).slice(-MOST_WORDS);
  });
  child.on("error", (error) => warn(error.message));
  child.on("close", (exitCode) => {
    if (exitCode !== null && exitCode > 0) warn(lastWords.trim());
  });
  createInterface({ input: child.stdout }).on("line", (line) => {
    const entry = line === "click" ? options : options.menu[Number(line)];
    if (entry && entry !== "separator") entry.onClick();
  });
  const ended = new Promise<void>((resolve) => {
    child.once("exit", () => resolve()).once("error", () => resolve());
  });
  return {
    async destroy() {
      child.stdin.end();
      await Promise.race([ended, sleep(REMOVAL_MS, undefined, { ref: false })]);
      child.kill();
    },
  };
}

/** What the scripts need to know, as plain data. */
function describe({ icon, isTemplate, tooltip, menu }: ShellTrayOptions): object {
  const labels = menu.map((entry) => (entry === "separator" ? null : entry.label));
  return { icon, isTemplate, tooltip, labels };
}

const MAC_SCRIPT = `ObjC.import("AppKit");
function run([json]) {
  const options = JSON.parse(json);
  const say = (text) =>
    $.NSFileHandle.fileHandleWithStandardOutput.writeData($(text + "\\n").dataUsingEncoding($.NSUTF8StringEncoding));
  ObjC.registerSubclass({
    name: "OrvantaTray",
    methods: {
      "choose:": { types: ["void", ["id"]], implementation: (item) => say(String(item.tag)) },
      "end:": { types: ["void", ["id"]], implementation: () => application.terminate(null) },
    },
  });
  const application = $.NSApplication.sharedApplication;
  application.setActivationPolicy($.NSApplicationActivationPolicyAccessory);
  const target = $.OrvantaTray.alloc.init;
  const status = $.NSStatusBar.systemStatusBar.statusItemWithLength($.NSVariableStatusItemLength);
  const image = $.NSImage.alloc.initWithContentsOfFile(options.icon);
  image.size = $.NSMakeSize(18, 18);
  image.template = options.isTemplate;
  status.button.image = image;
  status.button.toolTip = options.tooltip;
  const menu = $.NSMenu.alloc.init;
  options.labels.forEach((label, index) => {
    if (label === null) return menu.addItem($.NSMenuItem.separatorItem);
    const item = $.NSMenuItem.alloc.initWithTitleActionKeyEquivalent(label, "choose:", "");
    item.target = target;
    item.tag = index;
    menu.addItem(item);
  });
  status.menu = menu;
  const input = $.NSFileHandle.fileHandleWithStandardInput;
  const inputEnded = "NSFileHandleReadToEndOfFileCompletionNotification";
  $.NSNotificationCenter.defaultCenter.addObserverSelectorNameObject(target, "end:", inputEnded, input);
  input.readToEndOfFileInBackgroundAndNotify;
  application.run;
}`;

export function createMacTray(options: ShellTrayOptions): ShellTray {
  const args = ["-l", "JavaScript", "-e", MAC_SCRIPT, JSON.stringify(describe(options))];
  return runTrayScript("osascript", args, options);
}

const WINDOWS_SCRIPT = `
$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName System.Windows.Forms,System.Drawing
$bitmap = New-Object Drawing.Bitmap $in.icon
$tray = New-Object Windows.Forms.NotifyIcon
$tray.Icon = [Drawing.Icon]::FromHandle($bitmap.GetHicon())
$tray.Text = $in.tooltip
$menu = New-Object Windows.Forms.ContextMenuStrip
for ($index = 0; $index -lt $in.labels.Count; $index++) {
  if ($null -eq $in.labels[$index]) { [void]$menu.Items.Add('-'); continue }
  $item = $menu.Items.Add($in.labels[$index])
  $item.Tag = $index
  $item.add_Click({ [Console]::WriteLine($this.Tag) })
}
$tray.ContextMenuStrip = $menu
$tray.add_MouseClick({ if ($_.Button -eq 'Left') { [Console]::WriteLine('click') } })
$tray.Visible = $true
$ended = [Console]::OpenStandardInput().ReadAsync((New-Object byte[] 1), 0, 1)
$timer = New-Object Windows.Forms.Timer
$timer.Interval = 500
$timer.add_Tick({ if ($ended.IsCompleted) { [Windows.Forms.Application]::Exit() } })
$timer.Start()
$ErrorActionPreference = 'Continue'
[Windows.Forms.Application]::Run()
$tray.Dispose()`;

export function createWindowsTray(options: ShellTrayOptions): ShellTray {
  const args = createPowerShellArguments(WINDOWS_SCRIPT, describe(options));
  return runTrayScript("powershell.exe", args, options);
}
