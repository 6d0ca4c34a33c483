/*
 * Asks the host for the connection once, after the first render, and moves from loading to either
 * ready or failed. Later changes of the connection aren't followed.
 */
import { useEffect, useState } from "react";
import type { ConnectionInfo } from "../../../host/bridge/index.ts";

export type ConnectionView =
  | { status: "loading" }
  | { status: "ready"; connection: ConnectionInfo }
  | { status: "failed"; message: string };

/** The connection as the host holds it when the page starts. */
export function useConnection(): ConnectionView {
  const [view, setView] = useState<ConnectionView>({ status: "loading" });
  useEffect(() => {
    // Belongs to this run of the effect: an answer that arrives after the cleanup is dropped.
    let isShown = true;
    const show = (next: ConnectionView) => isShown && setView(next);
    window.orvantaDesktop.getConnectionInfo().then(
      (connection) => show({ status: "ready", connection }),
      (error: Error) => show({ status: "failed", message: error.message }),
    );
    return () => {
      isShown = false;
    };
  }, []);
  return view;
}
