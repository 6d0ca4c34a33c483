/** `npm run server`: the stand-in for people. */
import { parseArgs } from "node:util";
import { OWNER } from "./accounts.ts";
import { startServer } from "./index.ts";
import { STAND_IN_MODELS } from "./models/stand-in.ts";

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
  },
});

try {
  const { password } = values;
  const { url, env, close } = await startServer({
    port: Number(values.port),
    apiKey: values.key,
    password,
    keyLifetimeMs: Number(values["key-minutes"]) * 60_000,
    dataDir: values.data,
  });
  for (const signal of ["SIGINT", "SIGTERM"]) process.once(signal, close);

  const account = Object.entries(env).map(([name, value]) => `  ${name}=${value}`);
  console.log(`A stand-in for the Orvanta Server and for vendors of models listens at ${url}

These lines in a project's .env make it the server that you are signed in to:
${account.join("\n")}

This signs the command-line tool in:
  npx orvanta workspace login --server ${url}

This starts the application with it. Sign in there as ${OWNER}, with the password "${password}";
any other e-mail address is an account of its own:
  ORVANTA_DESKTOP_DEFAULT_SERVER_URL=${url} npm start

And these lines make it the vendor of a model:
  LLM_TYPE=openai-responses
  LLM_BASE_URL=${url}/openai/v1
  LLM_API_KEY=any
  LLM_MODEL=stand-in

LLM_TYPE may be openai-completion too, or anthropic, which is at ${url}/anthropic/v1.
Some models misbehave: ${STAND_IN_MODELS.slice(1).join(", ")}.`);
} catch (failure) {
  const isTaken = (failure as NodeJS.ErrnoException).code === "EADDRINUSE";
  if (!isTaken) throw failure;
  console.error(`Port ${values.port} is in use. Choose another one with --port.`);
  process.exitCode = 1;
}
