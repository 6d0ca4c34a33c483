import { useEffect, useEffectEvent } from "react";
import { useDesktopStore } from "../record/index.ts";

/** Asks again for what the server could not answer, or not without its user, as soon as both are there. */
export function useServerReturn(hasFailed: boolean, ask: () => void): void {
  const isThere = useDesktopStore(
    ({ connection: { status, user } }) => status === "connected" && user !== undefined,
  );
  const askAgain = useEffectEvent(() => {
    if (hasFailed) ask();
  });
  useEffect(() => {
    if (isThere) askAgain();
  }, [isThere]);
}
