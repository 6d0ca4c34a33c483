import { useSettled } from "../../../kit/controls/index.ts";

const TYPING_PAUSE_MS = 800;

/** Half a time zone is no mistake: what is wrong is told once the user pauses, and gone as soon as it is right. */
export function useToldError(error: string | undefined): string | undefined {
  const settled = useSettled(error, TYPING_PAUSE_MS);
  return error && settled;
}
