import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import type { WorkflowStructureValue } from "orvanta";
import {
  maskSecretValue,
  redactSecretSource,
  summarizeFunctionSource,
  summarizeStructureValue,
  trimDiagramText,
} from "./index.ts";

initI18n({ preference: "en" });

test("a function stands in one line, without the parentheses of a plain list", () => {
  const sources = {
    "(day)  =>\n  day.length": "day => day.length",
    "(a, b) => a": "a, b => a",
    "x=>x": "x => x",
    "() => starts": "() => starts",
    "async (x) => x": "async (x) => x",
    "(x = (1)) => x": "(x = (1)) => x",
    "run(input) { return (x) => x }": "run(input) { return (x) => x }",
  };
  for (const [source, line] of Object.entries(sources)) {
    assert.equal(summarizeFunctionSource(source, 58), line);
  }
});

test("a long text is cut, and its secrets before that", () => {
  assert.equal(trimDiagramText("a".repeat(42), 42), "a".repeat(42));
  assert.equal(trimDiagramText("a".repeat(43), 42), `${"a".repeat(41)}...`);
  assert.equal(trimDiagramText(`connect("sk-${"a".repeat(80)}")`, 38), 'connect("******")');
  assert.equal(trimDiagramText(`{ password: "${"a".repeat(80)}" }`, 30), '{ password: "******" }');
});

test("values in a few words", () => {
  const literal = (value: string) => ({ kind: "literal", value }) as const;
  const object = (value: Record<string, WorkflowStructureValue>) =>
    ({ kind: "object", value }) as const;
  const fields = { a: literal("1"), b: literal("2"), c: literal("3"), d: literal("4") };
  const cases: [WorkflowStructureValue, string][] = [
    [object(fields), "a, b, c..."],
    [object({ ...fields, system: literal("Be kind.") }), "system: Be kind."],
    [object({ "...1": { kind: "expression", source: "rest" } }), "Object"],
    [{ kind: "array", value: [literal("1"), literal("2")] }, "2 items"],
    [{ kind: "variable", name: "days" }, "days"],
    [{ kind: "variable", name: "days", resolved: literal("monday") }, "monday"],
    [{ kind: "variable", name: "apiKey", resolved: literal("abcdefghi") }, "abc...hi"],
  ];
  for (const [value, text] of cases) assert.equal(summarizeStructureValue(value, 58), text);
});

test("keys and passwords are masked wherever a source holds them", () => {
  const sources = {
    "{ apiKey: 'it\\'s' }": "{ apiKey: '******' }",
    '{ "x-api-key": "a", b: "c" }': '{ "x-api-key": "******", b: "c" }',
    "accessToken = `a`": "accessToken = `******`",
    'OPENAI_API_KEY = process.env.KEY ?? "a"': 'OPENAI_API_KEY = process.env.KEY ?? "******"',
    'apiKey: getEnv("KEY") ?? "a", b: "c"': 'apiKey: getEnv("KEY") ?? "******", b: "c"',
    'password: isTest ? "a" : "b"': 'password: isTest ? "******" : "******"',
    "authorization: `Bearer ${key}`": "authorization: `******`",
    "send('Bearer abcdefgh.ijk')": "send('Bearer ******')",
    'headers.set("Authorization", "Basic a")': 'headers.set("Authorization", "******")',
    "connect('mongodb://ada:a@host/db')": "connect('mongodb://ada:******@host/db')",
    "fetch('https://host/?page=1&key=a#top')": "fetch('https://host/?page=1&key=******#top')",
    "fetch(`https://host/?token=a&user=${user}`)":
      "fetch(`https://host/?token=******&user=${user}`)",
    "fetch(`https://host/?access_token=${token}`)": "fetch(`https://host/?access_token=${token}`)",
    "{ pwd: 'a', auth: 'b', 'Cookie': 'c' }":
      "{ pwd: '******', auth: '******', 'Cookie': '******' }",
    "{ author: 'a', cookieName: 'b' }": "{ author: 'a', cookieName: 'b' }",
    "connect('ghp_0123456789')": "connect('******')",
    "connect('xoxb-0123456789')": "connect('******')",
    [`a ${"e".repeat(20)}.${"y".repeat(20)}.${"J".repeat(10)} b`]: "a ****** b",
    'if (token === "end") return "task-description-of-today"':
      'if (token === "end") return "task-description-of-today"',
  };
  for (const [source, text] of Object.entries(sources)) {
    assert.equal(redactSecretSource(source), text);
  }
  assert.deepEqual(["12345678", "123456789", 5, true].map(maskSecretValue), [
    "******",
    "123...89",
    "******",
    "******",
  ]);
});

test("a long source without an end of its secret is read at once", () => {
  const start = process.cpuUsage();
  redactSecretSource(`token = "${"a\\b-".repeat(100_000)}`);
  redactSecretSource("secret ".repeat(50_000));
  redactSecretSource("apikey".repeat(20_000));
  redactSecretSource("a-".repeat(50_000));
  redactSecretSource("://a:".repeat(50_000));
  redactSecretSource("?a-".repeat(50_000));
  redactSecretSource("auth ".repeat(50_000));
  assert.ok(process.cpuUsage(start).user < 1_000_000);
});
