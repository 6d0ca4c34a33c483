import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { useEffect, useMemo, useState } from "react";
import { useDesktopStore } from "../record/index.ts";

/**
 * The address under which the page shows an image. The browser takes none from a server without a
 * certificate, so the page loads such a one itself; until it is there, there is none.
 */
export function useServerImage(image: string | null = ""): string | undefined {
  const serverUrl = useDesktopStore((state) => state.connection.serverUrl);
  const server = URL.parse(serverUrl);
  const url = image ? URL.parse(image, server?.href) : null;
  const address = url?.href;
  const isPlain = url?.protocol === "http:" && url.origin === server?.origin;
  const [loaded, setLoaded] = useState<{ address?: string; content: string }>();

  useEffect(() => {
    if (!address || !isPlain) return undefined;
    const controller = new AbortController();
    let content = "";
    fetch(address, { signal: controller.signal })
      .then((response) => (response.ok ? response.blob() : Promise.reject(response)))
      .then((blob) => {
        if (controller.signal.aborted) return;
        content = URL.createObjectURL(blob);
        setLoaded({ address, content });
      })
      .catch(() => {
        // What stands in for a missing image stays.
      });
    return () => {
      controller.abort();
      URL.revokeObjectURL(content);
    };
  }, [address, isPlain]);

  if (!isPlain) return address;
  return loaded?.address === address ? loaded?.content : undefined;
}

/** With an avatar that can be shown. */
interface SignedInUser extends WorkflowAuthUser {
  /** Whether the server is there to say so. */
  isConfirmed: boolean;
}

/** Whoever is signed in; the same object as long as they look the same. */
export function useSignedInUser(): SignedInUser | undefined {
  const user = useDesktopStore((state) => state.connection.user);
  const isConfirmed = useDesktopStore((state) => state.connection.status === "connected");
  const avatarUrl = useServerImage(user?.avatarUrl);
  return useMemo(() => user && { ...user, avatarUrl, isConfirmed }, [user, avatarUrl, isConfirmed]);
}
