import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useRef, useState } from "react";
import {
  isParamVisible,
  readParamFormValue,
  validateDateParamValues,
  type ParamFormValues,
  type ParamResolverStates,
} from "../../../model/params/index.ts";
import { useEarlySend } from "./use-early-send.ts";

/** What keeps a form from being sent, as its fields tell it. */
export interface ParamIssues {
  /** By parameter name. None before the user has tried to send the form. */
  texts: ReadonlyMap<string, string>;
  /** How often they have tried. Each time they are led to the first issue. */
  tries: number;
  /** For fields that hold what the browser can't read: their values say nothing of it. */
  noteUnreadable(name: string, isUnreadable: boolean): void;
  /** For files that are on their way into a field. `arrival` tells whether they have come. */
  noteFiles(arrival: Promise<boolean>): void;
  /** Whether these fields can go. What the browser can't read would be lost with its field: the user is led there. */
  canHide(params: WorkflowParamDefinition[]): boolean;
}

interface IssueOptions {
  states?: ParamResolverStates;
  /** Of the run that gets the values as its arguments. */
  flags?: string[];
}

/** What the user can't see keeps no form from being sent. */
function findParamIssues(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
  { states = {}, flags = [] }: IssueOptions = {},
): Map<string, string> {
  const readText = (name: string) => readParamFormValue(values, name).trim();
  const missing = params.filter(
    ({ name, type, required }) =>
      required && type !== "boolean" && isParamVisible(states, name) && readText(name) === "",
  );
  const mistakable = params.filter(
    ({ name, type }) =>
      type === "positional" && isParamVisible(states, name) && flags.includes(readText(name)),
  );
  return new Map([
    ...missing.map(({ name }) => [name, i18n.t("requiredField")] as const),
    ...mistakable.map(
      ({ name }) => [name, i18n.t("valueIsFlag", { flag: readText(name) })] as const,
    ),
    ...validateDateParamValues(params, values, states).map(
      ({ name, error }) => [name, error] as const,
    ),
  ]);
}

const NO_ISSUES: ReadonlyMap<string, string> = new Map();

interface SendOptions extends IssueOptions {
  /** Sends the form after all that was sent before its files were there. Without it, it doesn't wait for them. */
  onReady?(): void;
  /** What else is sent with the values. */
  besides?: unknown;
}

/** The issues are told once the user has tried to send the form, and each until it is mended. */
export function useParamIssues(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
  { onReady, besides, ...options }: SendOptions = {},
) {
  const [tries, setTries] = useState(0);
  const [files, setFiles] = useState({ coming: 0, lost: 0 });
  // The files themselves change nothing that was written. One that doesn't come does: the form stays.
  const written = params.filter(({ type }) => type !== "file");
  const { isWanted: isAwaitingFiles, sendWhenReady } = useEarlySend(
    JSON.stringify([
      files.lost,
      besides,
      written.map(({ name }) => readParamFormValue(values, name)),
    ]),
    files.coming > 0,
    () => onReady?.(),
  );
  const unreadable = useRef(new Set<string>());
  const texts = findParamIssues(params, values, options);
  const issues: ParamIssues = {
    texts: tries > 0 ? texts : NO_ISSUES,
    tries,
    noteUnreadable(name, isUnreadable) {
      if (isUnreadable) unreadable.current.add(name);
      else unreadable.current.delete(name);
    },
    noteFiles(arrival) {
      setFiles(({ coming, lost }) => ({ coming: coming + 1, lost }));
      void arrival.then((haveCome) =>
        setFiles(({ coming, lost }) => ({ coming: coming - 1, lost: haveCome ? lost : lost + 1 })),
      );
    },
    canHide(hidden) {
      const isLost = hidden.some(({ name }) => unreadable.current.has(name));
      if (isLost) setTries((count) => count + 1);
      return !isLost;
    },
  };
  return {
    issues,
    /** Whether the form can be sent. */
    check(): boolean {
      if (onReady && files.coming > 0) {
        sendWhenReady();
        return false;
      }
      setTries((count) => count + 1);
      return texts.size === 0 && unreadable.current.size === 0;
    },
    /** It was sent, and goes as soon as its files are there, unless it changes until then. */
    isAwaitingFiles,
    /** For a form that was sent and begins again. */
    forget: () => setTries(0),
  };
}
