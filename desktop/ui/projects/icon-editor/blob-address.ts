import { useOwnedAddress } from "../../kit/pictures/index.ts";

/** Tells pictures apart that the page holds itself. */
const keys = new WeakMap<Blob, string>();
let lastKey = 0;

/** An address under which the page shows such a picture, for as long as it is shown. */
export function useBlobAddress(blob: Blob | undefined): string | undefined {
  const key = blob ? readKey(blob) : "";
  return useOwnedAddress(key, blob && (() => URL.createObjectURL(blob))).address;
}

function readKey(blob: Blob): string {
  const key = keys.get(blob) ?? String((lastKey += 1));
  keys.set(blob, key);
  return key;
}
