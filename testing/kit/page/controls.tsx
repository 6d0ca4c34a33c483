/** What can be pressed, filled in or chosen. */
import { Cloud, CloudUpload, Copy, HardDrive, Play, Plus, Trash2, X } from "lucide-react";
import { useState } from "react";
import {
  Button,
  Checkbox,
  DesktopIconButton,
  DesktopSwitch,
  Field,
  InlineToggle,
  Input,
  NumberInput,
  Radio,
  SearchField,
  SegmentedControl,
  Select,
  Slider,
  TextArea,
} from "../../../desktop/ui/kit/controls/index.ts";
import styles from "./gallery.module.css";
import { Part } from "./part.tsx";

/**
 * None of these buttons has a handler, so a press shows only how the button itself responds and
 * changes nothing else on the page. The first row goes through the variants at the default size,
 * the second through sizes, busy, disabled, square and icon-only. Buttons that hold just an icon
 * are given a title, since they have no text to name them.
 */
export function Buttons() {
  return (
    <Part title="Buttons">
      <div className={styles.row}>
        <Button variant="primary">
          <Play /> Run
        </Button>
        <Button>Cancel</Button>
        <Button variant="soft">
          <CloudUpload /> Publish
        </Button>
        <Button variant="ghost">
          <X /> Reset
        </Button>
        <Button variant="danger">
          <Trash2 /> Delete
        </Button>
      </div>
      <div className={styles.row}>
        <Button size="sm">Promote</Button>
        <Button size="lg">Open folder</Button>
        <Button variant="primary" isBusy>
          <CloudUpload /> Publishing
        </Button>
        <Button variant="primary" disabled>
          Save
        </Button>
        <Button isSquare title="New workflow">
          <Plus />
        </Button>
        <DesktopIconButton title="Close">
          <X />
        </DesktopIconButton>
        <DesktopIconButton title="Copy" size="sm" aria-pressed>
          <Copy />
        </DesktopIconButton>
      </div>
    </Part>
  );
}

/**
 * The inputs with a `defaultValue` keep what is typed by themselves; only the number is held by
 * this component. The issue at Email is fixed text that no check produces, so it stays even when
 * `mira@` is completed.
 */
export function FilledIn() {
  // A string and not a number, so that an emptied or half-typed entry can be held too. "At most
  // five" is only a note: no upper limit is passed, and what the input reports goes straight into
  // this state.
  const [tables, setTables] = useState("2");
  return (
    <Part title="What is filled in">
      <div className={styles.columns}>
        <Field label="Project name" isRequired>
          <Input defaultValue="Market day" />
        </Field>
        <Field label="Email" issue="Enter a valid email address.">
          <Input defaultValue="mira@" />
        </Field>
        <Field label="Tables" note="At most five">
          <NumberInput value={tables} onValueChange={setTables} />
        </Field>
        <Field label="Project UUID">
          <Input disabled defaultValue="7f3c21d4-90be-4c55" />
        </Field>
      </div>
      <SearchField placeholder="Search workspace name or path" hint="/" />
      <Field label="A word to the miller">
        <TextArea defaultValue="Please leave it at the back door." />
      </Field>
    </Part>
  );
}

/**
 * The place, the mode and the first switch show what they are handed, so each needs state here to
 * move at all. The second switch is fixed at off and disabled, hence it has no handler. The
 * checkboxes and radios start from `defaultChecked`; the shared name `flour` makes the browser
 * release 50 kg when 60 kg is chosen.
 */
export function Chosen() {
  // Without the type argument, the state would be inferred as `string` and no longer be held to
  // these two values.
  const [place, setPlace] = useState<"local" | "cloud">("local");
  const [mode, setMode] = useState<"form" | "raw">("form");
  const [isOn, setIsOn] = useState(true);
  return (
    <Part title="What is chosen">
      <div className={styles.row}>
        <Select aria-label="Order">
          <option>Recently edited</option>
          <option>By name</option>
        </Select>
        <SegmentedControl
          ariaLabel="Place"
          value={place}
          onValueChange={setPlace}
          options={[
            { value: "local", label: "Local", icon: <HardDrive /> },
            { value: "cloud", label: "Cloud", icon: <Cloud /> },
          ]}
        />
        <InlineToggle value={mode} onChange={setMode} left="Form" right="Raw" />
      </div>
      <div className={styles.row}>
        <DesktopSwitch checked={isOn} onCheckedChange={setIsOn} aria-label="Auto approve" />
        <DesktopSwitch checked={false} disabled aria-label="Never" />
        <Slider aria-label="Zoom" defaultValue={[30, 70]} />
      </div>
      <div className={styles.columns}>
        <div className={styles.stack}>
          <Checkbox defaultChecked note="Needs the night">
            Rye
          </Checkbox>
          <Checkbox>Raisin buns</Checkbox>
        </div>
        <div className={styles.stack}>
          <Radio name="flour" defaultChecked>
            50 kg
          </Radio>
          <Radio name="flour">60 kg</Radio>
        </div>
      </div>
    </Part>
  );
}
