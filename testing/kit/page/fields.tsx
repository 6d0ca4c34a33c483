/*
 * Draws the same list of parameters as two forms, one plain and one in the settings variant. Each
 * form keeps its own values, starting from the defaults; an edit passes through
 * `changeParamFormValue`, and the button runs the check and leaves its result on `window`. Uploads
 * from both forms wait in one shared list until somebody calls their resolvers. Only the plain
 * form puts its values, a way to change them and that list on `window`.
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useState } from "react";
import type { WorkflowFileReference } from "../../../desktop/ui/model/conversations/index.ts";
import {
  changeParamFormValue,
  createDefaultFormValues,
  type ParamFormValues,
} from "../../../desktop/ui/model/params/index.ts";
import { Button } from "../../../desktop/ui/kit/controls/index.ts";
import {
  ParamsForm,
  useParamIssues,
} from "../../../desktop/ui/workspace/input/params-form/index.ts";
import styles from "./gallery.module.css";
import { Part } from "./part.tsx";

/**
 * The values are the labels in lower case: `Rye` becomes `rye`, which the default of `bread` has
 * to match. `oven` offers the first two, Rye and Spelt.
 */
const BREADS = ["Rye", "Spelt", "Wheat"].map((label) => ({ value: label.toLowerCase(), label }));

/** One parameter for each control that there is. */
const ORDER: WorkflowParamDefinition[] = [
  { name: "customer", label: "Customer", required: true, flag: "--customer", shortFlag: "-c" },
  { name: "loaves", label: "Loaves", type: "number", defaultValue: "2.5" },
  { name: "sliced", label: "Sliced", type: "boolean", flag: "--sliced" },
  { name: "bread", label: "Bread", options: BREADS, defaultValue: "rye" },
  {
    name: "size",
    label: "Size",
    description: "Of a loaf, in grams.",
    options: [250, 500, 750, 1000, 1500].map((size) => ({ value: String(size) })),
  },
  {
    name: "extras",
    label: "Extras",
    control: "checkboxes",
    options: [
      { value: "seeds", label: "Seeds", description: "Pumpkin, flax and sunflower." },
      { value: "nuts", label: "Nuts" },
    ],
  },
  {
    name: "ribbon",
    label: "Ribbon",
    control: "radio",
    options: [{ value: "#1c654c", label: "Green" }, { value: "#b3332e" }],
  },
  { name: "day", label: "Day", control: "date", defaultValue: "2026-05-02" },
  { name: "opens", label: "Opens", control: "time", defaultValue: "07:30:00" },
  { name: "pickup", label: "Pickup", control: "datetime" },
  {
    name: "holidays",
    label: "Holidays",
    control: "date-range",
    defaultValue: "2026-12-24/2027-01-06",
  },
  { name: "address", label: "Address", defaultValue: "Harbour Road 14, beside the old mill" },
  {
    name: "note",
    label: "Note",
    control: "textarea",
    description: "What else the baker must know.",
  },
  { name: "image", label: "Picture", type: "file" },
  { name: "recipe", label: "Recipe", type: "file" },
  { name: "oven", label: "Oven", panel: "auxiliary", required: true, options: BREADS.slice(0, 2) },
  { name: "since", label: "Customer since", panel: "auxiliary", control: "date" },
  { name: "degrees", label: "Degrees", panel: "auxiliary", type: "number", defaultValue: "220" },
];

/**
 * The id also makes the file name, so `tart` gives `tart.png`. All else is fixed, which keeps the
 * outcome the same from run to run.
 */
function createPicture(id: string): WorkflowFileReference {
  return {
    id,
    name: `${id}.png`,
    mimeType: "image/png",
    size: 2048,
    kind: "image",
    storage: "local",
    createdAt: "2026-05-02T08:00:00.000Z",
  };
}

/** Each waits until a test, or whoever tries the page, answers with the names of files. */
const uploads: ((ids: string[]) => void)[] = [];
/**
 * Each call adds one resolver at the end of `uploads`, so an index there is the order of the calls
 * over both forms; nothing here takes entries out. Answering with `["rye", "oven"]` gives two
 * pictures, an empty list gives none, and a second answer to the same call has no effect, as a
 * promise settles once.
 */
const upload = () =>
  new Promise<WorkflowFileReference[]>((resolve) =>
    uploads.push((ids) => resolve(ids.map(createPicture))),
  );

export function Fields() {
  return (
    <>
      <Order title="Fields" />
      <Order title="Fields of settings" variant="settings" />
    </>
  );
}

function Order({ title, variant }: { title: string; variant?: "settings" }) {
  // Passed as a function, so that the defaults are worked out when the form mounts and not on each
  // render.
  const [values, setValues] = useState<ParamFormValues>(() => createDefaultFormValues(ORDER));
  const { issues, check } = useParamIssues(ORDER, values);
  // Sets one value as it is, without `changeParamFormValue`. Building on `current` lets several
  // calls before the next render all count.
  const change = (name: string, value: string) =>
    setValues((current) => ({ ...current, [name]: value }));
  // Repeated on each render, because a change makes a new `values` object and the one on `window`
  // would otherwise be out of date. The settings form stays out, or it would take the place of the
  // plain form's values.
  if (!variant) Object.assign(window, { order: { values, change, uploads } });
  return (
    <Part title={title} className={variant ? styles.third : styles.twoThirds}>
      <ParamsForm
        params={ORDER}
        values={values}
        issues={issues}
        variant={variant}
        auxiliaryPresentation={variant ? "inline" : "popover"}
        onChange={(name, edit) => setValues((all) => changeParamFormValue(all, name, edit))}
        onFileUpload={upload}
        onAddClipboardImage={upload}
        onOpenAttachment={() => Promise.reject(new Error("The file is gone."))}
        onResolveAttachmentPreview={() => "/brand/orvanta-icon.svg"}
        onSubmitRequest={() => Object.assign(window, { submitted: true })}
      />
      <Button onClick={() => Object.assign(window, { canSend: check() })}>Order</Button>
    </Part>
  );
}
