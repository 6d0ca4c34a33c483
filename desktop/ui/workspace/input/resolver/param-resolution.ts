import type { WorkflowParamResolveRequest, WorkflowParamResolveResult } from "orvanta";
import { shallow } from "zustand/shallow";
import { createStore } from "zustand/vanilla";
import type { ParamResolverStates } from "../../../model/params/index.ts";
import { mergeParamStates } from "./param-states.ts";

export type ResolveTrigger = WorkflowParamResolveRequest["trigger"];

/** Asks the project's own code; fails with what it says is wrong. An abort ends its process. */
export type ResolveParams = (
  request: WorkflowParamResolveRequest,
  options: { signal: AbortSignal },
) => Promise<WorkflowParamResolveResult>;

/** What the user has entered, as the resolver is told of it. */
type ResolverInput = Omit<WorkflowParamResolveRequest, "trigger">;

export interface ParamResolverOptions extends ResolverInput {
  /** Tells one list of parameters from another, which is asked for from the beginning. */
  signature: string;
  /** Whether typing alone is a reason to ask, and not only a changed parameter. */
  resolveOnInput?: boolean;
  /** Another list as soon as the project's files have been read anew: what was wrong may be mended. */
  files?: readonly unknown[];
  /** Absent where there is no resolver. */
  onResolveParams?: ResolveParams;
  /** Takes over the values of an answer, and says whether that changed any. */
  onApplyResult(result: WorkflowParamResolveResult, trigger: ResolveTrigger): boolean;
}

export interface ParamResolutionState {
  /** What the resolver has said of the parameters so far. */
  states: ParamResolverStates;
  /** Whether an answer is on the way, or will be asked for in a moment. */
  loading: boolean;
  /** Why the last question has no answer. */
  error?: unknown;
}

/** One question. A newer one takes its place, also while its answer is on the way. */
interface Question {
  trigger: ResolveTrigger;
  aborter: AbortController;
  timer?: ReturnType<typeof setTimeout>;
  isSent: boolean;
  /** Whether the project's files have been read anew since. */
  hasNews: boolean;
  /** How long the resolver is left alone after it has failed and its project has changed. */
  restMs: number;
}

/** Whoever types goes on typing, and each question starts a process. */
const TYPING_PAUSE_MS = 250;

/** What changes in the project so soon after a failure, the resolver may have written itself, into a log or a cache. */
const OWN_NEWS_MS = 10_000;
const FIRST_REST_MS = 1000;

const IDLE: ParamResolutionState = { states: {}, loading: false };

/** Lets the project's own code fill and shape a form: one question at a time, and only the newest counts. */
export class ParamResolution {
  readonly store = createStore<ParamResolutionState>(() => IDLE);
  #options?: ParamResolverOptions;
  #question?: Question;
  /** What was entered when the form and the resolver last agreed, or a question was put. */
  #knownInput = "";
  /** What an answer has written into the form is no news for the resolver. */
  #expectsOwnChange = false;
  /** Until it has answered once, the resolver is asked for everything. */
  #hasAnswered = false;
  #failedAt = 0;
  readonly #isWriting: () => boolean;

  /** While an input method is writing a word, nothing is asked, and nothing in the form changes under it. */
  constructor(isWriting = () => false) {
    this.#isWriting = isWriting;
  }

  get #state(): ParamResolutionState {
    return this.store.getState();
  }

  /** To be told of whatever the form shows, each time that it is drawn. */
  update(options: ParamResolverOptions): void {
    const previous = this.#options;
    this.#options = options;
    if (!options.onResolveParams) return this.close();

    const input = readInputKey(options);
    const isKnown = input === this.#knownInput || this.#expectsOwnChange;
    this.#knownInput = input;
    this.#expectsOwnChange = false;
    if (!previous?.onResolveParams || previous.signature !== options.signature) {
      this.#hasAnswered = false;
      this.#show(IDLE);
      this.#ask({ kind: "init" }, 0);
    } else if (this.#question && !this.#question.isSent && !isSameInput(previous, options)) {
      this.#ask(this.#question.trigger);
    } else if (!isKnown) {
      this.#ask({ kind: "input" });
    } else if (previous.files !== options.files) {
      this.#hearNews();
    }
  }

  readonly notifyParamChange = (paramName: string): void => {
    if (this.#options?.onResolveParams) this.#ask({ kind: "param", paramName });
  };

  /** Repeats the question that failed. */
  readonly retry = (): void => {
    if (!this.#state.loading) this.#repeat();
  };

  /** What was wrong may be mended. */
  #hearNews(): void {
    const question = this.#question!;
    const { loading, error } = this.#state;
    const mayBeItsOwn = Date.now() - this.#failedAt < OWN_NEWS_MS;
    if (loading) question.hasNews = question.isSent;
    else if (error !== undefined && !mayBeItsOwn) this.#repeat();
    else if (error !== undefined && question.isSent) this.#repeat(question.restMs);
  }

  /** What was wrong stays in sight until there is an answer. The user need not wait for the end of the pause. */
  #repeat(pauseMs = 0): void {
    if (!this.#question) return;
    const { error } = this.#state;
    this.#ask(this.#question.trigger, pauseMs);
    if (pauseMs > 0) this.#question.restMs = 2 * pauseMs;
    this.#show({ ...this.#state, loading: pauseMs === 0, error });
  }

  /** Nobody sees the form any more, or it has no resolver. */
  close(): void {
    this.#drop();
    this.#question = undefined;
    this.#options = undefined;
    this.#show(IDLE);
  }

  #drop(): void {
    clearTimeout(this.#question?.timer);
    this.#question?.aborter.abort();
  }

  #ask(trigger: ResolveTrigger, pauseMs = TYPING_PAUSE_MS): void {
    this.#drop();
    const question: Question = {
      trigger: this.#hasAnswered ? trigger : { kind: "init" },
      aborter: new AbortController(),
      isSent: false,
      hasNews: false,
      restMs: FIRST_REST_MS,
    };
    question.timer = setTimeout(() => void this.#send(question), pauseMs);
    this.#question = question;
    this.#show({ states: this.#state.states, loading: true });
  }

  async #send(question: Question): Promise<void> {
    const { trigger, aborter } = question;
    const { signal } = aborter;
    const hasToWait = () => this.#isWriting() && !signal.aborted;
    while (hasToWait()) await pause(TYPING_PAUSE_MS);
    if (signal.aborted) return;
    const { onResolveParams, args, draftText, inputMode } = this.#options!;
    const sent: ResolverInput = { args, draftText, inputMode };
    question.isSent = true;
    this.#show({ ...this.#state, loading: true });
    try {
      const result = await onResolveParams!({ ...sent, trigger }, { signal });
      while (hasToWait()) await pause(TYPING_PAUSE_MS);
      if (signal.aborted) return;
      // It speaks of arguments that the user has rewritten since, or of the other kind of input.
      if (isOutdated(sent, this.#options!)) return this.#ask({ kind: "input" });
      this.#hasAnswered = true;
      const states = mergeParamStates(this.#state.states, result.params);
      this.#expectsOwnChange = this.#options!.onApplyResult(result, trigger);
      this.#show({ states, loading: false });
    } catch (error) {
      if (signal.aborted) return;
      this.#failedAt = Date.now();
      this.#show({ ...this.#state, loading: false, error });
      if (question.hasNews) this.#hearNews();
    }
  }

  #show(state: ParamResolutionState): void {
    this.store.setState(state, true);
  }
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

function readInputKey({ resolveOnInput, args, draftText, inputMode }: ParamResolverOptions) {
  return resolveOnInput ? JSON.stringify([args, draftText, inputMode]) : "";
}

function isSameInput(before: ResolverInput, now: ResolverInput): boolean {
  return (
    before.inputMode === now.inputMode &&
    before.draftText === now.draftText &&
    shallow(before.args, now.args)
  );
}

function isOutdated(sent: ResolverInput, now: ResolverInput): boolean {
  if (sent.inputMode !== now.inputMode) return true;
  return sent.inputMode === "raw" && !shallow(sent.args, now.args);
}
