/*
 * Finds the words for the coding agent's activities among the messages under openCodeOutput.
 */
import { translateDynamicKey, type MessageKeyIn, type MessageValues } from "@orvanta/shared/i18n";
import type { ActivityStatus } from "./record-readers.ts";

export function openCodeText(key: MessageKeyIn<"openCodeOutput">, values?: MessageValues): string {
  return translateDynamicKey(`openCodeOutput.${key}`, "common", values);
}

/**
 * From keys such as "x.running" and "x.failed" this keeps "x". The whole union is tested at once,
 * so a single key without a status at its end makes the type never.
 */
type OpenCodeAction =
  MessageKeyIn<"openCodeOutput.actions"> extends `${infer Action}.${ActivityStatus}`
    ? Action
    : never;

/** What the agent does, has done or could not do. */
export function openCodeAction(
  action: OpenCodeAction,
  status: ActivityStatus,
  values?: MessageValues,
): string {
  return openCodeText(`actions.${action}.${status}`, values);
}

export function appendOpenCodeTarget(action: string, target?: string): string {
  return target ? openCodeText("actionTarget", { action, target }) : action;
}
