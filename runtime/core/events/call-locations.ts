import { realpathSync } from "node:fs";
import path from "node:path";
import type { WorkflowStructureLocation } from "../../inspection/types.ts";
import type { CallPlace } from "../control-flow/types.ts";

/** The places of calls as reports tell them: by files of the project's folder. */
export class CallLocations {
  readonly #folder?: string;
  /** The place of a call is one object for all of its executions. */
  readonly #locations = new Map<CallPlace, WorkflowStructureLocation>();
  #realFolder?: string;

  constructor(folder?: string) {
    this.#folder = folder;
  }

  /** Without a folder, nothing is told. */
  read(place: CallPlace): WorkflowStructureLocation | undefined {
    if (this.#folder === undefined) return undefined;
    let location = this.#locations.get(place);
    if (!location) {
      // A script engine names files by their real paths.
      this.#realFolder ??= realpathSync(this.#folder);
      location = { ...place, file: path.relative(this.#realFolder, place.file) };
      this.#locations.set(place, location);
    }
    return location;
  }
}
