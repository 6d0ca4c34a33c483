/*
 * Checks which provider a node ends up with and how often its tokens are reported. A table of
 * cases runs resolveLLMProvider against one shared set of fake providers, whose names tell which
 * one was chosen. Separate tests cover the errors of getLLMProvider and the wrapper that reports
 * usage, for which the token module is replaced by a stub.
 */
import assert from "node:assert/strict";
import { describe, mock, test } from "node:test";
import { lateModules } from "../../base/late-modules/index.ts";
import {
  createLLMProviderRef,
  createTokenUsageReportingLLMProvider,
  getLLMProvider,
  resolveLLMProvider,
  type WorkflowLLMProvider,
  type WorkflowLLMProviderSource,
  type WorkflowLLMStreamChunk,
  type WorkflowProviderRegistry,
} from "./index.ts";

function createProvider(name: string): WorkflowLLMProvider {
  // Two finish chunks with different usage follow one with none, so a test can tell which of them
  // was reported.
  const answer: WorkflowLLMStreamChunk[] = [
    { type: "text-delta", text: name },
    { type: "finish" },
    { type: "finish", usage: { inputTokens: 1 } },
    { type: "finish", usage: { inputTokens: 2 } },
  ];
  return {
    name,
    chat: async () => ({ text: name, usage: { inputTokens: 1 } }),
    async *stream() {
      yield* answer;
    },
  };
}

const llmProviders = {
  a: createProvider("a"),
  b: createProvider("b"),
  "b::large": createProvider("b large"),
};
const own = createProvider("own");
const llm = createProvider("llm");
/**
 * Neither id is registered, so own is reached only by following two fallbacks in a row.
 */
const toOwn = createLLMProviderRef("missing", createLLMProviderRef("missing too", own));

describe("the provider of a node", () => {
  // Each case gives its title, what the run adds to the registry, the node's source and the name
  // expected. Where the default binding is "missing", the default id "b" is registered and still
  // passed over: a binding that finds nothing leads on to llm, not to the default id.
  const cases: [string, WorkflowProviderRegistry, WorkflowLLMProviderSource | undefined, string][] =
    [
      ["its own", {}, own, "own"],
      ["its binding before its own", { llmProviderBindings: { writer: " a " } }, own, "a"],
      [
        "the bound model",
        { llmProviderBindings: { writer: { providerId: " b ", modelId: " large " } } },
        own,
        "b large",
      ],
      [
        "the bound provider without that model",
        { llmProviderBindings: { writer: { providerId: "b", modelId: "small" } } },
        own,
        "b",
      ],
      ["a blank binding counts as none", { llmProviderBindings: { writer: " " } }, own, "own"],
      ["a registered id", {}, " a ", "a"],
      ["the run's default", { defaultLLMProviderId: " b " }, "default", "b"],
      [
        "a default binding before the default id",
        { defaultLLMProviderBinding: "missing", defaultLLMProviderId: "b", llm },
        " ",
        "llm",
      ],
      ["a function that gives none", { defaultLLMProviderId: "b" }, () => undefined, "b"],
      ["the run's default before a reference's fallback", { llm }, toOwn, "llm"],
      ["the fallback of a fallback", {}, toOwn, "own"],
    ];
  for (const [name, registry, source, expected] of cases) {
    test(name, () => {
      const providers = { llmProviders, ...registry };
      assert.equal(resolveLLMProvider(source, { providers }, "writer").name, expected);
    });
  }

  test("failures tell which node has none", () => {
    // The node has a source of its own, yet a binding that matches nothing is an error and does
    // not fall back to it.
    const bound = { llmProviderBindings: { writer: { providerId: "x", modelId: "y" } } };
    assert.throws(() => getLLMProvider({ providers: bound }, "writer", own), {
      type: "provider_call",
      message: 'LLM provider binding "x/y" for node "writer" was not found.',
      metadata: { providerId: "x", modelId: "y" },
    });
    assert.throws(() => getLLMProvider({}, "constructor", "toString"), {
      message:
        'LLM provider is required for node "constructor" but no provider could be resolved. Give it one: provider: workflow.createLLMProviderFromEnv().',
    });
    // A plain error from a source function is wrapped in one that names the node and kept as the
    // cause; a WorkflowError passes unchanged, as the binding case above shows.
    const broken = () => {
      throw new Error("no key");
    };
    assert.throws(() => getLLMProvider({}, "writer", broken), {
      message: 'LLM provider is required for node "writer" but could not be resolved.',
      safeCause: { name: "Error", message: "no key" },
    });
  });
});

test("each answer's tokens are reported once", async (t) => {
  const reports: unknown[] = [];
  const readTokenUsageReportInput = (usage: object, names: object) => ({ ...usage, ...names });
  t.after(() => mock.restoreAll());
  mock.method(lateModules, "tokenUsage", () => ({ readTokenUsageReportInput }));
  const tokenUsage = {
    enabled: true,
    display: true,
    report: async (input: unknown) => void reports.push(input),
    getRunUsage: () => assert.fail(),
  };
  const provider = createTokenUsageReportingLLMProvider(own, { tokenUsage }, "writer");
  const names = { nodeName: "writer", providerName: "own" };

  await provider.chat({});
  // Splicing empties the list, so the stream below starts counting from 0.
  assert.deepEqual(reports.splice(0), [{ inputTokens: 1, ...names }]);
  const seen: [string, number][] = [];
  // Notes how many reports exist as each chunk arrives. The usage of 1 is still unreported when
  // its own chunk comes and reported by the next; the usage of 2 adds no second report.
  for await (const chunk of provider.stream({})) seen.push([chunk.type, reports.length]);
  assert.deepEqual(seen, [
    ["text-delta", 0],
    ["finish", 0],
    ["finish", 0],
    ["finish", 1],
  ]);
  assert.deepEqual(reports, [{ inputTokens: 1, ...names }]);
});
