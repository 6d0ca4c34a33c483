/** Opens eight gates at once, each a run of its own, and tears one of them down in the middle. */
import { spawn } from "node:child_process";
import { createRequire } from "node:module";
import { text } from "node:stream/consumers";

const orvanta = createRequire(import.meta.url).resolve("@orvanta/cli/bin/orvanta.js");
const gates = Array.from({ length: 8 }, () =>
  spawn(process.execPath, [orvanta, "run", import.meta.dirname, "--visitors", "50"]),
);
const [unluckyGate] = gates;
unluckyGate.stdout.once("data", () => unluckyGate.kill("SIGKILL"));

const greetings = await Promise.all(gates.map(({ stdout }) => text(stdout)));
const numbers = greetings.join("").match(/\d+/g)?.map(Number) ?? [];
const span = `${Math.min(...numbers)} to ${Math.max(...numbers)}`;
console.log(`${numbers.length} visitors were greeted, with numbers from ${span}.`);
console.log(`${numbers.length - new Set(numbers).size} of them share a number with another.`);
