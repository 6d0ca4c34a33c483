/*
 * Runs `orvanta resolve-params` as a form would, with a JSON request on standard input, and checks
 * how the streams are shared out. The answer alone may appear on standard output, while failures
 * and whatever the project prints go to standard error.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { suite, test } from "node:test";
import {
  createProject,
  example,
  interrupt,
  orvanta,
  readResult,
  startOrvanta,
} from "../../orvanta-process.testing.ts";

/**
 * A valid request, of which the failing cases below each spoil one field.
 */
const request = {
  draftText: "",
  args: ["--tea", "black"],
  inputMode: "form",
  trigger: { kind: "param", paramName: "tea" },
};

suite("resolving parameters", { concurrency: true }, () => {
  test("the answer is all that standard output holds", async (t) => {
    const input = JSON.stringify(request);
    const tea = await orvanta(["resolve-params", example("tea-timer")], { input });
    assert.deepEqual([tea.exitCode, tea.stderr], [0, ""]);
    assert.deepEqual(JSON.parse(tea.stdout), {
      params: { seconds: { value: "6" }, milk: { visible: true } },
    });

    // The resolver prints before it answers. Its text has to move to standard error, or the caller
    // could not parse the output.
    const talkative = createProject(
      t,
      "",
      `resolveParams: ({ draftText }) => { console.log("thinking"); return { draftText }; }`,
    );
    const { stdout, stderr } = await orvanta(["resolve-params", talkative], { input });
    assert.deepEqual([stdout, stderr], ['{"draftText":""}\n', "thinking\n"]);
  });

  test("every failure is one marked line on standard error", async () => {
    // The cases fail at successive stages: text that is no JSON, an input mode that is neither
    // "form" nor "raw", a "param" trigger without its name, and last a well-formed request whose
    // value is refused.
    const cases: [input: string, message: RegExp][] = [
      ["", /JSON/],
      [JSON.stringify({ ...request, inputMode: "voice" }), /^resolve-params stdin must contain/],
      [JSON.stringify({ ...request, trigger: { kind: "param" } }), /^resolve-params stdin must/],
      [JSON.stringify({ ...request, args: ["--tea", "iced"] }), /^There is no iced tea\./],
    ];
    await Promise.all(
      cases.map(async ([input, message]) => {
        const { exitCode, stdout, stderr } = await orvanta(
          ["resolve-params", example("tea-timer")],
          { input },
        );
        // The dot matches no line break, so a second line or any text before the marker leaves
        // `failure` undefined, and the parsing below throws.
        const [, failure] = /^__ORVANTA_PARAM_ERROR__(.*)\n$/.exec(stderr) ?? [];
        assert.match(JSON.parse(failure!).message, message);
        assert.deepEqual([exitCode, stdout], [1, ""]);
      }),
    );
  });

  test("a resolver whose answer nobody wants any more ends without waiting for it", async (t) => {
    const slow = createProject(
      t,
      "",
      `resolveParams: () => { console.log("thinking"); return new Promise(() => setInterval(() => {}, 1000)); }`,
    );
    const child = startOrvanta(["resolve-params", slow], { input: JSON.stringify(request) });
    const result = readResult(child);
    // The resolver's "thinking" shows that it is at work. It is awaited here because standard
    // output is diverted.
    await once(child.stderr, "data");
    interrupt(child);
    // One that has to be forced ends with 130.
    assert.equal((await result).exitCode, 1);
  });
});
