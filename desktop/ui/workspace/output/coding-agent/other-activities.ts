/*
 * Builds the presentations for the smaller activities: reasoning, choice of an agent, subtasks,
 * compaction and attached files. The builders share no state; each reads its fields from unchecked
 * content, puts a fallback where a name is missing, and collects sections for what is there. A
 * missing field therefore changes the wording or leaves out a section.
 */
import { isRecord, readNumber } from "@orvanta/shared/json";
import { Bot, Minimize2, Paperclip, Sparkles } from "lucide-react";
import {
  openCodeAction,
  openCodeText,
  presentation,
  readString,
  valueSection,
  type ActivityStatus,
  type OpenCodeOutputPresentation,
  type OpenCodeOutputSection,
} from "../presentation/index.ts";
import { readFileSourceLabel } from "./file-source.ts";

type Fields = Record<string, unknown>;

export function createReasoningPresentation(
  { text, startedAt, endedAt }: Fields,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  const duration = formatThinkingTime(readNumber(startedAt), readNumber(endedAt));
  // The texts are wrapped in functions so that just the one for the current status is looked up.
  // The time appears on success alone.
  const title = {
    running: () => openCodeText("thinking"),
    failed: () => openCodeText("reasoningFailed"),
    success: () =>
      duration
        ? openCodeText("reasoningDuration", { duration })
        : openCodeText("reasoningFinished"),
  }[status]();
  const sections =
    typeof text === "string" && text !== ""
      ? [valueSection(openCodeText("labels.reasoning"), text)]
      : [];
  const emptyText = openCodeText(
    status === "running" ? "reasoningInProgress" : "noReasoningDetails",
  );
  return presentation(Sparkles, "reasoning", status, title, sections, true, emptyText);
}

/** At least a millisecond; seconds with a decimal below ten. */
function formatThinkingTime(start?: number, end?: number): string | undefined {
  // Missing or reversed times give undefined, and the title falls back to saying that the
  // reasoning has finished.
  if (start === undefined || end === undefined || end < start) return undefined;
  const duration = end - start;
  // Times are in milliseconds. 0.4 rounds to 0 and is raised to 1, so a very short thought does
  // not read as "0ms".
  if (duration < 1000) return `${Math.max(1, Math.round(duration))}ms`;
  const seconds = duration / 1000;
  // The border is checked before rounding: 9.999 is below ten and becomes "10.0s", while 10.4
  // becomes "10s". Longer times stay in seconds, so 90000 ms reads "90s".
  return `${seconds >= 10 ? Math.round(seconds) : seconds.toFixed(1)}s`;
}

export function createAgentPresentation(
  { name: givenName, source }: Fields,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  const name = readString(givenName) ?? "OpenCode";
  const sections = [valueSection(openCodeText("labels.agent"), name)];
  // The source is shown when it is a record with text in its value; other shapes are passed over.
  if (isRecord(source) && typeof source["value"] === "string") {
    sections.push(valueSection(openCodeText("labels.source"), source["value"]));
  }
  const title = openCodeAction("selectAgent", status, { name });
  return presentation(Bot, "agent", status, title, sections, true);
}

export function createSubtaskPresentation(
  { description: givenDescription, agent, prompt }: Fields,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  const description = readString(givenDescription) ?? openCodeText("subtaskFallback");
  const sections: OpenCodeOutputSection[] = [];
  const agentName = readString(agent);
  if (agentName) sections.push(valueSection(openCodeText("labels.agent"), agentName));
  // Checks the type alone, so an empty prompt still gets its section, unlike an empty agent name.
  if (typeof prompt === "string") {
    sections.push(valueSection(openCodeText("labels.prompt"), prompt));
  }
  const title = openCodeAction("delegate", status, { description });
  return presentation(Bot, "task", status, title, sections, sections.length > 0);
}

export function createCompactionPresentation(
  { auto }: Fields,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  // Anything but the boolean true counts as manual, a missing field included.
  const mode = openCodeText(auto === true ? "automatic" : "manual");
  const sections = [valueSection(openCodeText("labels.mode"), mode)];
  const title = openCodeAction("compaction", status);
  return presentation(Minimize2, "compaction", status, title, sections, true);
}

export function createFilePresentation(
  { filename: givenName, mime, source }: Fields,
  status: ActivityStatus,
): OpenCodeOutputPresentation {
  const sourceLabel = readFileSourceLabel(source);
  // The given name wins over the source. A file embedded in a data address has no source label, so
  // without a name it gets the general fallback.
  const filename = readString(givenName) ?? sourceLabel ?? openCodeText("attachmentFallback");
  const sections: OpenCodeOutputSection[] = [];
  const type = readString(mime);
  if (type) sections.push(valueSection(openCodeText("labels.type"), type));
  // The source keeps its own section even when it already serves as the name in the title.
  if (sourceLabel) sections.push(valueSection(openCodeText("labels.source"), sourceLabel));
  const title = openCodeAction("attach", status, { filename });
  return presentation(Paperclip, "file", status, title, sections, sections.length > 0);
}
