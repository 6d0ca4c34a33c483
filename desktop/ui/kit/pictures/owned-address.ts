import { useEffect, useEffectEvent, useState } from "react";

interface OwnedAddress {
  address?: string;
  isLoading: boolean;
  error?: unknown;
}

type LoadAddress = () => string | null | undefined | Promise<string | null | undefined>;

/**
 * Asks for the address of a picture, once for each key. An address that begins with "blob:" holds the
 * picture's bytes until it is revoked; that happens as soon as the view that asked has no more use for it.
 */
export function useOwnedAddress(key: string | Blob, load: LoadAddress | undefined): OwnedAddress {
  const [answer, setAnswer] = useState<OwnedAddress & { key: string | Blob }>();
  const canLoad = load !== undefined;
  const ask = useEffectEvent(() => load?.());

  useEffect(() => {
    if (!canLoad) return undefined;
    let isWanted = true;
    let held: string | undefined;
    async function read(): Promise<void> {
      try {
        const address = (await ask()) ?? undefined;
        if (!isWanted) return release(address);
        held = address;
        setAnswer({ key, address, isLoading: false });
      } catch (error) {
        if (isWanted) setAnswer({ key, error, isLoading: false });
      }
    }
    void read();
    return () => {
      isWanted = false;
      release(held);
      setAnswer(undefined);
    };
  }, [key, canLoad]);

  return canLoad && answer?.key === key ? answer : { isLoading: canLoad };
}

function release(address: string | undefined): void {
  if (address?.startsWith("blob:")) URL.revokeObjectURL(address);
}
