/** What the server does to make a version of a package, and how that is slowed down or made to fail. */
import { setTimeout as pause } from "node:timers/promises";

export const SERVER_STEPS = [
  "queued",
  "extracting",
  "installing",
  "bundling",
  "committing",
  "publishing",
] as const;

export type ServerStep = (typeof SERVER_STEPS)[number];

/** The stages of a preparation; what is left creates the version. */
export type PreparationStage = Exclude<ServerStep, "publishing">;

/** Holds the server back before it takes a step; a failure is that of the step. */
export type BeforeServerStep = (step: ServerStep) => Promise<void> | void;

/** Nothing holds back a server that is being closed. */
export function endWithServer(beforeStep: BeforeServerStep, closing: AbortSignal) {
  const { promise: closed, reject } = Promise.withResolvers<never>();
  closing.addEventListener("abort", () => reject(new Error("The server has been closed.")));
  closed.catch(() => {}); // Nothing may be waiting.
  return async (step: ServerStep) => Promise.race([beforeStep(step), closed]);
}

/** For people, who want to see each step, or one of them fail. */
export function createStepDelays({
  stepSeconds = 0,
  failingStep,
}: {
  stepSeconds?: number;
  failingStep?: string;
}): BeforeServerStep {
  if (failingStep !== undefined && !SERVER_STEPS.some((step) => step === failingStep)) {
    throw new Error(`"${failingStep}" is none of the steps: ${SERVER_STEPS.join(", ")}.`);
  }
  return async (step) => {
    await pause(stepSeconds * 1000, undefined, { ref: false });
    if (step === failingStep) throw new Error(`The step "${step}" fails, as was asked for.`);
  };
}
