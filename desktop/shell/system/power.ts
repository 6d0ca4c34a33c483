interface PowerEvents {
  onSuspend(): void;
  onResume(): void;
}

const BEAT_MS = 2000;
/** A machine that is merely busy is never late by this much. */
const SLEEP_MS = 30_000;

/**
 * Notices that the machine slept by the time that is missing between two beats. Both notices then
 * come at the waking, which is when there is work to catch up with.
 */
function watchForGaps(events: PowerEvents): () => void {
  let last = Date.now();
  const timer = setInterval(() => {
    const now = Date.now();
    if (now - last > SLEEP_MS) {
      events.onSuspend();
      events.onResume();
    }
    last = now;
  }, BEAT_MS).unref();
  return () => clearInterval(timer);
}

/** Linux tells before it sleeps and after it woke. */
async function watchLinuxLogin(events: PowerEvents): Promise<() => void> {
  const { connectBus } = await import("./linux-bus.ts");
  const bus = await connectBus("system");
  const login = await bus.getProxyObject("org.freedesktop.login1", "/org/freedesktop/login1");
  login.getInterface("org.freedesktop.login1.Manager").on("PrepareForSleep", (begins: boolean) => {
    if (begins) events.onSuspend();
    else events.onResume();
  });
  return () => bus.disconnect();
}

/** Tells when the machine falls asleep and wakes, until the returned function is called. */
export function watchPower(events: PowerEvents): () => void {
  if (process.platform !== "linux") return watchForGaps(events);
  const watch = watchLinuxLogin(events).catch(() => watchForGaps(events));
  return () => void watch.then((stop) => stop());
}
