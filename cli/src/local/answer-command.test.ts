import assert from "node:assert/strict";
import { execSync } from "node:child_process";
import { test } from "node:test";
import { describeQuestion } from "./answer-command.ts";

test("the printed command reaches the program as it was meant, whatever the system's shell is", (t) => {
  const prefix = "the repository";
  const npm = {
    npm_command: "exec",
    npm_config_prefix: prefix,
    npm_config_local_prefix: prefix,
  };
  t.mock.property(process, "env", { ...process.env, ...npm });
  const values = { text: `5 > 3 & "100%" | ^x! $HOME \`id\` %PATH% it's \\back\nnew 你好` };
  const told = describeQuestion({
    args: ["some folder/x", "--conversation-id", "old", "--", "6 3", 'say "hi!" & bye'],
    locale: "en",
    runId: "new",
    conversationId: 'the "$5" & 100% talk',
    question: {
      requestId: "a:b",
      nodeName: "ask",
      title: "What?",
      params: [{ name: "text" }],
      defaultValues: values,
      createdAt: new Date(),
    },
    answers: [],
  });
  const [, command] = /\n {2}npx --prefix "the repository" orvanta (.*)$/.exec(told)!;
  const program = "console.log(JSON.stringify(process.argv.slice(1)))";
  const printed = execSync(`"${process.execPath}" -e "${program}" -- ${command}`, {
    encoding: "utf8",
  });
  const [run, folder, ...options] = JSON.parse(printed);
  const answers = JSON.parse(options.splice(7, 1)[0]);
  assert.deepEqual(
    [run, folder, ...options],
    [
      "run",
      "some folder/x",
      "--locale",
      "en",
      "--run-id",
      "new",
      "--conversation-id",
      'the "$5" & 100% talk',
      "--resolved-user-inputs-json",
      "--",
      "6 3",
      'say "hi!" & bye',
    ],
  );
  assert.deepEqual([answers[0].requestId, answers[0].values], ["a:b", values]);
});
