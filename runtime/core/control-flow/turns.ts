/**
 * Quick nodes settle one after the other without a pause, and as long as they do, no timer fires, no
 * signal is heard and nothing else of the process goes on. So whoever starts a step asks first:
 *
 *     if (isTurnDue()) await giveTurn();
 */
const MAX_MS_WITHOUT_TURN = 20;

let lastTurn = performance.now();

export function isTurnDue(): boolean {
  return performance.now() - lastTurn > MAX_MS_WITHOUT_TURN;
}

export async function giveTurn(): Promise<void> {
  await new Promise<void>((resolve) => setImmediate(resolve));
  lastTurn = performance.now();
}
