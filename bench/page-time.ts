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
