/** What the sources of a project tell, kept until one of them changes. */
import { createHash, hash } from "node:crypto";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { pauseWhenDue } from "@orvanta/shared/project-files";
import {
  readRuntimeSourceFacts,
  type InspectProjectTypeSources,
  type RuntimeSourceFacts,
  type RuntimeSourceFile,
} from "@orvanta/shared/project-package";
import { TEXT_FILE_LIMIT_BYTES } from "@orvanta/shared/source-files";
import { getUserDataDirectory } from "./state.ts";
import type { ListedFile } from "./files/listing.ts";

/** Raise it when the same sources give other facts than before. */
const FACTS_VERSION = 2;

/** Loaded late: a parser stands behind it, and most sources tell their type without one. */
export const inspectSources: InspectProjectTypeSources = async (sources) => {
  const { inspectWorkflowProjectTypeSources } = await import("orvanta/inspection");
  return inspectWorkflowProjectTypeSources(sources);
};

/**
 * With many projects, reading all their sources takes seconds. So the facts of each project outlive
 * the process, in a small file that may be deleted at any time.
 */
export async function readSourceFacts(
  folder: string,
  projectFiles: readonly ListedFile[],
): Promise<RuntimeSourceFacts> {
  const sources = selectSources(projectFiles);
  const state = digestState(sources);
  const factsFile = path.join(
    getUserDataDirectory(),
    "project-source-facts",
    `${hash("sha256", folder)}.json`,
  );
  const known = readKnownFacts(factsFile, state);
  if (known) return known;

  const facts = await readRuntimeSourceFacts(await readTexts(sources), inspectSources);
  if (sources.every((file) => file.isSettled)) keepFacts(factsFile, state, facts);
  return facts;
}

/** The texts of the sources among the files. */
export function readSources(projectFiles: readonly ListedFile[]): Promise<RuntimeSourceFile[]> {
  return readTexts(selectSources(projectFiles));
}

function selectSources(projectFiles: readonly ListedFile[]): ListedFile[] {
  return projectFiles.filter((file) => file.isRuntimeSource && file.size <= TEXT_FILE_LIMIT_BYTES);
}

async function readTexts(sources: readonly ListedFile[]): Promise<RuntimeSourceFile[]> {
  const texts: RuntimeSourceFile[] = [];
  for (const { path, absolutePath, content } of sources) {
    if (!content) continue;
    // A stray byte in a comment makes a source no text to edit, but it still runs.
    const text = content.preview === "text" ? content.text : readFileSync(absolutePath, "utf8");
    texts.push({ path, content: text });
    await pauseWhenDue();
  }
  return texts;
}

function readKnownFacts(factsFile: string, state: string): RuntimeSourceFacts | undefined {
  try {
    const known = tryParseJson(readFileSync(factsFile, "utf8"));
    if (!isRecord(known) || known.state !== state) return undefined;
    return known.facts as RuntimeSourceFacts;
  } catch {
    return undefined; // Nothing is known yet.
  }
}

function keepFacts(factsFile: string, state: string, facts: RuntimeSourceFacts): void {
  try {
    mkdirSync(path.dirname(factsFile), { recursive: true });
    writeFileSync(factsFile, JSON.stringify({ state, facts }));
  } catch {
    // They are read from the sources again next time.
  }
}

/** Differs as soon as a source was added, removed, renamed or changed. */
function digestState(sources: readonly ListedFile[]): string {
  const numbers = sources.flatMap(({ size, modifiedAt, changedAt }) => [
    size,
    modifiedAt,
    changedAt,
  ]);
  return createHash("sha256")
    .update([FACTS_VERSION, ...sources.map((file) => file.path)].join("\0"))
    .update(Float64Array.from(numbers))
    .digest("hex");
}
