/** What the user enters for runs. It stays while they look at something else. */
import {
  EMPTY_PARAMS_DRAFT,
  parseFileParamReferences,
  type ParamFormValues,
  type ParamsDraft,
} from "../../model/params/index.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";

/** The scope is the key of an entrypoint of one version of a project. */
export function changeEntrypointDraft(
  scope: string,
  change: (draft: ParamsDraft) => ParamsDraft,
): void {
  useDesktopStore.setState(({ entrypointDrafts: drafts }) => ({
    entrypointDrafts: { ...drafts, [scope]: change(drafts[scope] ?? EMPTY_PARAMS_DRAFT) },
  }));
}

/** The values of file parameters with which runs were started. Each upload has an id of its own, so no two are equal. */
const startedFiles = new Set<string>();

export function noteStartedFiles(args: string[]): void {
  const values = args.filter((arg) => parseFileParamReferences(arg).length > 0);
  for (const value of values) startedFiles.add(value);
}

/** Whether a run has had just these files. */
export function wasStartedWithFiles(value: string): boolean {
  return startedFiles.has(value);
}

/** A part of the key below: the same question of a server may be asked of the next who signs in. */
export function selectQuestionOwner(state: DesktopState): string | undefined {
  return state.selectedProjectSource === "server" ? state.connection.dataOwner : undefined;
}

/** Whether nobody signs in for the question of such a key. */
export function isLocalQuestion(key: string): boolean {
  const [owner] = JSON.parse(key) as unknown[];
  return owner === null;
}

/** The key tells a question from every other one, and from the same one with other fields. */
export function changeQuestionDraft(
  key: string,
  change: (written?: ParamFormValues) => ParamFormValues,
): void {
  useDesktopStore.setState(({ questionDrafts }) => ({
    questionDrafts: { ...questionDrafts, [key]: change(questionDrafts[key]) },
  }));
}

/** Its files stay as long as it names them. */
export function forgetQuestionDraft(key: string): void {
  useDesktopStore.setState(({ questionDrafts }) => {
    const { [key]: _forgotten, ...others } = questionDrafts;
    return { questionDrafts: others };
  });
}

/** Keeps which entrypoints of a project are open. */
export function setExpandedEntrypoints(scope: string, ids: string[]): void {
  useDesktopStore.setState({ expandedEntrypoints: { scope, ids } });
}
