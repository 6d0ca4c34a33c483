/** The models that the stand-in offers. They know nothing, but they always have an answer. */
import { setTimeout } from "node:timers/promises";
import type { ModelAnswer, ModelQuestion } from "./answer.ts";

const SAYINGS = [
  "Yes, but not before lunch. Take an umbrella, and don't trust the first answer that looks right.",
  "What you look for is where you looked last time, one drawer further down. Go slowly.",
  "It will work. It will not work on the first try. Write down what you did in between.",
  "Somebody nearby knows this already and waits for you to ask. Bring biscuits.",
  "No. And you knew that before you came here. Sleep on it, then do the smaller thing first.",
];

const WORD_PAUSE_MS = 20;
const SLOW_WORD_PAUSE_MS = 500;

/** The last four misbehave, to see what a program does then. Any other name gets an answer too. */
export const STAND_IN_MODELS = ["stand-in", "slow", "cut-off", "refused", "busy"];

/**
 * A prompt that reads like a classifier's is answered with a category before the model name is
 * looked at, so even "refused" and "busy" classify.
 */
export function answerAsStandIn({ modelId, question }: ModelQuestion): ModelAnswer {
  const category = classify(question);
  if (category) return { pieces: [category] };
  // The length of the question picks the saying, so the same question gets the same answer: 12
  // characters give 12 % 5 = 2, the third saying.
  const saying = SAYINGS[question.length % SAYINGS.length]!;
  // Each word keeps the blanks behind it, so the joined pieces give back the saying unchanged.
  const words = saying.match(/\S+\s*/g)!;
  switch (modelId) {
    case "slow":
      return { pieces: speak(words, SLOW_WORD_PAUSE_MS) };
    case "cut-off":
      return { pieces: breakOff(words) };
    case "refused":
      return {
        pieces: [],
        refusal: { status: 400, message: "This model refuses every question." },
      };
    case "busy":
      return {
        pieces: [],
        refusal: { status: 529, message: "Too many people ask at the moment." },
      };
    default:
      return { pieces: speak(words, WORD_PAUSE_MS) };
  }
}

async function* speak(words: string[], pauseMs: number) {
  for (const word of words) {
    await setTimeout(pauseMs);
    yield word;
  }
}

/**
 * Speaks the first half, rounded up, and then throws into the reader's loop: of 17 words, 9 are
 * heard.
 */
async function* breakOff(words: string[]) {
  yield* speak(words.slice(0, Math.ceil(words.length / 2)), WORD_PAUSE_MS);
  throw new Error("This model never comes to an end.");
}

/** Chooses among the categories of a question classifier the one that shares most words with the question. */
function classify(prompt: string): string | undefined {
  // A line such as "1. weather: rain and sun" gives the name "weather" and the rest as its
  // description; the name ends at the first colon with a blank behind it.
  const categories = [...prompt.matchAll(/^\d+\. (.+?): (.*)$/gm)];
  const question = prompt.split("\nQuestion:\n")[1];
  if (!question || categories.length === 0) return undefined;
  const asked = readWords(question);
  const ranked = categories.map(([, name = "", description = ""]) => ({
    name,
    shared: readWords(`${name} ${description}`).intersection(asked).size,
  }));
  // A later category has to share strictly more words to win, so a tie, even at zero, goes to the
  // earlier one.
  return ranked.reduce((best, next) => (next.shared > best.shared ? next : best)).name;
}

/**
 * Words are runs of letters in lower case, each counted once. A text without letters matches null,
 * which makes an empty set.
 */
function readWords(text: string): Set<string> {
  return new Set(text.toLowerCase().match(/\p{L}+/gu));
}
