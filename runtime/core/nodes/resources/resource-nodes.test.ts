import assert from "node:assert/strict";
import { describe, mock, test } from "node:test";
import { lateModules } from "../../../base/late-modules/index.ts";
import { guessMimeType } from "../../../stores/files/index.ts";
import type { WorkflowFileReference, WorkflowResolvedFile } from "../../../stores/files/types.ts";
import type { WorkflowLLMChatInput, WorkflowLLMProvider } from "../../../stores/models/types.ts";
import { runNode, runStreamNode } from "../../control-flow/index.ts";
import { runProgram } from "../../control-flow/run.testing.ts";
import {
  createFileInputNode,
  createLLMNode,
  createLLMStreamNode,
  createQuestionClassifierNode,
  matchesAcceptPattern,
} from "./index.ts";

/** Answers with the given pieces and remembers what it was asked. */
function createModel(...pieces: string[]) {
  // Shared by `chat` and `stream`, so requests of both kinds stand here in the order in which they
  // were made.
  const inputs: WorkflowLLMChatInput[] = [];
  const provider: WorkflowLLMProvider = {
    name: "model",
    async chat(input) {
      inputs.push(input);
      return { text: pieces.join("") };
    },
    async *stream(input) {
      inputs.push(input);
      // Yields the pieces one by one, so a streaming node has to join "Hel" and "lo" itself,
      // whereas `chat` returns them joined.
      for (const text of pieces) yield { type: "text-delta", text };
      yield { type: "finish", finishReason: "stop" };
    },
  };
  return { provider, inputs };
}

describe("model nodes", () => {
  test("ask with the run's own signal", async () => {
    const { provider, inputs } = createModel("Hel", "lo");
    // Already aborted, and returned by `mapInput` below: the nodes must put the run's signal in
    // its place, or the comparison inside the program fails.
    const foreign = AbortSignal.abort();
    const mapInput = (prompt: string) => ({ prompt, abortSignal: foreign });
    const { result, steps } = await runProgram(async (context) => {
      // The output mapping turns "Hello" into its length, which is the 5 in the expected data.
      const node = createLLMNode({ provider, mapInput, mapOutput: ({ text }) => text.length });
      const length = await runNode(node, "hi", context);
      const stream = createLLMStreamNode({ name: "writer", provider, mapInput });
      const { output } = await runStreamNode(stream, "hi", context);
      assert.ok(inputs.every((input) => input.abortSignal === context.abortSignal));
      return [length, output];
    });
    assert.deepEqual(result, { ok: true, data: [5, "Hello"] });
    // Chunk steps are left out, so the comparison covers the start and finish of the nodes and the
    // end of the run, whatever the number of chunks.
    assert.deepEqual(
      steps.filter((step) => !step.startsWith("chunk")),
      [
        "start llm",
        "finish llm success",
        "start llm-stream",
        "finish llm-stream success",
        "workflow_succeeded",
      ],
    );
  });

  test("run under the name that the run's bindings use", async () => {
    const { provider } = createModel("bound");
    // The lookup takes two hops: the node name "writer" is bound to the key "a", and "a" leads to
    // the provider. The node gets no provider of its own, so the answer "bound" proves that this
    // path was taken.
    const providers = { llmProviders: { a: provider }, llmProviderBindings: { writer: "a" } };
    const node = createLLMNode({ name: "writer", mapInput: () => ({}) });
    assert.deepEqual(await node.run("", { providers }), { text: "bound" });
  });
});

describe("question classifier", () => {
  // The padding around "plants" is deliberate: the prompt and the result below must both show the
  // trimmed name.
  const categories = [
    { name: " plants ", description: "What grows" },
    { name: "tools", description: "What digs" },
  ];
  const options = { categories, userDescription: "A gardener" };

  test("gives the category that the model names", async () => {
    const { provider, inputs } = createModel(" plants\n");
    // One setting that must win and one that must lose: the temperature replaces the node's 0,
    // while the prompt is overwritten by the node's own.
    const settings = { temperature: 0.2, prompt: "ignored" };
    const node = createQuestionClassifierNode({ ...options, provider, settings });
    const { signal: abortSignal } = new AbortController();
    assert.equal(await node.run(" Roses? ", { abortSignal }), "plants");
    assert.deepEqual(inputs, [
      {
        temperature: 0.2,
        maxOutputTokens: 50,
        system: "You are a strict question classifier.",
        prompt: [
          "Classify the question into exactly one allowed category.",
          "Return only the category name. Do not return JSON, markdown, explanations, or extra text.",
          "If no allowed category fits, return an empty string.",
          "",
          "User description:",
          "A gardener",
          "",
          "Allowed categories:",
          "1. plants: What grows",
          "2. tools: What digs",
          "",
          "Question:",
          "Roses?",
        ].join("\n"),
        abortSignal,
      },
    ]);
    // Differs from the category by case alone, which is enough to be no match.
    const { provider: vague } = createModel("Plants");
    assert.equal(
      await createQuestionClassifierNode({ ...options, provider: vague }).run("?", {}),
      "",
    );
  });

  test("lets a model that reasons come to its answer", async () => {
    const asked: WorkflowLLMChatInput[] = [];
    const provider: WorkflowLLMProvider = {
      ...createModel().provider,
      async chat(input) {
        asked.push(input);
        // Acts as a model that spends any limit before its first word: a limited request gets a
        // blank text and the reason "length", an unlimited one gets "tools".
        const isCut = input.maxOutputTokens !== undefined;
        return { text: isCut ? "\n" : "tools", finishReason: isCut ? "length" : "stop" };
      },
    };
    const ask = (settings: Record<string, unknown>) =>
      createQuestionClassifierNode({ ...options, provider, settings }).run("Spades?", {});
    assert.equal(await ask({ temperature: 1 }), "tools");
    // `splice(0)` also empties the list, so the count at the end covers just the requests of the
    // second call.
    const [first, second] = asked.splice(0);
    // Both requests must be equal but for the limit, so the temperature of 1 has to survive into
    // the second one.
    assert.deepEqual({ ...second, maxOutputTokens: 50 }, first);
    // With a limit set by the caller, the blank answer stands: the result is empty after a single
    // request.
    assert.equal(await ask({ maxOutputTokens: 9 }), "");
    assert.equal(asked.length, 1);
  });

  test("a wrong definition fails when the node is created", () => {
    // The third case repeats "plants" against the padded " plants " from above, so it fails only
    // if names are trimmed before they are compared.
    const cases: [Partial<typeof options>, string][] = [
      [{ categories: [] }, "Question classifier categories are required."],
      [
        { categories: [{ name: "a", description: " " }] },
        'Question classifier field "categories[0].description" is required.',
      ],
      [
        { categories: [...categories, { name: "plants", description: "Again" }] },
        'Question classifier category "plants" is duplicated.',
      ],
      [{ userDescription: "" }, 'Question classifier field "userDescription" is required.'],
    ];
    // Nothing is run here; the creation alone has to throw.
    for (const [change, message] of cases) {
      assert.throws(() => createQuestionClassifierNode({ ...options, ...change }), {
        type: "input_validation",
        nodeName: "question-classifier",
        message,
      });
    }
  });
});

describe("file input", () => {
  const photo = { id: "1", name: "Photo.PNG", mimeType: "image/png" } as WorkflowFileReference;
  const notes = { id: "2", name: "notes.txt", mimeType: "text/plain" } as WorkflowFileReference;
  // Hands each reference back as the resolved file, so the expected results can be the references
  // themselves.
  const files = { resolveFile: async (file: unknown) => file as WorkflowResolvedFile };

  test("resolves the files that it accepts", async (t) => {
    // Registered before the loader is replaced, so the original returns even when an assertion
    // fails; `lateModules` is shared by other code in the process.
    t.after(() => mock.restoreAll());
    // References come as they are; reading them from arguments is the file store's job.
    const parseWorkflowFileReferences = (references: WorkflowFileReference[]) => references;
    mock.method(lateModules, "files", () => ({ parseWorkflowFileReferences, guessMimeType }));

    // One node serves several checks: an empty list is fine and gives an empty list, while two
    // files break `multiple: false` although both are images.
    const images = createFileInputNode({ accept: ["image/*"], multiple: false });
    assert.deepEqual(await images.run([photo], { files }), [photo]);
    assert.deepEqual(await images.run([], { files }), []);
    await assert.rejects(images.run([photo, photo], { files }), {
      message: 'File input node "file-input" accepts only one file.',
      metadata: { count: 2 },
    });
    await assert.rejects(images.run([notes], { files }), {
      message: 'Workflow file "notes.txt" type "text/plain" is not accepted by "file-input".',
      metadata: { fileId: "2", mimeType: "text/plain", accept: ["image/*"] },
    });
    // As a browser on Windows names its type.
    const table = { ...notes, name: "a.CSV", mimeType: "application/vnd.ms-excel" };
    // The declared type matches just the second pattern. The first can be met only through the
    // file's name, so both ways of recognising a file are covered.
    for (const accept of ["text/csv", "application/vnd.ms-excel"]) {
      assert.deepEqual(await createFileInputNode({ accept: [accept] }).run([table], { files }), [
        table,
      ]);
    }
    // The context has no file store, which must give a clear input error.
    await assert.rejects(images.run([photo], {}), {
      type: "input_validation",
      message: "Workflow file input is used, but no workflow file store was configured.",
    });
  });

  // Each row becomes a test of its own. The photo is called "Photo.PNG", so ".png" must match
  // without regard to case. "png" has neither dot nor slash and matches nothing, and a blank
  // pattern must not count as "accept everything".
  for (const [pattern, accepted] of [
    [" IMAGE/* ", true],
    ["*/*", true],
    [".png", true],
    ["image/png", true],
    ["image/jpeg", false],
    ["png", false],
    [" ", false],
  ] as const) {
    test(`"${pattern}" ${accepted ? "accepts" : "refuses"} a PNG file`, () => {
      assert.equal(matchesAcceptPattern(photo, pattern), accepted);
    });
  }
});
