/** Sheets, and the columns beside them. */
import { Database, RefreshCw } from "lucide-react";
import { useState } from "react";
import { DesktopIconButton } from "../../../desktop/ui/kit/controls/index.ts";
import { Table } from "../../../desktop/ui/kit/lists/index.ts";
import { ResizableWorkspacePanel } from "../../../desktop/ui/kit/panels/index.ts";
import { PanelHeader, Sheet } from "../../../desktop/ui/kit/sheets/index.ts";
import { joinClassNames } from "../../../desktop/ui/kit/theme/index.ts";
import styles from "./gallery.module.css";
import { Part } from "./part.tsx";

/** What the panel at the right has told its owner. */
export const widthReports: number[] = [];

/**
 * The panels do not own their width or whether they are hidden: they report a change, and this
 * component hands the new value back as props. The limits are passed along and not applied here,
 * so a reported width is stored as it comes. Each panel is resized at the edge that faces the
 * sheet in the middle.
 */
export function Panels() {
  // Width and hidden are kept together but changed one at a time, each handler copying the other.
  // Hiding the panel at 240 gives `{ width: 240, hidden: true }`, so it comes back as wide as it
  // was. The starting width has to lie within the panel's limits, here 180 to 420.
  const [left, setLeft] = useState({ width: 240, hidden: false });
  const [right, setRight] = useState({ width: 300, hidden: false });
  return (
    <Part title="Panels" className={joinClassNames(styles.wide, styles.ground)}>
      <div className={styles.panels}>
        <ResizableWorkspacePanel
          label="File list"
          resizeEdge="right"
          minWidth={180}
          maxWidth={420}
          {...left}
          onWidthChange={(width) => setLeft({ ...left, width })}
          onHiddenChange={(hidden) => setLeft({ ...left, hidden })}
        >
          <aside>Files</aside>
        </ResizableWorkspacePanel>
        <Sheet aria-labelledby="kv-heading">
          <PanelHeader
            icon={<Database />}
            title="KV data"
            headingId="kv-heading"
            description="View key-value data for the current project source."
            actions={
              <DesktopIconButton title="Refresh KV data">
                <RefreshCw />
              </DesktopIconButton>
            }
          />
          <Table isFlat>
            <table>
              <thead>
                <tr>
                  <th>Key</th>
                  <th data-number>Updated</th>
                </tr>
              </thead>
              <tbody>
                <tr>
                  <td>
                    <code>visitors</code>
                  </td>
                  <td data-number>2026-05-01</td>
                </tr>
                <tr aria-selected>
                  <td>
                    <code>market</code>
                  </td>
                  <td data-number>2026-04-24</td>
                </tr>
              </tbody>
            </table>
          </Table>
        </Sheet>
        <ResizableWorkspacePanel
          label="Run logs"
          resizeEdge="left"
          minWidth={260}
          maxWidth={600}
          {...right}
          onWidthChange={(width) => {
            // Added to the one array that is also on `window`, so a test sees new reports without
            // asking for the array again; putting a new array in its place would cut that tie.
            // Repeated widths are kept, in the order they came, and nothing here empties the list.
            widthReports.push(width);
            setRight({ ...right, width });
          }}
          onHiddenChange={(hidden) => setRight({ ...right, hidden })}
        >
          <Sheet>
            <PanelHeader eyebrow="Workflow" title="Logs" />
          </Sheet>
        </ResizableWorkspacePanel>
      </div>
    </Part>
  );
}
