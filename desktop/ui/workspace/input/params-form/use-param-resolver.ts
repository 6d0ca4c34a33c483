import type { WorkflowParamResolveRequest, WorkflowParamResolveResult } from "orvanta";
import { useEffect, useEffectEvent, useState } from "react";
import type { ParamResolverStates } from "../../../model/params/index.ts";
import { mergeParamStates } from "./param-states.ts";

/** Asks the project's own code; fails with what it says is wrong. */
export type ResolveParams = (
  request: WorkflowParamResolveRequest,
) => Promise<WorkflowParamResolveResult>;

interface ParamResolverOptions extends Omit<WorkflowParamResolveRequest, "trigger"> {
  /** Absent where the project has no resolver. */
  onResolveParams?: ResolveParams;
  /** Takes over the values that the resolver has changed. */
  onApplyResult(result: WorkflowParamResolveResult): void;
}

type Trigger = WorkflowParamResolveRequest["trigger"];

/** One question to the resolver. A newer one takes its place, also while its answer is on the way. */
interface Request {
  trigger: Trigger;
  delayMs: number;
}

export interface ParamResolver {
  /** What it has said of the parameters so far. */
  states?: ParamResolverStates;
  /** Whether the form waits for an answer. */
  isLoading: boolean;
  error?: unknown;
  /** Whether the form shows what the resolver wants, so that it can be sent. */
  isSettled: boolean;
  notifyParamChange(paramName: string): void;
  /** For a change that no field of the form stands for. */
  notifyInputChange(): void;
  retry(): void;
}

interface Answer {
  /** What it answers; none has been answered at first. */
  request?: Request;
  error?: unknown;
  /** Kept when a later request fails. */
  states?: ParamResolverStates;
}

/** Whoever types goes on typing; each request starts a process. */
const TYPING_PAUSE_MS = 250;

/** Lets the project's own code fill and shape a form while the user edits it. */
export function useParamResolver(options: ParamResolverOptions): ParamResolver {
  const { onResolveParams, onApplyResult, ...input } = options;
  const isEnabled = onResolveParams !== undefined;
  const [request, setRequest] = useState<Request>({ trigger: { kind: "init" }, delayMs: 0 });
  const [answer, setAnswer] = useState<Answer>({});
  const isLoading = isEnabled && answer.request !== request;

  /** Until the resolver has answered once, it is asked for everything. */
  function ask(trigger: Trigger, delayMs = TYPING_PAUSE_MS): void {
    setRequest({ trigger: answer.states ? trigger : { kind: "init" }, delayMs });
  }

  const apply = useEffectEvent((sent: typeof input, result: WorkflowParamResolveResult) => {
    // The answer speaks of arguments that the user has rewritten since, or of the other kind of input.
    const isOutdated =
      sent.inputMode !== input.inputMode ||
      (sent.inputMode === "raw" && sent.draftText !== input.draftText);
    if (isOutdated) return ask({ kind: "input" });
    setAnswer({ request, states: mergeParamStates(answer.states ?? {}, result.params) });
    onApplyResult(result);
  });

  const send = useEffectEvent(async (isCurrent: () => boolean) => {
    if (!onResolveParams) return;
    try {
      const result = await onResolveParams({ ...input, trigger: request.trigger });
      if (isCurrent()) apply(input, result);
    } catch (error) {
      if (isCurrent()) setAnswer({ request, error, states: answer.states });
    }
  });

  useEffect(() => {
    if (!isEnabled) return undefined;
    let isCurrent = true;
    const timer = setTimeout(() => void send(() => isCurrent), request.delayMs);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [request, isEnabled]);

  const { states, error }: Answer = isEnabled ? answer : {};
  return {
    states,
    isLoading,
    error,
    isSettled: !isLoading && error === undefined,
    notifyParamChange: (paramName) => ask({ kind: "param", paramName }),
    notifyInputChange: () => ask({ kind: "input" }),
    retry: () => ask(request.trigger, 0),
  };
}
