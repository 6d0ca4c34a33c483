import { KEPT_REPORT_ENTRIES, REPORT_ENTRIES_BATCH } from "@orvanta/shared/run-process";

/** So many entries are copied when one of them changes. */
const PART_LENGTH = 128;

/**
 * A list of a live run, which may have tens of thousands of entries while each event changes one or two. An
 * event of a long run must not take longer than one of a run that has just begun.
 *
 * Whoever holds a version keeps it as it is: a change gives a new one, which shares all but a few entries
 * with the one before. No two entries have the same key.
 */
export class KeyedList<Entry, Key> {
  readonly length: number;
  readonly #readKey: (entry: Entry) => Key;
  /** Each as long as a part may be, except for the last. */
  readonly #parts: readonly Entry[][];
  /** Where the entries stand. Only the newest version knows it; an older one that is asked finds out again. */
  #places?: Map<Key, number>;
  #entries?: Entry[];

  private constructor(
    readKey: (entry: Entry) => Key,
    parts: readonly Entry[][],
    length: number,
    places?: Map<Key, number>,
  ) {
    this.#readKey = readKey;
    this.#parts = parts;
    this.length = length;
    this.#places = places;
  }

  static from<Entry, Key>(
    entries: readonly Entry[],
    readKey: (entry: Entry) => Key,
  ): KeyedList<Entry, Key> {
    return new KeyedList(readKey, split(entries), entries.length);
  }

  /** The same list at every call. */
  toArray(): Entry[] {
    return (this.#entries ??= this.#parts.flat());
  }

  at(place: number): Entry | undefined {
    return this.#parts[Math.floor(place / PART_LENGTH)]?.[place % PART_LENGTH];
  }

  get last(): Entry | undefined {
    return this.at(this.length - 1);
  }

  findPlace(key: Key): number | undefined {
    return this.#readPlaces().get(key);
  }

  find(key: Key): Entry | undefined {
    const place = this.findPlace(key);
    return place === undefined ? undefined : this.at(place);
  }

  /** With the entry at the place, which may be the one behind the last. */
  put(place: number, entry: Entry): KeyedList<Entry, Key> {
    const places = this.#handOverPlaces();
    const old = this.at(place);
    if (old !== undefined) places.delete(this.#readKey(old));
    places.set(this.#readKey(entry), place);
    const index = Math.floor(place / PART_LENGTH);
    const part = this.#parts[index]?.slice() ?? [];
    part[place % PART_LENGTH] = entry;
    const parts = this.#parts.slice();
    parts[index] = part;
    return new KeyedList(this.#readKey, parts, Math.max(this.length, place + 1), places);
  }

  /** Costs as much as stands behind the entry. */
  remove(key: Key): KeyedList<Entry, Key> {
    const place = this.findPlace(key);
    if (place === undefined) return this;
    const places = this.#handOverPlaces();
    places.delete(key);
    const kept = Math.floor(place / PART_LENGTH);
    const others = this.#parts.slice(kept).flat();
    others.splice(place % PART_LENGTH, 1);
    for (let moved = place; moved < this.length - 1; moved += 1) {
      places.set(this.#readKey(others[moved - kept * PART_LENGTH]!), moved);
    }
    const parts = [...this.#parts.slice(0, kept), ...split(others)];
    return new KeyedList(this.#readKey, parts, this.length - 1, places);
  }

  /** Changes any number of entries; costs as much as the list is long. */
  change(change: (entries: Entry[]) => Entry[]): KeyedList<Entry, Key> {
    const entries = this.toArray();
    const changed = change(entries);
    return changed === entries ? this : KeyedList.from(changed, this.#readKey);
  }

  /** Without the oldest of a run that goes on and on, as its own report does. */
  dropOldest(isNeeded = (_entry: Entry) => false): KeyedList<Entry, Key> {
    const excess = this.length - KEPT_REPORT_ENTRIES;
    if (excess < REPORT_ENTRIES_BATCH) return this;
    return this.change((entries) =>
      entries.filter((entry, place) => place >= excess || isNeeded(entry)),
    );
  }

  #handOverPlaces(): Map<Key, number> {
    const places = this.#readPlaces();
    this.#places = undefined;
    return places;
  }

  #readPlaces(): Map<Key, number> {
    return (this.#places ??= new Map(
      this.toArray().map((entry, place) => [this.#readKey(entry), place]),
    ));
  }
}

function split<Entry>(entries: readonly Entry[]): Entry[][] {
  return Array.from({ length: Math.ceil(entries.length / PART_LENGTH) }, (_, part) =>
    entries.slice(part * PART_LENGTH, (part + 1) * PART_LENGTH),
  );
}
