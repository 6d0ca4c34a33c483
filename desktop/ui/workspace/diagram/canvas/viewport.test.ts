/*
 * Checks the viewport arithmetic with plain numbers, without a page. A viewport is the graph's
 * offset on the canvas in pixels plus a scale, and the expected values follow from a margin of 12
 * and scales from 0.35 to 1.8.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { fitDiagram, scrollDiagram, zoomDiagramAt, zoomDiagramBy } from "./viewport.ts";

test("a graph is fitted without being enlarged, and never becomes too small to be found", () => {
  const canvas = { width: 524, height: 424 };
  const fit = (width: number, height: number) => fitDiagram(canvas, { width, height });
  assert.deepEqual(fit(224, 124), { x: 150, y: 150, scale: 1 });
  // The margins leave 500 of 524 pixels, so a width of 1000 is halved. The height becomes 50 and
  // is centred: (424 - 50) / 2 = 187.
  assert.deepEqual(fit(1000, 100), { x: 12, y: 187, scale: 0.5 });
  // Fitting would need a scale of 0.08; at 0.35 the graph overflows and starts at the margin.
  assert.deepEqual(fit(5000, 5000), { x: 12, y: 12, scale: 0.35 });
});

test("what is under the pointer stays there, up to the largest scale", () => {
  const zoomed = zoomDiagramAt({ x: 10, y: 20, scale: 1 }, 1.5, { x: 110, y: 120 });
  // The pointer is 100 from the graph's corner, which grows to 150: 110 - 150 = -40 and 120 - 150
  // = -30.
  assert.deepEqual(zoomed, { x: -40, y: -30, scale: 1.5 });
  const largest = { x: 5, y: 5, scale: 1.8 };
  assert.deepEqual(zoomDiagramAt(largest, 1.12, { x: 90, y: 9 }), largest);
});

test("a button zooms from the graph's corner while that is in sight, and else from the middle", () => {
  const canvas = { width: 500, height: 400 };
  const large = { width: 2000, height: 2000 };
  const narrow = { width: 300, height: 2000 };
  // With the corner out of sight, the middle (250, 200) stays put: from x 150, 250 - 100 * 1.5 =
  // 100.
  const cases = [
    { from: [12, 12, 1], step: 0.5, to: [12, 12, 1.5] },
    { from: [499, 0, 1], step: -0.5, to: [499, 0, 0.5] },
    { from: [150, -200, 1], step: 0.5, to: [100, -400, 1.5] },
    { from: [-150, 12, 1], step: -0.5, to: [50, 106, 0.5] },
    { from: [-150, -200, 1.8], step: 0.5, to: [-150, -200, 1.8] },
    { from: [-150, -200, 0.35], step: -0.5, to: [-150, -200, 0.35] },
    // It would lose its left or its right steps, though there is room for all.
    { graph: narrow, from: [12, -200, 1], step: 0.5, to: [12, -400, 1.5] },
    { graph: narrow, from: [100, 12, 1], step: 0.5, to: [38, 12, 1.5] },
  ];
  for (const { graph = large, from, step, to } of cases) {
    const [x, y, scale] = from as [number, number, number];
    const zoomed = zoomDiagramBy({ x, y, scale }, step, canvas, graph);
    assert.deepEqual([zoomed.x, zoomed.y, zoomed.scale], to);
  }
});

test("a turn of the wheel moves the graph up to its ends, and leaves what can be seen whole", () => {
  const graph = { width: 500, height: 2000 };
  const turn = (from: [x: number, y: number], by: [x: number, y: number]) => {
    const view = { x: from[0], y: from[1], scale: 0.5 };
    const turned = scrollDiagram(view, { x: by[0], y: by[1] }, { width: 524, height: 424 }, graph);
    return [turned.x, turned.y];
  };
  assert.deepEqual(turn([137, 12], [30, 100]), [137, -88]);
  assert.deepEqual(turn([137, -88], [-30, -900]), [137, 12]);
  // At half scale the graph is 1000 high, so its lower end stops at 424 - 12 - 1000 = -588.
  assert.deepEqual(turn([137, -88], [0, 900]), [137, -588]);
  // It has been dragged beyond an end, and out of sight.
  assert.deepEqual(turn([-40, 300], [0, -100]), [-40, 300]);
  // Turning back towards the graph works: y drops by 100, while x would reach 50 but stops at the
  // margin.
  assert.deepEqual(turn([-40, 300], [-90, 100]), [12, 200]);
});
