/** `npm run server`: the stand-in for people. */
import { parseArgs } from "node:util";
import { FEED_FAULTS, startBuiltinFeed } from "../builtin-projects/index.ts";
import { OWNER } from "./accounts.ts";
import { startServer } from "./index.ts";
import { STAND_IN_MODELS } from "./models/stand-in.ts";
import { createStepDelays, SERVER_STEPS } from "./projects/server-steps.ts";

/**
 * In bytes, 1,048,576. The feed below gets 8 of them as extra and sends one a second, so a
 * download takes about eight seconds.
 */
const MEBIBYTE = 1024 * 1024;

/**
 * `parseArgs` yields text here, so numbers are converted where they are used. It also throws on an
 * unknown option, and as this stands before the `try`, that error ends the program directly. The
 * default for `key-minutes` is 129,600, which is 90 days.
 */
const { values } = parseArgs({
  options: {
    port: { type: "string", default: "4747" },
    /** The account's key. */
    key: { type: "string", default: "stand-in" },
    /** Of every account. */
    password: { type: "string", default: "stand-in" },
    /** How long a sign-in lasts. */
    "key-minutes": { type: "string", default: String(90 * 24 * 60) },
    /** Where files and values outlive the server. */
    data: { type: "string" },
    /** How long it takes for each step from an uploaded package to a version. */
    "step-seconds": { type: "string", default: "0" },
    /** The step that fails. */
    "failing-step": { type: "string" },
  },
});

// Both servers start in here, as either may find its port taken. The feed takes the port after the
// server's: 4747 leads to 4748. With `--port 0` the `&&` keeps the 0, so each gets any free port
// instead of the feed asking for port 1.
try {
  const { password } = values;
  // Without `--data` this passes undefined, and the server falls back on a temporary folder that
  // its `close` removes.
  const { url, env, close } = await startServer({
    port: Number(values.port),
    apiKey: values.key,
    password,
    keyLifetimeMs: Number(values["key-minutes"]) * 60_000,
    dataDir: values.data,
    beforeStep: createStepDelays({
      stepSeconds: Number(values["step-seconds"]),
      failingStep: values["failing-step"],
    }),
  });
  // Slow enough to be watched, paused and cancelled.
  const feed = await startBuiltinFeed({
    port: Number(values.port) && Number(values.port) + 1,
    extraBytes: 8 * MEBIBYTE,
    bytesPerSecond: MEBIBYTE,
  });
  // Handling the signals gives `close` the chance to remove the temporary folder. `once` takes its
  // listener away after the first signal, so pressing Ctrl+C a second time ends a process that is
  // slow to close.
  for (const signal of ["SIGINT", "SIGTERM"]) {
    process.once(signal, () => Promise.all([close(), feed.close()]));
  }

  const account = Object.entries(env).map(([name, value]) => `  ${name}=${value}`);
  // Printed only when both servers listen, with the addresses they really got, so it is right for
  // `--port 0` too. The doubled backslashes leave one in the output, which the shell needs before
  // quotes within quotes. `slice(1)` skips the first feed fault and the first model, so the order
  // of those two lists matters to this text.
  console.log(`A stand-in for the Orvanta Server and for vendors of models listens at ${url}

These lines in a project's .env make it the server that you are signed in to:
${account.join("\n")}

This signs the command-line tool in:
  npx orvanta workspace login --server ${url}

This line in the repository's .env gives it to the application. Sign in there as ${OWNER}, with the
password "${password}"; any other e-mail address is an account of its own:
  ORVANTA_DESKTOP_DEFAULT_SERVER_URL=${url}

With --step-seconds 3 the way of a package to a version can be watched, and with --failing-step
one of its steps fails: ${SERVER_STEPS.join(", ")}.

This answers the link by which another account joins a project:
  curl -X POST -H "Authorization: Bearer ${values.key}" -d "{}" ${url}/api/workflows/PROJECT-ID/invitations

This lets single endpoints hold back their answers, break them off or refuse, and "{}" ends that.
With "gateway 401" or "gateway 503" the page of a gateway before the server comes in place of an answer:
  curl -d "{\\"GET /api/workflows\\": \\"hold\\", \\"GET /api/auth/me\\": \\"break\\", \\"POST /api/workflows\\": 502}" ${url}/faults

The feed of built-in projects is at ${feed.url}. This line in the same .env names it:
  WORKFLOW_BUILTIN_PROJECTS_URL=${feed.url}

This offers a newer version of a built-in project; "?fault=digest" behind it makes that a wrong one
(or ${Object.keys(FEED_FAULTS).slice(1).join(", ")}):
  curl -X POST ${feed.url}/conversation

And these lines make it the vendor of a model:
  LLM_TYPE=openai-responses
  LLM_BASE_URL=${url}/openai/v1
  LLM_API_KEY=any
  LLM_MODEL=stand-in

LLM_TYPE may be openai-completion too, or anthropic, which is at ${url}/anthropic/v1.
Some models misbehave: ${STAND_IN_MODELS.slice(1).join(", ")}.`);
} catch (failure) {
  // A failed `listen` carries the port it was for. That may be the feed's, so with `--port 4747`
  // the message can name 4748.
  const { code, port } = failure as NodeJS.ErrnoException & { port?: number };
  // Anything but a taken port is unexpected here and keeps its stack trace.
  if (code !== "EADDRINUSE") throw failure;
  console.error(`Port ${port} is in use. Choose another one with --port.`);
  process.exit(1); // One of the two may listen already.
}
