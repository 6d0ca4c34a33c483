/**
 * The lists of a live run, which every event searches and changes. An event of a run with thousands of
 * entries must not take longer than one of a run that has just begun.
 */
import { KEPT_REPORT_ENTRIES, REPORT_ENTRIES_BATCH } from "@orvanta/shared/run-process";

/** Lists that were made in the batch under way: nobody else holds them, so they may be changed. */
let ownLists: Set<object> | undefined;

/**
 * Whoever holds a record may keep it, so an event changes a copy of a list. Events that are applied
 * together share one copy.
 */
export function shareListCopies<Result>(applyBatch: () => Result): Result {
  ownLists = new Set();
  try {
    return applyBatch();
  } finally {
    ownLists = undefined;
  }
}

/** Keeps the latest entries, as the run's own report does. */
export function dropOldest<Entry>(list: Entry[], isNeeded = (_entry: Entry) => false): Entry[] {
  const excess = list.length - KEPT_REPORT_ENTRIES;
  if (excess < REPORT_ENTRIES_BATCH) return list;
  return list.filter((entry, place) => place >= excess || isNeeded(entry));
}

/** Finds entries by a key that no two of them share, and remembers beside each list where they stand. */
export class KeyedLists<Entry, Key> {
  readonly #readKey: (entry: Entry) => Key;
  readonly #places = new WeakMap<Entry[], Map<Key, number>>();

  constructor(readKey: (entry: Entry) => Key) {
    this.#readKey = readKey;
  }

  findPlace(list: Entry[], key: Key): number | undefined {
    return this.#readPlaces(list).get(key);
  }

  find(list: Entry[], key: Key): Entry | undefined {
    const place = this.findPlace(list, key);
    return place === undefined ? undefined : list[place];
  }

  /** The list with the entry at the place, which may be the one behind the last. */
  put(list: Entry[], place: number, entry: Entry): Entry[] {
    const next = this.#splice(list, place, entry);
    this.#readPlaces(next).set(this.#readKey(entry), place);
    return next;
  }

  remove(list: Entry[], key: Key): Entry[] {
    const place = this.findPlace(list, key);
    if (place === undefined) return list;
    const next = this.#splice(list, place);
    const places = this.#readPlaces(next);
    for (let moved = place; moved < next.length; moved += 1) {
      places.set(this.#readKey(next[moved]!), moved);
    }
    return next;
  }

  /** Replaces what stands at the place; whoever calls notes where the new entries stand. */
  #splice(list: Entry[], place: number, ...entries: Entry[]): Entry[] {
    const places = this.#readPlaces(list);
    if (place < list.length) places.delete(this.#readKey(list[place]!));
    if (ownLists?.has(list)) {
      list.splice(place, 1, ...entries);
      return list;
    }
    const next = list.toSpliced(place, 1, ...entries);
    ownLists?.add(next);
    // The old list must not find what only the new one has; it is rarely asked again.
    this.#places.delete(list);
    this.#places.set(next, places);
    return next;
  }

  #readPlaces(list: Entry[]): Map<Key, number> {
    let places = this.#places.get(list);
    if (!places) {
      places = new Map(list.map((entry, place) => [this.#readKey(entry), place]));
      this.#places.set(list, places);
    }
    return places;
  }
}
