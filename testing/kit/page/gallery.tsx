/** Every piece of the kit on one page, to look at and to try. */
import { useState } from "react";
import { Button } from "../../../desktop/ui/kit/controls/index.ts";
import { PageHeader } from "../../../desktop/ui/kit/sheets/index.ts";
import { Buttons, Chosen, FilledIn } from "./controls.tsx";
import { Fields } from "./fields.tsx";
import styles from "./gallery.module.css";
import { Entries, GrowingPane, RunMetrics, RunSteps } from "./lists.tsx";
import { Overlays } from "./overlays.tsx";
import { Panels } from "./panels.tsx";
import { OnSheets } from "./sheets.tsx";
import { States, Tones } from "./states.tsx";
import { Searched, Texts } from "./texts.tsx";

/**
 * Holds no state of its own: the title bar button counts for itself, so a press there does not
 * draw the whole gallery again.
 */
export function Gallery() {
  return (
    <main className={styles.page}>
      <PageHeader>
        <h1>Kit</h1>
        <TitlebarButton />
      </PageHeader>
      <Tones />
      <Buttons />
      <FilledIn />
      <Chosen />
      <Fields />
      <Entries />
      <Overlays />
      <RunSteps />
      <RunMetrics />
      <GrowingPane />
      <Texts />
      <Searched />
      <OnSheets />
      <States />
      <Panels />
    </main>
  );
}

/**
 * The count is in the label, so a press that gets through can be read from the page: `Pressed 0`
 * becomes `Pressed 1`. If the header kept the press from the button, the number would stay as it
 * was.
 */
function TitlebarButton() {
  const [count, setCount] = useState(0);
  return (
    <Button id="in-titlebar" onClick={() => setCount(count + 1)}>
      Pressed {count}
    </Button>
  );
}
