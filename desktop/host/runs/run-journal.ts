/**
 * Keeps what runs tell in files while they go on, one file for each run. Adding an event takes no longer
 * for the last than for the first, and is done before the page shows it: of an application that is killed,
 * nothing is lost that its user has seen.
 */
import { closeSync, mkdirSync, openSync, rmSync, writeFileSync } from "node:fs";
import { open, readdir } from "node:fs/promises";
import path from "node:path";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { renamePathSync } from "@orvanta/shared/rename";

/** An endless loop must not fill the disk. Whatever a person waits for is far shorter. */
const MAX_LENGTH = 200_000_000;

export class RunJournal {
  readonly #file: string;
  #descriptor: number | undefined;
  /** Behind the head. */
  #length = 0;

  /** The head says which run it is. */
  constructor(folder: string, head: unknown) {
    this.#file = path.join(folder, `${crypto.randomUUID()}.jsonl`);
    this.#attempt(() => {
      mkdirSync(folder, { recursive: true });
      this.#descriptor = openSync(this.#file, "wx", 0o600);
    });
    this.add([head], () => head);
  }

  /** One that has become too long begins anew, with a head that holds all of it. */
  add(records: unknown[], readHead: () => unknown, maxLength = MAX_LENGTH): void {
    const descriptor = this.#descriptor;
    if (descriptor === undefined) return;
    this.#attempt(() => {
      const lines = formatLines(records);
      if (this.#length > maxLength) {
        writeFileSync(`${this.#file}.next`, formatLines([readHead()]) + lines, { mode: 0o600 });
        this.#close();
        renamePathSync(`${this.#file}.next`, this.#file);
        this.#descriptor = openSync(this.#file, "a");
        this.#length = 0;
      } else {
        writeFileSync(descriptor, lines);
      }
      this.#length += lines.length;
    });
  }

  /** For a run that stands in the database with all that it has told. */
  remove(): void {
    this.#close();
    rmSync(this.#file, { force: true });
  }

  /** A full disk must not end the run. What was written until then stays. */
  #attempt(write: () => void): void {
    try {
      write();
    } catch (error) {
      console.warn("[live-runs] what a run tells can't be kept while it goes on.", error);
      this.#close();
      rmSync(`${this.#file}.next`, { force: true });
    }
  }

  #close(): void {
    if (this.#descriptor !== undefined) closeSync(this.#descriptor);
    this.#descriptor = undefined;
  }
}

function formatLines(records: unknown[]): string {
  return records.map((record) => `${JSON.stringify(record)}\n`).join("");
}

/** The journals that were not removed, because their application was killed. */
export async function listLeftRunJournals(folder: string): Promise<string[]> {
  try {
    return (await readdir(folder)).map((name) => path.join(folder, name));
  } catch {
    return []; // No run was ever started.
  }
}

/** Its records, the head first. What is no record, such as half a last line, is left out. */
export async function* readLeftRunJournal(file: string): AsyncGenerator<Record<string, unknown>> {
  const handle = await open(file);
  for await (const line of handle.readLines()) {
    const record = tryParseJson(line);
    if (isRecord(record)) yield record;
  }
}
