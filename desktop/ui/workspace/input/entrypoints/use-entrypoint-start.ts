import { useEffect, useRef, useState } from "react";
import { run, showError } from "../../../store/index.ts";

interface EntrypointStart {
  entrypointId: string;
  status: "starting" | "failed";
}

/** Starts runs, one at a time. The last start is told as long as there is no run to look at. */
export function useEntrypointStart() {
  const [lastStart, setLastStart] = useState<EntrypointStart>();
  const underWay = useRef<object>(undefined);
  // There is a run to look at by now, or another project. What still fails is told there.
  useEffect(
    () => () => {
      underWay.current = undefined;
      setLastStart(undefined);
    },
    [],
  );

  async function start(entrypointId: string, args: string[]): Promise<void> {
    if (underWay.current) return;
    const token = {};
    underWay.current = token;
    setLastStart({ entrypointId, status: "starting" });
    let failure: EntrypointStart | undefined;
    try {
      await run(args, { entrypointId });
    } catch (error) {
      if (underWay.current !== token) return;
      showError(error);
      failure = { entrypointId, status: "failed" };
    }
    if (underWay.current !== token) return;
    underWay.current = undefined;
    setLastStart(failure);
  }

  return { lastStart, start };
}
