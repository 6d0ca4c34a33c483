import assert from "node:assert/strict";
import { test } from "node:test";
import { placeIntroCard } from "./place-intro-card.ts";

test("an intro card opens beside its badge, where there is more room", () => {
  const place = (align: "start" | "end", left: number, top: number, width = 1000) =>
    placeIntroCard(align)(
      { left, right: left + 40, top, bottom: top + 40 },
      { width, height: 700 },
    );
  assert.deepEqual(place("start", 0, 100), { left: 12, width: 340, maxHeight: 420, top: 150 });
  assert.deepEqual(place("end", 900, 560), { left: 600, width: 340, maxHeight: 420, bottom: 150 });
  assert.deepEqual(place("start", 50, 100, 300), {
    left: 12,
    width: 276,
    maxHeight: 420,
    top: 150,
  });
});
