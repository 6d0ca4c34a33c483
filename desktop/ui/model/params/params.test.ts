/*
 * Checks the parameter helpers through their index, following a value from typed text to
 * arguments, on to form values and back. Most tables pair an input with the exact result, and the
 * loops over the texts and message cases register one test per row, so a failure names its input.
 * PARAMS is shared by the argument, form, resolver and file tests and is read, not changed; the
 * others declare their own small lists. The round trips matter most: a value that a form shows
 * must survive being sent as arguments and read again.
 */
import assert from "node:assert/strict";
import { describe, test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowParamStatePatch } from "orvanta";
import {
  applyResolvedParamValuePatches,
  applyResolvedParamValuePatchesToArgs,
  argsToFormValues,
  argsToText,
  canFormHoldArgs,
  clearConversationComposerFormValues,
  formatFileSize,
  formValuesToArgs,
  mergeFileReferences,
  parseArgs,
  parseFileParamReferences,
  parseSubmittedValues,
  readConversationMessageText,
  readMessageTextFromArgs,
  replaceFileParamArgs,
  resolveParamDefinition,
  restoreConversationParamValues,
  serializeFileParamReferences,
  validateDateParamValue,
  validateDateParamValues,
  type DateParamControl,
} from "./index.ts";

// The date tests compare with English sentences, so the language is fixed before they run.
initI18n({ preference: "en" });

/**
 * The order counts. The two positionals stand apart, city first and street second, and the file
 * test takes the last entry as its file parameter. One boolean is on by default and one is not,
 * because only the first must be told "false".
 */
const PARAMS: WorkflowParamDefinition[] = [
  { name: "city", type: "positional" },
  { name: "days", flag: "--days", shortFlag: "-d", type: "number" },
  { name: "sun", flag: "--sun", type: "boolean", defaultValue: "true" },
  { name: "rain", flag: "--rain", type: "boolean" },
  { name: "tags", flag: "--tags", multiple: true, defaultValue: "warm" },
  { name: "street", type: "positional" },
  { name: "files", flag: "--files", type: "file" },
];

describe("argument text", () => {
  // A backslash escapes a blank or a quote, but stays before a letter, before another backslash
  // outside quotes and at the end, so Windows paths survive. An open quote runs to the end of the
  // text, and a pair of quotes with nothing inside is an empty argument.
  const texts: [text: string, args: string[]][] = [
    [String.raw`a\ b 'it\'s' ab"c d"e`, ["a b", "it's", "abc de"]],
    [`one '' "two  three`, ["one", "", "two  three"]],
    ["  \t\u3000\n ", []],
    [
      'C:\\data\\a.csv \\\\pc\\x "C:\\my files" end\\',
      ["C:\\data\\a.csv", "\\\\pc\\x", "C:\\my files", "end\\"],
    ],
  ];
  for (const [text, args] of texts) {
    test(`reads ${JSON.stringify(text)}`, () => assert.deepEqual(parseArgs(text), args));
  }

  test("what is written reads back the same", () => {
    const args = ["plain", "", "two words", `a "b" 'c' \\d`, "--flag", "line\nbreak"];
    // The empty argument needs its quotes, or it would vanish when the text is read again.
    assert.equal(argsToText(args.slice(0, 3)), 'plain "" "two words"');
    assert.deepEqual(parseArgs(argsToText(args)), args);
  });
});

describe("form values and arguments", () => {
  test("positional values come last, and what a run takes by itself is left out", () => {
    // The blanks around Rome go. "--sun false" is sent because sun is on by default, while the
    // false of rain says nothing new and is left out.
    const values = { city: " Rome ", days: "3", sun: "false", rain: "false" };
    assert.deepEqual(formValuesToArgs(PARAMS, values), ["--days", "3", "--sun", "false", "Rome"]);
    // A bare --rain would stand right before the city named "true", which could be read as the
    // flag's value. The flag's own "true" is therefore written out, and the second one is the
    // city.
    assert.deepEqual(formValuesToArgs(PARAMS, { rain: "true", city: "true" }), [
      "--rain",
      "true",
      "true",
    ]);
    // Here another flag follows --rain, so it stays bare. The city is absent but street has a
    // value, so an empty text holds the first place.
    assert.deepEqual(formValuesToArgs(PARAMS, { tags: "old", rain: "true", street: "Via" }), [
      "--rain",
      "--tags",
      '["old"]',
      "",
      "Via",
    ]);
  });

  test("an empty positional value keeps the next one out of its place", () => {
    const values = { city: "", street: "Via" };
    const { city, street } = argsToFormValues(PARAMS, formValuesToArgs(PARAMS, values));
    assert.deepEqual({ city, street }, values);
  });

  test("a value that was emptied doesn't come back as its default", () => {
    // The defaults differ in whether emptying them must be told. "Ada", the list with "owl" and
    // "Lima" would come back if nothing were sent; the blank default, the number and the empty
    // list send nothing when emptied.
    const params: WorkflowParamDefinition[] = [
      { name: "to", flag: "--to", defaultValue: "Ada" },
      { name: "from", flag: "--from", defaultValue: " " },
      { name: "cards", flag: "--cards", type: "number", defaultValue: "7" },
      { name: "stamps", flag: "--stamps", control: "checkboxes", defaultValue: '["owl"]' },
      { name: "extras", flag: "--extras", multiple: true, defaultValue: " [ ] " },
      { name: "land", type: "positional", defaultValue: "Peru" },
      { name: "town", type: "positional", defaultValue: "Lima" },
    ];
    // In the last row only town is given, so land is filled with its default "Peru" to keep
    // "Cusco" in second place.
    const cases: [values: Record<string, string>, args: string[]][] = [
      [{}, []],
      [{ to: " ", from: "", cards: "", extras: "" }, ["--to", ""]],
      [{ stamps: "", land: "Peru", town: "" }, ["--stamps", "", "Peru", ""]],
      [{ town: "Cusco" }, ["Peru", "Cusco"]],
    ];
    for (const [values, args] of cases) {
      assert.deepEqual(formValuesToArgs(params, values), args);
      const { to, town } = argsToFormValues(params, parseArgs(argsToText(args)));
      // An emptied "to" must read back as empty, and one that was not given as "Ada".
      assert.deepEqual([to, town], [values.to?.trim() ?? "Ada", values.town ?? "Lima"]);
    }
  });

  test("a default keeps its blanks, and a pasted table the empty cell that it begins with", () => {
    const params: WorkflowParamDefinition[] = [
      { name: "prompt", flag: "--prompt", defaultValue: "\nWrite a poem.\n" },
      { name: "table", flag: "--table" },
    ];
    // This holds only because a value equal to its default is sent untrimmed. Trimmed, the prompt
    // would come back without its line breaks and differ from what the form shows.
    assert.equal(canFormHoldArgs(params, []), true);
    // For the table, the cut at the start ends with the first line break, so the tab before "Jan"
    // stays as the empty cell. The line break at the end goes.
    const values = { prompt: "\nWrite a poem.\n", table: "\n\tJan\nRain\t12\n" };
    assert.deepEqual(formValuesToArgs(params, values), [
      ...["--prompt", "\nWrite a poem.\n"],
      ...["--table", "\tJan\nRain\t12"],
    ]);
  });

  // "--rain false" is held although it is not sent again, since booleans are compared by whether
  // they are "true". " Via" is not held: the form would send it trimmed, as "Via".
  const texts: [text: string, canHold: boolean][] = [
    ["", true],
    ["-d 3 Rome --rain false --sun false", true],
    ["--odd x Rome", false],
    ['--tags ""', true],
    ['--tags " "', true],
    ['Rome " Via"', false],
  ];
  for (const [text, canHold] of texts) {
    test(`a form ${canHold ? "says" : "can't say"} ${text || "nothing"}`, () =>
      assert.equal(canFormHoldArgs(PARAMS, parseArgs(text)), canHold));
  }

  test("a flag takes whatever follows it, and what nobody asked for is ignored", () => {
    // -d takes "--rain" as its value, so rain keeps its empty default. The object in the list is
    // dropped, and "x" finds no third positional to fill.
    const args = [
      "Rome",
      "-d",
      "--rain",
      "--sun",
      "false",
      "--tags",
      '[1,true,{"a":1}]',
      "Via",
      "x",
    ];
    assert.deepEqual(argsToFormValues(PARAMS, args), {
      city: "Rome",
      days: "--rain",
      sun: "false",
      rain: "",
      tags: '["1","true"]',
      street: "Via",
      files: "",
    });
    assert.equal(argsToFormValues(PARAMS, []).tags, '["warm"]');
    // Of a repeated flag the later number wins, while lists and files add up. The tags begin from
    // nothing and not from the default, so "warm" is not among them.
    const { days, tags, files } = argsToFormValues(
      PARAMS,
      parseArgs(`-d 1 --tags a --files a.csv -d 2 --tags '["b"]' --files b.csv`),
    );
    assert.deepEqual([days, tags, files], ["2", '["a","b"]', '["a.csv","b.csv"]']);
  });
});

test("a resolver changes its own values and leaves the user's other arguments alone", () => {
  const values = { city: "Rome", days: "3", tags: "", street: "Via" };
  // The city patch equals the present value and so does not count as a change. A null empties the
  // street, and the name without a parameter is ignored.
  const patches = {
    city: { value: "Rome" },
    days: { value: "7" },
    street: { value: null },
    tags: { value: ["a"] },
    unknown: { value: "x" },
  };
  const result = applyResolvedParamValuePatches(PARAMS, values, patches);
  assert.deepEqual([...result.changedNames], ["days", "street", "tags"]);
  assert.deepEqual(result.values, { city: "Rome", days: "7", tags: '["a"]', street: "" });

  // The repeated -d goes while the --sun behind it stays, and so does the undeclared --mine. The
  // street is emptied in its place, and tags, which nobody typed, are added at the end.
  const typed = ["--days", "-5", "Rome", "Via", "--mine", "-d", "--sun"];
  assert.deepEqual(
    applyResolvedParamValuePatchesToArgs(PARAMS, typed, result.values, result.changedNames),
    ["--days", "7", "Rome", "", "--mine", "--sun", "--tags", '["a"]'],
  );
  const replaceBoth = (changes: Record<string, string>) =>
    applyResolvedParamValuePatchesToArgs(
      PARAMS,
      ["Rome", "Via"],
      changes,
      new Set(["city", "street"]),
    );
  // With both emptied nothing is left, but a new street needs an empty text before it to stay
  // second.
  assert.deepEqual([replaceBoth({}), replaceBoth({ street: "Corso" })], [[], ["", "Corso"]]);

  // A program may as well give the number itself, and options as plain texts.
  const plain = { days: { value: 7, resolvedOptions: ["7", { value: 8, label: "Eight" }] } };
  // The cast is needed because these plain numbers and texts do not fit the declared type of a
  // patch.
  const { days } = plain as unknown as Record<string, WorkflowParamStatePatch>;
  assert.equal(applyResolvedParamValuePatches(PARAMS, values, { days: days! }).values["days"], "7");
  assert.deepEqual(resolveParamDefinition({ name: "days" }, days).options, [
    { value: "7" },
    { value: "8", label: "Eight" },
  ]);

  // Patches that change nothing must return the very same object, so a caller can tell by
  // reference that there is nothing to update.
  const same = applyResolvedParamValuePatches(PARAMS, result.values, patches);
  assert.deepEqual([same.changed, same.values === result.values], [false, true]);
});

test("only managed files are files, and they stand behind all other arguments", () => {
  // Name, size and kind are missing on purpose: they are filled in as the id, 0 and "image". The
  // text "now" is no date, yet createdAt is kept as it was written.
  const file = { id: "wf_1", mimeType: "image/png", storage: "local", createdAt: "now" };
  const [image, ...others] = parseFileParamReferences(
    JSON.stringify([file, { ...file, storage: "path" }, { ...file, id: 5 }]),
  );
  assert.deepEqual(image, { ...file, name: "wf_1", size: 0, kind: "image" });
  assert.deepEqual(others, []);

  const [files] = [PARAMS.at(-1)!];
  const renamed = { ...image!, name: "b" };
  assert.deepEqual(mergeFileReferences([image!], [renamed]), [renamed]);
  // The old flag goes together with its value, and the new pair is put behind "hello".
  const args = replaceFileParamArgs(["--files", "[]", "hello"], files, [renamed]);
  assert.deepEqual(args, ["hello", "--files", serializeFileParamReferences([renamed])]);
  assert.deepEqual(replaceFileParamArgs(args, files, []), ["hello"]);
});

test("file sizes", () => {
  // 1024 KB already turns into 1.0 MB, and there is no larger unit, so 5e9 bytes stay in
  // megabytes.
  const sizes = [-1, NaN, 1023, 1024, 1536, 1048576, 5e9].map(formatFileSize);
  assert.deepEqual(sizes, ["0 B", "0 B", "1023 B", "1.0 KB", "1.5 KB", "1.0 MB", "4768.4 MB"]);
});

describe("days and times", () => {
  // A row without a third item is valid, and the check must return undefined for it. Refused are
  // days that don't exist, the year 0 and signed long years; a range may begin and end on the same
  // day.
  const texts: [DateParamControl, string, string?][] = [
    ["date", "2024-02-29"],
    ["date", "0001-01-01"],
    ["date", "2023-02-29", "Date format must be YYYY-MM-DD"],
    ["date", "0000-01-01", "Date format must be YYYY-MM-DD"],
    ["date", " 2024-01-01", "Date format must be YYYY-MM-DD"],
    ["date", "+012024-01-01", "Date format must be YYYY-MM-DD"],
    ["time", "23:59:59"],
    ["time", "24:00:00", "Time format must be HH:mm:ss"],
    ["datetime", "2024-01-01T00:00:00"],
    ["datetime", "2024-01-01 00:00:00", "Datetime format must be YYYY-MM-DDTHH:mm:ss"],
    ["date-range", "2024-01-01/2024-01-01"],
    ["date-range", "2024-01-01", "Date range format must be YYYY-MM-DD/YYYY-MM-DD"],
    ["date-range", "2024-01-02/2024-01-01", "The end date cannot be earlier than the start date"],
  ];
  for (const [control, text, message] of texts) {
    test(`${control} ${text}`, () => assert.equal(validateDateParamValue(control, text), message));
  }

  test("a hidden parameter is not looked at", () => {
    // The blank label gives way to the name in the error. "at" is required and empty too, but its
    // state hides it, so it yields no error.
    const params: WorkflowParamDefinition[] = [
      { name: "from", label: " ", control: "date", required: true },
      { name: "at", control: "time", required: true },
    ];
    assert.deepEqual(validateDateParamValues(params, {}, { at: { visible: false } }), [
      { name: "from", label: "from", error: "This field is required" },
    ]);
  });
});

describe("the message of a conversation", () => {
  // "message" is chosen over "prompt", although that is declared first, because the known names
  // are tried in their own order.
  const named: WorkflowParamDefinition[] = [
    { name: "prompt", type: "positional" },
    { name: "message", flag: "--say", shortFlag: "-s" },
    { name: "loud", flag: "--loud", type: "boolean" },
    { name: "mood", panel: "quick", defaultValue: "calm" },
    { name: "photo", type: "file" },
  ];
  const positional = [named[0]!, named[2]!];
  // Text behind a message flag keeps its blanks; a loose argument is trimmed. In the second row
  // the message has a flag of its own, so the loose "Hi" is not taken for it. In the third, the
  // blank value is skipped together with its flag.
  const cases: [WorkflowParamDefinition[], string[], string][] = [
    [named, ["--loud", "-s", " Hi "], " Hi "],
    [named, ["Hi"], ""],
    [positional, ["--message", " ", "Hi"], "Hi"],
    [positional, ["--loud", "--odd", " Hi "], "Hi"],
    [[], ["Hi"], "Hi"],
    [[], [], ""],
  ];
  for (const [params, args, message] of cases) {
    test(`${params.length} parameters and ${JSON.stringify(args)}`, () =>
      assert.equal(readMessageTextFromArgs(params, args), message));
  }

  test("a form says what it holds, raw input what was typed", () => {
    // The form answers with its empty message and does not fall back on the typed text. Raw input
    // finds no message flag and takes the trimmed text.
    const read = (mode: "form" | "raw") =>
      readConversationMessageText(named, mode, { message: "" }, " typed ", ["typed"]);
    assert.deepEqual([read("form"), read("raw")], ["", "typed"]);
  });

  test("the one text that is asked for is the message; without any parameter, it is all that was typed", () => {
    const topic = { name: "topic", flag: "--topic" };
    // "input" is a known message name, but it sits in the quick panel. Without it and the file,
    // topic is the one main text left, so it wins.
    const params = [{ name: "input", panel: "quick" } as const, topic, named[4]!];
    const values = { topic: " My week ", photo: "[1]", input: "calm" };
    assert.equal(readConversationMessageText(params, "form", values, "", []), "My week");
    const table = { topic: "\n\tJan\tFeb\nRent\t1\t2\n" };
    assert.equal(
      readConversationMessageText(params, "form", table, "", []),
      "\tJan\tFeb\nRent\t1\t2",
    );
    const cleared = { topic: "", photo: "", input: "calm" };
    assert.deepEqual(clearConversationComposerFormValues(params, values), cleared);
    // --topic is no common message flag; it is recognised because the flags of the chosen
    // parameter are searched as well.
    const typed = ["--topic", "My week"];
    assert.equal(readConversationMessageText(params, "raw", {}, "", typed), "My week");
    assert.equal(
      readConversationMessageText([], "raw", {}, 'My "week"', ["My", "week"]),
      'My "week"',
    );
  });

  test("after sending, the choices stay and the conversation remembers them", () => {
    const values = { message: "Hi", photo: "[1]", mood: "wild" };
    const cleared = { message: "", photo: "", mood: "wild" };
    assert.deepEqual(clearConversationComposerFormValues(named, values), cleared);
    assert.equal(restoreConversationParamValues(named, values, { mood: "odd" }).mood, "odd");
    // With nothing remembered, the mood goes back to its default "calm" and does not keep the
    // current "wild".
    assert.equal(restoreConversationParamValues(named, values, {}).mood, "calm");
  });
});

test("an answer has the types of its parameters, and what can't be read stays as it was written", () => {
  const list = '["a",2,true,{}]';
  // The long number stays text because it is beyond the integers that a JavaScript number holds
  // exactly. An undefined result means that the name is left out of the answer, unlike null, which
  // is a value that was read.
  const cases: [Partial<WorkflowParamDefinition>, string, unknown][] = [
    [{ type: "number" }, " 12 ", 12],
    [{ type: "number" }, "0x10", 16],
    [{ type: "number" }, "abc", "abc"],
    [{ type: "number" }, "6222021234567890123", "6222021234567890123"],
    [{ type: "number" }, " ", undefined],
    [{ type: "boolean" }, "", false],
    [{ type: "boolean" }, "true", true],
    [{ multiple: true }, list, ["a", "2", "true"]],
    [{ control: "checkboxes" }, "x", ["x"]],
    [{ format: "json" }, "null", null],
    [{ format: "json" }, "{", "{"],
    [{}, " a ", " a "],
  ];
  for (const [param, text, value] of cases) {
    // "other" has no parameter, so it must not show up in the answer.
    const answer = parseSubmittedValues([{ name: "p", ...param }], { p: text, other: "1" });
    assert.deepEqual(answer, value === undefined ? {} : { p: value });
  }
});
