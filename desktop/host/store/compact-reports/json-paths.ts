/** Places inside JSON values. */
import { isRecord, type JsonRecord, type JsonValue } from "@orvanta/shared/json";

/** Keys of objects (texts) and positions in lists (numbers); one never stands for the other. */
export type JsonPath = (string | number)[];

/** The value at the path, or undefined where the path leads nowhere. */
export function readJsonPath(value: JsonValue, path: JsonPath): JsonValue | undefined {
  let place: JsonValue | undefined = value;
  for (const segment of path) {
    if (typeof segment === "number") place = Array.isArray(place) ? place[segment] : undefined;
    else place = isRecord(place) && Object.hasOwn(place, segment) ? place[segment] : undefined;
  }
  return place;
}

/** Places of one value, none of which lies inside another, and what is to stand there. */
export class JsonPlaces {
  #replacement?: JsonValue;
  #inside = new Map<string | number, JsonPlaces>();

  /** False, and nothing changes, when the place is, contains or lies inside one that is taken. */
  take(path: JsonPath, replacement: JsonValue): boolean {
    if (!this.#isFree(path)) return false;
    this.#put(path, replacement);
    return true;
  }

  #isFree(path: JsonPath, depth = 0): boolean {
    if (this.#replacement !== undefined) return false;
    if (depth === path.length) return this.#inside.size === 0;
    const next = this.#inside.get(path[depth]!);
    return !next || next.#isFree(path, depth + 1);
  }

  #put(path: JsonPath, replacement: JsonValue, depth = 0): void {
    if (depth === path.length) {
      this.#replacement = replacement;
      return;
    }
    const next = this.#inside.get(path[depth]!) ?? new JsonPlaces();
    this.#inside.set(path[depth]!, next);
    next.#put(path, replacement, depth + 1);
  }

  /** A copy of the value with the replacements; everything beside the places is shared with it. */
  replaceIn(value: JsonValue): JsonValue {
    if (this.#replacement !== undefined) return this.#replacement;
    if (this.#inside.size === 0) return value;
    const copy = (Array.isArray(value) ? [...value] : { ...(value as object) }) as JsonRecord;
    for (const [segment, place] of this.#inside) copy[segment] = place.replaceIn(copy[segment]!);
    return copy;
  }
}
