/*
 * Measures what stands between a vendor's stream of words and its reader, against a test server
 * that plays the vendor. For the delay, the command and a bare client are each run as a child
 * process, and the time runs from the server's first word to the first line that bears a given
 * mark. For the memory, a slow reader runs in a process of its own and prints by how much it has
 * grown.
 */
import { execFile, spawn } from "node:child_process";
import path from "node:path";
import { createInterface } from "node:readline";
import { setTimeout } from "node:timers/promises";
import { promisify } from "node:util";
import { startServer } from "@orvanta/testing/server";
import { median, type Measurement } from "./measurement.ts";

const TRIES = 9;
const COMMAND = path.resolve(import.meta.dirname, "../cli/bin/orvanta.js");
const FIXTURES = path.join(import.meta.dirname, "fixtures");

/** A client that only prints what it receives. */
const BARE_CLIENT = `
  const request = require("node:http").request(process.env.LLM_BASE_URL + "/chat/completions", {
    method: "POST",
    headers: { authorization: "any" },
  });
  request.on("response", (response) => response.pipe(process.stdout));
  request.end('{"stream":true,"messages":[]}');`;

/** From the first word that a vendor sends to the event that tells the run's reader of it. */
export async function measureFirstModelChunk(): Promise<Measurement[]> {
  const runArgs = [COMMAND, "json", path.join(FIXTURES, "asking")];
  const run = await median(TRIES, () => timeFirstWord(runArgs, '"node_chunk"'));
  // The same way without the command, which shows what the network and the start of a stream cost
  // by themselves. The limit builds on it: with 3.2 ms here, the command may take 14.
  const bare = await median(TRIES, () => timeFirstWord(["-e", BARE_CLIENT], "data:"));
  return [
    { what: "vendor's first word to a bare client", value: bare, unit: "ms" },
    {
      what: "vendor's first word to first chunk event",
      value: run,
      unit: "ms",
      atMost: Math.ceil(bare + 10),
    },
  ];
}

async function timeFirstWord(args: string[], mark: string): Promise<number> {
  // Set by the server's generator and read after the client has ended. Both moments are taken in
  // this process, so they are on one clock.
  let sentAt = 0;
  async function* speak() {
    // By then the client waits for nothing else.
    await setTimeout(200);
    // Taken right before the word is handed over, so the 200 ms of waiting don't count.
    sentAt = performance.now();
    yield "Fine.";
  }
  await using server = await startServer({ answerModel: () => ({ pieces: speak() }) });
  const client = spawn(process.execPath, args, {
    env: {
      ...process.env,
      ORVANTA_DESKTOP_RUNTIME_EVENTS: "1",
      LLM_TYPE: "openai-completion",
      LLM_BASE_URL: `${server.url}/openai/v1`,
      LLM_API_KEY: "any",
    },
    stdio: ["ignore", "pipe", "inherit"],
  });
  let arrivedAt = 0;
  // Reads on to the end of the output although only the first marked line counts, so the client
  // has finished writing before the server is put away.
  for await (const line of createInterface(client.stdout)) {
    if (line.includes(mark)) arrivedAt ||= performance.now();
  }
  return arrivedAt - sentAt;
}

/** What an answer of 50 MB costs in memory when its reader is slower than the vendor. */
export async function measureSlowReader(): Promise<Measurement[]> {
  const piece = "x".repeat(1000);
  // The pieces are made one at a time as they are asked for: 50,000 times the same 1000
  // characters, without 50 MB ever lying ready in this process.
  await using server = await startServer({
    answerModel: () => ({ pieces: Iterator.from(Array(50_000).keys()).map(() => piece) }),
  });
  // A new process for each way, so that neither figure contains what the other has left behind.
  // The reader's whole output has to be one number.
  const measureGrowth = async (way: "provider" | "bridge") => {
    const reader = path.join(FIXTURES, "slow-reader.ts");
    const args = ["--expose-gc", reader, way, `${server.url}/openai/v1`];
    const { stdout } = await promisify(execFile)(process.execPath, args);
    return Number(stdout);
  };
  return [
    {
      what: "50 MB answer, slow workflow: growth",
      value: await measureGrowth("provider"),
      unit: "MB",
      atMost: 25,
    },
    {
      what: "50 MB answer, slow client of a bridge: growth",
      value: await measureGrowth("bridge"),
      unit: "MB",
      atMost: 25,
    },
  ];
}
