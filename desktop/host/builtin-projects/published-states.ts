import type { BuiltinProjectCatalogEntry } from "./catalog.ts";
import type { BuiltinProjectId, BuiltinProjectState, BuiltinProjectStatus } from "./types.ts";

/** These can be found out again at any time. All others hold until something takes their place. */
const COMPUTED: readonly BuiltinProjectStatus[] = [
  "checking",
  "available",
  "available_offline",
  "not_installed",
  "update_available",
];

interface PublishedStatesOptions {
  /** Finds a state out, from the disk and from what the feed has said. */
  compute(entry: BuiltinProjectCatalogEntry): Promise<BuiltinProjectState>;
  onStateChanged(state: BuiltinProjectState): void;
}

/** What is said of each built-in project, to whoever asks and whoever listens. */
export class PublishedStates {
  readonly #options: PublishedStatesOptions;
  readonly #held = new Map<BuiltinProjectId, BuiltinProjectState>();

  constructor(options: PublishedStatesOptions) {
    this.#options = options;
  }

  async readBuiltinProjectState(entry: BuiltinProjectCatalogEntry): Promise<BuiltinProjectState> {
    const state = this.#held.get(entry.id) ?? (await this.#options.compute(entry));
    // Something may have begun in the meantime.
    return this.#held.get(entry.id) ?? state;
  }

  publishState(state: BuiltinProjectState): BuiltinProjectState {
    // A failure to read the disk is found out each time.
    const isUnreadable = state.errorI18n?.key === "builtinInstalledStateReadFailedDetails";
    if (COMPUTED.includes(state.status) || isUnreadable) this.#held.delete(state.id);
    else this.#held.set(state.id, state);
    this.#options.onStateChanged(state);
    return state;
  }

  /** Publishes what would be answered now. */
  async publishCurrentState(
    entry: BuiltinProjectCatalogEntry,
    known: Partial<BuiltinProjectState> = {},
  ): Promise<BuiltinProjectState> {
    return this.publishState({ ...(await this.readBuiltinProjectState(entry)), ...known });
  }

  /** The next answer is found out anew. */
  forget(id: BuiltinProjectId): void {
    this.#held.delete(id);
  }
}
