import { realpathSync } from "node:fs";
import path from "node:path";
import type {
  WorkflowCheckedSource,
  WorkflowStructureCallLocation,
} from "../../inspection/types.ts";
import type { CallPlace } from "../control-flow/types.ts";

/** The places of calls as reports tell them: by files of the project's folder. */
export class CallLocations {
  /** What the check of the sources tells of the calls in them. */
  sources: WorkflowCheckedSource[] = [];
  readonly #folder?: string;
  /** The place of a call is one object for all of its executions. */
  readonly #locations = new Map<CallPlace, WorkflowStructureCallLocation>();
  #realFolder?: string;

  constructor(folder?: string) {
    this.#folder = folder;
  }

  /** Without a folder, nothing is told. */
  read(place: CallPlace): WorkflowStructureCallLocation | undefined {
    if (this.#folder === undefined) return undefined;
    let location = this.#locations.get(place);
    if (!location) {
      // A script engine names files by their real paths.
      this.#realFolder ??= realpathSync(this.#folder);
      const { line, column, checksum } = place;
      const file = path.relative(this.#realFolder, place.file);
      location = this.sources
        .flatMap((source) => (source.checksum === checksum ? source.calls : []))
        .find((call) => call.line === line && call.column === column && call.file === file) ?? {
        file,
        line,
        column,
      };
      this.#locations.set(place, location);
    }
    return location;
  }
}
