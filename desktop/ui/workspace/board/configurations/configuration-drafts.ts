import type { KanbanValues } from "@orvanta/shared/kanban-project";

export type SaveConfiguration = (configurationId: string, values: KanbanValues) => Promise<unknown>;

interface Draft {
  configurationId: string;
  values: KanbanValues;
  /** As it was when the user typed: a later one may belong to another project. */
  save: SaveConfiguration;
}

export interface DraftsState {
  /** What the user has changed and the host has not stored yet, by configuration. */
  edited: ReadonlyMap<string, KanbanValues>;
  status: "saved" | "saving" | "failed";
  /** Why the last save has failed. */
  error?: string;
}

const SAVE_DELAY_MS = 300;

/**
 * Saves what the user changes in a board's configurations, a moment after the last change and one save after
 * the other. What could not be saved is kept until it is.
 */
export class ConfigurationDrafts {
  #state: DraftsState = { edited: new Map(), status: "saved" };
  readonly #listeners = new Set<() => void>();
  /** Waits for its moment, or has failed. */
  #unsaved: Draft | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #lastSave: Promise<boolean> = Promise.resolve(true);

  readonly readState = (): DraftsState => this.#state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  edit(configurationId: string, values: KanbanValues, save: SaveConfiguration): void {
    this.#unsaved = { configurationId, values, save };
    const edited = new Map(this.#state.edited).set(configurationId, values);
    this.#change({ edited, status: "saving" });
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), SAVE_DELAY_MS);
  }

  /** Saves at once what waits or has failed. Answers whether everything is stored. */
  flush(): Promise<boolean> {
    clearTimeout(this.#timer);
    const draft = this.#unsaved;
    if (!draft) return this.#lastSave;
    this.#unsaved = undefined;
    this.#change({ edited: this.#state.edited, status: "saving" });
    return (this.#lastSave = this.#lastSave.then(() => this.#save(draft)));
  }

  /** For a configuration that is no more. */
  forget(configurationId: string): void {
    if (this.#unsaved?.configurationId === configurationId) this.#unsaved = undefined;
    const edited = new Map(this.#state.edited);
    if (edited.delete(configurationId)) this.#change({ edited, status: "saved" });
  }

  async #save(draft: Draft): Promise<boolean> {
    const { configurationId, values, save } = draft;
    const isNewest = () => this.#state.edited.get(configurationId) === values;
    try {
      await save(configurationId, values);
    } catch (error) {
      // A later change is saved with all that this one holds.
      if (isNewest()) {
        this.#unsaved = draft;
        const message = error instanceof Error ? error.message : String(error);
        this.#change({ edited: this.#state.edited, status: "failed", error: message });
      }
      return false;
    }
    if (isNewest()) {
      const edited = new Map(this.#state.edited);
      edited.delete(configurationId);
      this.#change({ edited, status: "saved" });
    }
    return true;
  }

  #change(state: DraftsState): void {
    this.#state = state;
    for (const listener of this.#listeners) listener();
  }
}
