/*
 * Runs the example projects through the command line and checks what a user would read, so that a
 * change to an example or to the tool shows up here. Most tests start one process and compare its
 * output. Those that ask something back use a terminal: they read the command printed on the
 * screen and type it in to go on. These need a shell and are given `hasShell` as their condition.
 */
import assert from "node:assert/strict";
import { execFile } from "node:child_process";
import { readFileSync } from "node:fs";
import path from "node:path";
import { suite, test } from "node:test";
import { promisify } from "node:util";
import {
  createFolder,
  example,
  hasShell,
  orvanta,
  typeInTerminal,
} from "./orvanta-process.testing.ts";

// The tests overlap in time, so none may rely on what another has written.
suite("the examples do what they promise", { concurrency: true }, () => {
  test("hailstones fall", async () => {
    const { stdout, exitCode } = await orvanta(["run", example("hailstones"), "--numbers", "6 3"]);
    // One bar for each number: 6, 3, 10, 5, 16, 8, 4, 2, 1 makes nine, and starting from 3 makes
    // eight. Both pass 16.
    assert.deepEqual(
      [stdout, exitCode],
      ["   6 ▃▂▄▃▅▄▃▂▁ highest 16\n   3 ▂▄▃▅▄▃▂▁ highest 16\n", 0],
    );
    const wrong = await orvanta(["run", example("hailstones"), "--numbers", "six"]);
    // The quotes are expected with a backslash before them, as they stand in the output.
    assert.match(wrong.stderr, /\\"six\\" is no whole number/);
  });

  test("the treasure is found by running the printed commands", hasShell, async () => {
    let { screen } = await typeInTerminal(`orvanta run ${example("treasure")}`);
    assert.match(screen, /Where do you go\?\n {2}way: cave \| lighthouse\n/);
    // Each round types the command that the screen before has printed. The second pattern ends
    // with the output, so nothing more is asked after the gold.
    for (const end of [/way: open \| leave/, /The chest is full of gold.*\n$/]) {
      ({ screen } = await typeInTerminal(readPrintedCommand(screen)));
      assert.match(screen, end);
    }
  });

  test("a postcard is written only with permission", hasShell, async (t) => {
    const cwd = createFolder(t);
    // The space and the `&` mean something to a shell, so the printed command has to quote them
    // again for the name to reach the postcard whole.
    const line = `orvanta run ${example("postcard")} -- --to "Grace & Co"`;
    const { screen } = await typeInTerminal(line, { cwd });
    assert.match(screen, /May this tool act\? write-file\(/);
    // The question alone must not have written anything yet.
    assert.throws(() => readFileSync(path.join(cwd, "postcard.txt")), { code: "ENOENT" });

    const allowed = await typeInTerminal(readPrintedCommand(screen), { cwd });
    assert.match(allowed.screen, /Posted: postcard\.txt\n$/);
    assert.match(readFileSync(path.join(cwd, "postcard.txt"), "utf8"), /^Dear Grace & Co,/);
  });
  // The first line that is indented by two spaces and starts with `orvanta run`; without one, the
  // test fails here. Both users call it after an `await`, when it has long been defined.
  const readPrintedCommand = (screen: string) => /^ {2}(orvanta run .*)$/m.exec(screen)![1]!;

  test("everything for breakfast is on the stove at once", async () => {
    const { stdout } = await orvanta(["run", example("breakfast")]);
    assert.match(stdout, /^Toast.*\nAn egg.*\nPorridge.*\nBreakfast is ready/);
  });

  test("a suitcase holds what its journey needs", async () => {
    const journey = ["--place", "city", "--nights", "1"];
    const { stdout } = await orvanta(["run", example("suitcase"), ...journey]);
    assert.equal(stdout, "- 2 pairs of socks\n- an umbrella\n- room for what you buy\n");
  });

  test("an invitation fits into a calendar", async () => {
    const form = [
      "--begins",
      "2027-12-31T22:30:00",
      "--hours",
      "3",
      "--bring",
      '["a cake","a song"]',
    ];
    // What follows `--` belongs to the form of the workflow. Three hours from 22:30 end at 01:30,
    // which takes the end across midnight, month and year.
    const { stdout } = await orvanta(["run", example("invitation"), "--", ...form]);
    assert.match(stdout, /on 2027-12-31 at 22:30!\nPlease bring a cake and a song\.\n/);
    assert.match(stdout, /\nDTSTART:20271231T223000\nDTEND:20280101T013000\n/);
  });

  test("the rubber duck remembers its conversations", async () => {
    // The id goes before `--`, as it is meant for the command line, and the message after it, for
    // the workflow.
    const tell = async (conversation: string, message: string) => {
      const args = ["--conversation-id", conversation, "--", "--message", message];
      return (await orvanta(["run", example("rubber-duck"), ...args])).stdout;
    };
    // The order matters: the second message to "bug" gets the next question, while "other" starts
    // with the first one again.
    assert.match(await tell("bug", "It crashes."), /expect to happen/);
    assert.match(await tell("bug", "A window."), /happens instead/);
    assert.match(await tell("other", "It is slow."), /expect to happen/);
  });

  test("tea that takes longer than its guest waits is a time-out", async () => {
    const program = path.join(example("tea-timer"), "in-a-hurry.ts");
    // Rejects on any exit code but 0, so the program has to report the time-out and still end
    // well.
    const { stdout } = await promisify(execFile)(process.execPath, [program]);
    assert.match(stdout, /\ntimed_out: .*2000ms\.\n$/);
  });
});
