/*
 * Reads the clipboard by starting programs of the system and turning what they print into formats,
 * text or a PNG. `createClipboard` picks one of three readers by platform. Nothing is kept between
 * calls, so two calls may see different contents. Where no tool answers, the clipboard counts as
 * empty: no formats, empty text, no image.
 */
import type { ShellClipboard } from "../shell.ts";
import { runMacScript, runPowerShell, runTool, runToolForText } from "./run-tool.ts";

/**
 * Takes both kinds of line end: "text/uri-list\r\ntext/plain\r\n" gives two entries, and undefined
 * gives none.
 */
function splitLines(text: string | undefined): string[] {
  return (text ?? "")
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);
}

/** Wayland and X11 have tools of their own; the one that answers is used. */
const linuxClipboard: ShellClipboard = {
  async formats() {
    return splitLines(
      (await runToolForText("wl-paste", ["--list-types"])) ??
        (await runToolForText("xclip", ["-selection", "clipboard", "-t", "TARGETS", "-o"])),
    );
  },
  async readText(format) {
    // Only undefined leads on to xclip; an empty text from wl-paste is an answer and stays.
    const text =
      (await runToolForText("wl-paste", ["--no-newline", "--type", format])) ??
      (await runToolForText("xclip", ["-selection", "clipboard", "-t", format, "-o"]));
    return text ?? "";
  },
  async readImage() {
    // An offer without image/png, such as image/jpeg alone, counts as no image.
    if (!(await linuxClipboard.formats()).includes("image/png")) return undefined;
    return (
      (await runTool("wl-paste", ["--type", "image/png"])) ??
      (await runTool("xclip", ["-selection", "clipboard", "-t", "image/png", "-o"]))
    );
  },
};

const MAC_PASTEBOARD = "ObjC.import('AppKit');const board=$.NSPasteboard.generalPasteboard;";

const macClipboard: ShellClipboard = {
  async formats() {
    // The doubled backslash lets the script see an escape in its string; a real line break there
    // would be a syntax error.
    return splitLines(
      await runMacScript(`${MAC_PASTEBOARD}ObjC.deepUnwrap(board.types).join("\\n")`),
    );
  },
  async readText(format) {
    // Finder names a file by a number, which says where it lies only when it is asked.
    const script =
      `${MAC_PASTEBOARD}function run([type]){const text=ObjC.unwrap(board.stringForType(type))||"";` +
      `if(!text.startsWith("file:///.file/id="))return text;` +
      `return ObjC.unwrap($.NSURL.URLWithString(text).filePathURL.absoluteString)||text}`;
    // The format goes in as an argument, which `run([type])` takes, so a quote in it can't break
    // the script's text.
    return (await runMacScript(script, [format])) ?? "";
  },
  async readImage() {
    const base64 = await runMacScript(
      `${MAC_PASTEBOARD}const image=$.NSImage.alloc.initWithPasteboard(board);` +
        "image.isNil()?'':ObjC.unwrap($.NSBitmapImageRep.imageRepWithData(image.TIFFRepresentation)" +
        ".representationUsingTypeProperties($.NSBitmapImageFileTypePNG,$()).base64EncodedStringWithOptions(0))",
    );
    // Output of nothing but a line break is truthy, and without the trim it would become an empty
    // buffer instead of no image.
    return base64?.trim() ? Buffer.from(base64, "base64") : undefined;
  },
};

/** Windows names its formats differently; files are offered as the list of addresses they are elsewhere. */
const windowsClipboard: ShellClipboard = {
  async formats() {
    const answer = await runPowerShell(
      "if(Get-Clipboard -Format FileDropList){'text/uri-list'};if(Get-Clipboard -Raw){'text/plain'}",
    );
    return splitLines(answer);
  },
  async readText(format) {
    // Any format but the list of files is answered with the plain text.
    const script =
      format === "text/uri-list"
        ? "Get-Clipboard -Format FileDropList|%{([Uri]$_.FullName).AbsoluteUri}"
        : "Get-Clipboard -Raw";
    return (await runPowerShell(script)) ?? "";
  },
  async readImage() {
    const base64 = await runPowerShell(
      "Add-Type -AssemblyName System.Windows.Forms;$image=[Windows.Forms.Clipboard]::GetImage();" +
        "if($image){$stream=New-Object IO.MemoryStream;" +
        "$image.Save($stream,[Drawing.Imaging.ImageFormat]::Png);[Convert]::ToBase64String($stream.ToArray())}",
    );
    return base64?.trim() ? Buffer.from(base64, "base64") : undefined;
  },
};

/**
 * Every platform other than macOS and Windows gets the Linux tools.
 */
export function createClipboard(platform = process.platform): ShellClipboard {
  if (platform === "darwin") return macClipboard;
  return platform === "win32" ? windowsClipboard : linuxClipboard;
}
