import { useEffect, useEffectEvent } from "react";
import { useDesktopStore } from "../record/index.ts";

/** Asks again for what a lost server could not answer, as soon as it is back. */
export function useServerReturn(hasFailed: boolean, ask: () => void): void {
  const isConnected = useDesktopStore(({ connection }) => connection.status === "connected");
  const askAgain = useEffectEvent(() => {
    if (hasFailed) ask();
  });
  useEffect(() => {
    if (isConnected) askAgain();
  }, [isConnected]);
}
