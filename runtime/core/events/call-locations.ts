import { realpathSync } from "node:fs";
import path from "node:path";
import type {
  WorkflowCheckedSource,
  WorkflowStructureCallLocation,
} from "../../inspection/types.ts";
import type { CallPlace } from "../control-flow/types.ts";

/** The places of calls as reports tell them: by files of the project's folder. */
export class CallLocations {
  readonly #folder?: string;
  /** What the check of the sources tells of the calls in them. */
  readonly #known = new Map<string, WorkflowStructureCallLocation>();
  /** The place of a call is one object for all of its executions. */
  readonly #locations = new Map<CallPlace, WorkflowStructureCallLocation>();
  #realFolder?: string;

  constructor(folder?: string) {
    this.#folder = folder;
  }

  addSources(sources: WorkflowCheckedSource[]): void {
    for (const { checksum, calls } of sources) {
      for (const call of calls) this.#known.set(formatPlace(call, checksum), call);
    }
  }

  /** Without a folder, nothing is told. */
  read(place: CallPlace): WorkflowStructureCallLocation | undefined {
    if (this.#folder === undefined) return undefined;
    let location = this.#locations.get(place);
    if (!location) {
      // A script engine names files by their real paths.
      this.#realFolder ??= realpathSync(this.#folder);
      const { line, column, checksum } = place;
      const own = { file: path.relative(this.#realFolder, place.file), line, column };
      location = this.#known.get(formatPlace(own, checksum)) ?? own;
      this.#locations.set(place, location);
    }
    return location;
  }
}

function formatPlace(
  { file, line, column }: WorkflowStructureCallLocation,
  checksum: string | undefined,
): string {
  return `${checksum} ${file}:${line}:${column}`;
}
