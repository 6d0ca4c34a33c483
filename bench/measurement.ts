import type { TestContext } from "node:test";

/** One measured figure, with what it must not exceed where that is known. */
export interface Measurement {
  what: string;
  value: number;
  unit: string;
  atMost?: number;
}

/** The middle one of several tries: a busy machine disturbs it least. */
export async function median(tries: number, measure: () => Promise<number>): Promise<number> {
  const values: number[] = [];
  for (let index = 0; index < tries; index += 1) values.push(await measure());
  return middle(values);
}

export function middle(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
}

/** How long it takes, in milliseconds. */
export async function time(operation: () => unknown): Promise<number> {
  const startedAt = performance.now();
  await operation();
  return performance.now() - startedAt;
}

/** Measures with what else a test starts: it is closed in the same way. */
export async function asInTest<Result>(
  measure: (t: Pick<TestContext, "after">) => Promise<Result>,
): Promise<Result> {
  const closing: (() => unknown)[] = [];
  try {
    return await measure({ after: (close) => closing.push(close as () => unknown) });
  } finally {
    for (const close of closing) await close();
  }
}
