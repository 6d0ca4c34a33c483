import { useOwnedAddress } from "../../kit/pictures/index.ts";

/** An address under which the page shows a picture that it holds itself, for as long as it is shown. */
export function useBlobAddress(blob: Blob | undefined): string | undefined {
  return useOwnedAddress(blob ?? "", blob && (() => URL.createObjectURL(blob))).address;
}
