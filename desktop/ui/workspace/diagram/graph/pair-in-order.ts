/**
 * Finds the longest list of pairs that stand in the same order on both sides, as a comparison of two texts
 * does with their lines. What could be paired in several ways stays alone.
 */
export function pairInOrder<Left, Right>(
  lefts: Left[],
  rights: Right[],
  fits: (left: Left, right: Right) => boolean,
): [Left, Right][] {
  const before = countPairs(lefts, rights, fits);
  const after = countPairs(lefts.toReversed(), rights.toReversed(), fits);
  const all = before[lefts.length]![rights.length]!;
  const pairs = lefts.flatMap((left, i) =>
    rights.flatMap((right, j) => {
      const others = before[i]![j]! + after[lefts.length - i - 1]![rights.length - j - 1]!;
      return others + 1 === all && fits(left, right) ? [[left, right] as [Left, Right]] : [];
    }),
  );
  const isSingle = (side: 0 | 1) => {
    const counts = Map.groupBy(pairs, (pair) => pair[side]);
    return (pair: [Left, Right]) => counts.get(pair[side])!.length === 1;
  };
  return pairs.filter(isSingle(0)).filter(isSingle(1));
}

/** How many pairs there can be among the first ones of both lists, by their numbers. */
function countPairs<Left, Right>(
  lefts: Left[],
  rights: Right[],
  fits: (left: Left, right: Right) => boolean,
): number[][] {
  const counts = [Array.from({ length: rights.length + 1 }, () => 0)];
  for (const left of lefts) {
    const above = counts.at(-1)!;
    const row = [0];
    for (const [j, right] of rights.entries()) {
      row.push(fits(left, right) ? above[j]! + 1 : Math.max(above[j + 1]!, row[j]!));
    }
    counts.push(row);
  }
  return counts;
}
