/*
 * Checks two pure functions without drawing anything: which control a parameter resolves to, and
 * where the advanced options are placed beside their anchor. The first test runs a table of
 * parameters, the second compares whole positions.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { resolveParamControl } from "./param-control.ts";
import { placeAdvancedOptions } from "./place-advanced-options.ts";

const options = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ value: String(index) }));

test("each parameter gets the control that was made for it", () => {
  const picture = JSON.stringify({ id: "1", storage: "local", mimeType: "image/png" });
  // Many rows set two properties against each other to fix which wins: boolean over options, file
  // and number over a date control. Four and five options mark the limit between radio and select.
  const cases: [Partial<WorkflowParamDefinition>, string, value?: string][] = [
    [{ type: "boolean", control: "select", options: options(2) }, "switch"],
    [{ options: [] }, "no-options"],
    [{ control: "checkboxes" }, "no-options"],
    [{ options: options(4) }, "radio"],
    [{ options: options(5) }, "select"],
    [{ options: options(5), control: "radio" }, "radio"],
    [{ options: options(2), control: "select", multiple: true }, "checkboxes"],
    [{ options: options(2), control: "textarea" }, "textarea"],
    [{ options: options(2), control: "text", type: "number" }, "number"],
    [{ multiple: true }, "text"],
    [{ type: "file", accept: ["IMAGE/png"] }, "images"],
    [{ type: "file", name: "coverImage" }, "images"],
    [{ type: "file" }, "images", picture],
    [{ type: "file", accept: ["application/pdf"], control: "date" }, "file"],
    [{ type: "number", control: "date" }, "number"],
    [{ control: "date-range" }, "date-range"],
  ];
  for (const [param, control, value = ""] of cases) {
    // The name "p" comes first so that a row can replace it, as "coverImage" does; by itself it
    // doesn't hint at an image.
    assert.equal(
      resolveParamControl({ name: "p", ...param }, value),
      control,
      JSON.stringify(param),
    );
  }
});

test("the advanced options open where there is room for them", () => {
  const place = (top: number, width = 1000) =>
    placeAdvancedOptions({ left: 40, right: 80, top, bottom: top + 30 }, { width, height: 800 });
  // The anchor ends at 130, and 8 more makes 138.
  assert.deepEqual(place(100), { left: 40, width: 336, top: 138, maxHeight: 320 });
  // Only 70 remain below the anchor, so it opens upwards: 800 - 700 + 8 = 108.
  assert.deepEqual(place(700), { left: 40, width: 336, bottom: 108, maxHeight: 320 });
  assert.deepEqual(place(100, 200), { left: 12, width: 240, top: 138, maxHeight: 320 });
});
