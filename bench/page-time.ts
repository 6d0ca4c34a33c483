/** What the window needs for something, in milliseconds. */
import type { TestPage } from "@orvanta/testing/page";

/** How long the page's thread was at work, in all or with some of it, since `Performance.enable` was sent. */
export async function readWorkTime(
  { window }: TestPage,
  kinds: readonly string[] = ["TaskDuration"],
): Promise<number> {
  const { metrics } = (await window.command("Performance.getMetrics")) as {
    metrics: { name: string; value: number }[];
  };
  const times = metrics.filter(({ name }) => kinds.includes(name)).map(({ value }) => value);
  return times.reduce((sum, time) => sum + time, 0) * 1000;
}

/** Until what an action has changed is on the screen. */
export async function timeFrame(page: TestPage, action: string): Promise<number> {
  const duration = await page.evaluate(`(async () => {
    const startedAt = performance.now();
    ${action};
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - startedAt;
  })()`);
  return Number(duration);
}

/** The longest time for which the page could do nothing else. Between tasks, a message to itself tells. */
export async function timeLongestTask(page: TestPage, watchedMs: number): Promise<number> {
  const longest = await page.evaluate(`new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    const startedAt = performance.now();
    let last = startedAt;
    let longest = 0;
    port1.onmessage = () => {
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
      if (now - startedAt < ${watchedMs}) port2.postMessage(0);
      else resolve(longest);
    };
    port2.postMessage(0);
  })`);
  return Number(longest);
}
