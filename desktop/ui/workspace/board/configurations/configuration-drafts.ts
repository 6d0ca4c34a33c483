import { translateOrvantaError } from "@orvanta/shared/i18n";
import type { KanbanValues } from "@orvanta/shared/kanban-project";
import { createStore } from "zustand/vanilla";

/** Puts the changes onto the newest stored values: the assistant may have changed others meanwhile. */
export type SaveConfiguration = (
  configurationId: string,
  changes: KanbanValues,
) => Promise<unknown>;

interface Draft {
  changes: KanbanValues;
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
  readonly store = createStore<DraftsState>(() => ({ edited: new Map(), status: "saved" }));
  /** By configuration: what waits for its moment, and what could not be saved. */
  readonly #unsaved = new Map<string, Draft>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #lastSave = Promise.resolve();

  get #state(): DraftsState {
    return this.store.getState();
  }

  edit(configurationId: string, newChanges: KanbanValues, save: SaveConfiguration): void {
    const changes = { ...this.#state.edited.get(configurationId), ...newChanges };
    this.#unsaved.set(configurationId, { changes, save });
    const edited = new Map(this.#state.edited).set(configurationId, changes);
    this.#change({ edited, status: "saving" });
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), SAVE_DELAY_MS);
  }

  /** Saves at once what waits or has failed. Answers whether everything is stored. */
  readonly flush = async (): Promise<boolean> => {
    clearTimeout(this.#timer);
    if (this.#unsaved.size > 0) {
      const drafts = [...this.#unsaved];
      this.#unsaved.clear();
      this.#change({ edited: this.#state.edited, status: "saving" });
      this.#lastSave = this.#lastSave.then(() => this.#saveAll(drafts));
    }
    // What changes meanwhile is saved in the place of what waited before it.
    let save: Promise<void>;
    do {
      save = this.#lastSave;
      await save;
    } while (save !== this.#lastSave);
    return this.#unsaved.size === 0;
  };

  /** For configurations that are no more: what could not be saved of them must not hold up the others. */
  forgetUnlisted(configurations: { id: string }[]): void {
    for (const id of this.#state.edited.keys()) {
      if (!configurations.some((listed) => listed.id === id)) this.forget(id);
    }
  }

  forget(configurationId: string): void {
    this.#unsaved.delete(configurationId);
    this.#settle(configurationId);
  }

  async #saveAll(drafts: [string, Draft][]): Promise<void> {
    for (const [configurationId, draft] of drafts) await this.#save(configurationId, draft);
  }

  async #save(configurationId: string, draft: Draft): Promise<void> {
    // A later change is saved with all that this one holds, and tells of itself.
    const isNewest = () => this.#state.edited.get(configurationId) === draft.changes;
    if (!isNewest()) return;
    try {
      await draft.save(configurationId, draft.changes);
    } catch (reason) {
      if (isNewest()) {
        this.#unsaved.set(configurationId, draft);
        const error = translateOrvantaError(reason);
        this.#change({ edited: this.#state.edited, status: "failed", error });
      }
      return;
    }
    if (isNewest()) this.#settle(configurationId);
  }

  /** What the host knows is no draft any more. */
  #settle(configurationId: string): void {
    const edited = new Map(this.#state.edited);
    edited.delete(configurationId);
    this.#change(edited.size === 0 ? { edited, status: "saved" } : { ...this.#state, edited });
  }

  #change(state: DraftsState): void {
    this.store.setState(state, true);
  }
}
