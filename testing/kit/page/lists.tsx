/** Things in rows, and text that grows. */
import { FileText, History, Network, SquareTerminal, Trash2 } from "lucide-react";
import { useState } from "react";
import { Button } from "../../../desktop/ui/kit/controls/index.ts";
import { List, ListEntry, Metric, Metrics, Step } from "../../../desktop/ui/kit/lists/index.ts";
import {
  MenuButton,
  MenuHeader,
  MenuItem,
  MenuSeparator,
} from "../../../desktop/ui/kit/overlays/index.ts";
import { AutoFollowScrollShell } from "../../../desktop/ui/kit/scroll/index.ts";
import { Well } from "../../../desktop/ui/kit/sheets/index.ts";
import { Ring, StatusDot } from "../../../desktop/ui/kit/states/index.ts";
import { joinClassNames } from "../../../desktop/ui/kit/theme/index.ts";
import styles from "./gallery.module.css";
import { Part } from "./part.tsx";

/**
 * Shows a row in each mix of current and busy: neither, current alone, busy alone, and both at
 * once. The last row has nothing but a title, to show how an entry looks without facts, mark or
 * actions.
 */
export function Entries() {
  // Shared by the first four rows, so that they differ only in title, mark and state.
  const facts = ["2026-05-01 14:03:11", "12.40s"];
  // Only the first row gets this menu. Its handlers are empty, so "Delete history" can be chosen
  // without any row going away; the disabled item and the one in the danger tone are there for
  // their looks.
  const actions = (
    <MenuButton title="More actions" size="sm">
      <MenuHeader>Run record</MenuHeader>
      <MenuItem icon={<History />} onSelect={() => {}}>
        View result
      </MenuItem>
      <MenuItem icon={<Network />} disabled onSelect={() => {}}>
        Diagram
      </MenuItem>
      <MenuSeparator />
      <MenuItem icon={<Trash2 />} tone="danger" onSelect={() => {}}>
        Delete history
      </MenuItem>
    </MenuButton>
  );
  return (
    <Part title="Entries" className={joinClassNames(styles.third, styles.ground)}>
      <List aria-label="Runs">
        <ListEntry
          title="At rest, with a title that is too long for its row and goes on in a second one"
          facts={facts}
          mark={<StatusDot tone="success" />}
          actions={actions}
        />
        <ListEntry title="Selected" facts={facts} mark={<StatusDot tone="danger" />} isCurrent />
        <ListEntry title="Running" facts={facts} mark={<Ring data-tone="running" />} isBusy />
        <ListEntry
          title="Selected, and it waits for you"
          facts={facts}
          mark={<StatusDot tone="waiting" />}
          isBusy
          isCurrent
        />
        <ListEntry title="One line" />
      </List>
    </Part>
  );
}

/**
 * The steps differ in what they leave out. The first has no state and no content, the failed one
 * holds output and starts open, the running one adds a detail beside its title, and the cleared
 * one has no icon. The states are fixed, so "Steeping" goes on running for as long as the page is
 * shown.
 */
export function RunSteps() {
  return (
    <Part title="Steps" className={styles.third}>
      <div>
        <Step icon={<FileText />} title="Read market-day/weather.ts" />
        <Step icon={<SquareTerminal />} title="Command failed: npm test" state="failed" defaultOpen>
          <Well>✖ a loaf more for every table</Well>
        </Step>
        <Step icon={<History />} title="Steeping" detail="3.20s" state="running" />
        <Step title="Without an icon" state="cleared" />
      </div>
    </Part>
  );
}

/**
 * Only the status is given a tone, so that a plain figure and a coloured one can be compared side
 * by side.
 */
export function RunMetrics() {
  return (
    <Part title="Figures" className={styles.third}>
      <Metrics>
        <Metric label="Entrypoint" value="Plan the baking [plan]" />
        <Metric label="Status" value="Done" tone="success" />
        <Metric label="Duration" value="12.40s" />
      </Metrics>
    </Part>
  );
}

/** Grows by a line whenever it is told to. */
export function GrowingPane() {
  const [lines, setLines] = useState(30);
  // The button stands outside the scrolling shell, so it stays within reach however far the lines
  // are scrolled.
  return (
    <Part title="Output" className={styles.third}>
      <AutoFollowScrollShell className={styles.pane}>
        {Array.from({ length: lines }, (_, line) => (
          <p key={line}>Line {line + 1}</p>
        ))}
      </AutoFollowScrollShell>
      <Button onClick={() => setLines(lines + 1)}>Add a line</Button>
    </Part>
  );
}
