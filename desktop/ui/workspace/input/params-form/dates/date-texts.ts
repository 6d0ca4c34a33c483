import { i18n } from "@orvanta/shared/i18n";
import { validateDateParamValue, type DateParamControl } from "../../../../model/params/index.ts";

const EMPTY_KEYS = {
  date: "selectDate",
  time: "selectDate",
  datetime: "selectDateTime",
  "date-range": "selectDateRange",
} as const;

/** What the user reads for a value. One that can't be read as its kind is shown as it is. */
export function formatDateParamDisplayValue(control: DateParamControl, value: string): string {
  if (value === "") return i18n.t(EMPTY_KEYS[control]);
  if (validateDateParamValue(control, value) !== undefined) return value;
  if (control === "datetime") return value.replace("T", " ");
  return control === "date-range" ? value.replace("/", " - ") : value;
}
