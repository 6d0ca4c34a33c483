import { existsSync } from "node:fs";
import { sessionBus, systemBus, type MessageBus } from "@jellybrick/dbus-next";

/** Connects to the session's or the system's message bus; fails where there is none. */
export async function connectBus(kind: "session" | "system"): Promise<MessageBus> {
  const address = process.env["DBUS_SESSION_BUS_ADDRESS"];
  const runtimeBus = `${process.env["XDG_RUNTIME_DIR"]}/bus`;
  if (kind === "session" && !address && !existsSync(runtimeBus)) {
    throw new Error("This session has no message bus.");
  }
  const bus =
    kind === "system"
      ? systemBus()
      : sessionBus({ busAddress: address ?? `unix:path=${runtimeBus}` });
  await new Promise<void>((resolve, reject) => {
    bus.once("connect", resolve);
    bus.once("error", reject);
  });
  // A bus that goes away later takes the tray with it and nothing else.
  bus.on("error", () => {});
  return bus;
}
