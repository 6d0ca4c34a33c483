/** Every piece of the kit on one page, to look at and to try. */
import {
  Cloud,
  CloudUpload,
  Copy,
  Database,
  FileText,
  HardDrive,
  History,
  Network,
  Play,
  Plus,
  RefreshCw,
  SquareTerminal,
  Trash2,
  TriangleAlert,
  X,
} from "lucide-react";
import { useRef, useState, type ReactNode } from "react";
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
  Tabs,
  TextArea,
} from "../../../desktop/ui/kit/controls/index.ts";
import { List, ListEntry, Step, Steps, Table } from "../../../desktop/ui/kit/lists/index.ts";
import { MarkdownBody } from "../../../desktop/ui/kit/markdown/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  Menu,
  MenuButton,
  MenuHeader,
  MenuItem,
  MenuSeparator,
  Popover,
} from "../../../desktop/ui/kit/overlays/index.ts";
import { ResizableWorkspacePanel } from "../../../desktop/ui/kit/panels/index.ts";
import { AutoFollowScrollShell } from "../../../desktop/ui/kit/scroll/index.ts";
import { PanelHeader, Sheet, Well } from "../../../desktop/ui/kit/sheets/index.ts";
import {
  Alert,
  Badge,
  Chip,
  ChipButton,
  EmptyState,
  LoadingState,
  Ring,
  Skeleton,
  StatusDot,
} from "../../../desktop/ui/kit/states/index.ts";
import { joinClassNames } from "../../../desktop/ui/kit/theme/index.ts";
import { windowTitlebar } from "../../../desktop/ui/kit/window-drag/index.ts";
import styles from "./gallery.module.css";

const TEXT = `## Saturday, 2 May

It stays **dry until the afternoon**, _perhaps_. The numbers come from [the ledger](https://example.com), entry \`market/2026-04-24\`.

| Bread | Sold | In the oven |
| --- | ---: | ---: |
| Rye | 78 | 02:30 |
| Wheat | 64 | 03:15 |

- Rye first, it needs the night.
- Two tables, one for the buns.

> Better one loaf too many than a long face at noon.

\`\`\`json
{ "mill": "Nordhof", "rye": 58 }
\`\`\`
`;

export function Gallery() {
  return (
    <main className={styles.page}>
      <header {...windowTitlebar}>
        Kit <TitlebarButton />
      </header>
      <Part title="Tones">
        <div className={styles.row}>
          <Badge variant="success">Done</Badge>
          <Badge variant="running">
            <Ring /> Running
          </Badge>
          <Badge variant="waiting">Waiting for input</Badge>
          <Badge variant="warning">Local changes</Badge>
          <Badge variant="danger">Failed</Badge>
          <Badge>Aborted</Badge>
        </div>
        <div className={styles.row}>
          <StatusDot tone="success" />
          <Ring data-tone="running" />
          <StatusDot tone="waiting" />
          <StatusDot tone="warning" />
          <StatusDot tone="danger" />
          <StatusDot />
          <Chip>Local development</Chip>
          <ChipButton>Careful</ChipButton>
        </div>
      </Part>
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
      <FilledIn />
      <Chosen />
      <Part title="Entries" className={joinClassNames(styles.third, styles.ground)}>
        <Entries />
      </Part>
      <Part title="Overlays" className={styles.third}>
        <Overlays />
      </Part>
      <Part title="Steps" className={styles.third}>
        <Steps>
          <Step icon={<FileText />} title="Read market-day/weather.ts" />
          <Step icon={<SquareTerminal />} title="Command failed: npm test" state="failed" open>
            <Well>✖ a loaf more for every table</Well>
          </Step>
          <Step icon={<History />} title="Steeping" detail="3.20s" state="running" />
        </Steps>
      </Part>
      <GrowingPane />
      <Part title="Text that is read">
        <MarkdownBody content={TEXT} />
      </Part>
      <Part title="Alerts">
        <Alert message="Cannot connect to the Orvanta Server." onClose={() => {}} />
        <Alert tone="warning" title="The source is still editable." message="Open package.json" />
        <Alert tone="success" message="Market day was published as 1.4.0." />
        <Alert tone="info" message="Unsaved local workspaces are not affected." />
      </Part>
      <Part title="States">
        <div className={styles.columns}>
          <EmptyState
            icon={<TriangleAlert />}
            title="Failed to load KV data"
            description="The server returned an empty response."
            actions={
              <Button>
                <RefreshCw /> Retry
              </Button>
            }
          />
          <LoadingState title="Loading history" />
          <Skeleton />
        </div>
      </Part>
      <Panels />
    </main>
  );
}

function TitlebarButton() {
  const [count, setCount] = useState(0);
  return (
    <Button id="in-titlebar" onClick={() => setCount(count + 1)}>
      Pressed {count}
    </Button>
  );
}

/** Grows by a line whenever it is told to. */
function GrowingPane() {
  const [lines, setLines] = useState(30);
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

function Part(props: { title: string; className?: string; children: ReactNode }) {
  return (
    <section className={props.className}>
      <h2>{props.title}</h2>
      {props.children}
    </section>
  );
}

function FilledIn() {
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
          <NumberInput max={5} value={tables} onChange={(event) => setTables(event.target.value)} />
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

const TABS = [
  { value: "edit", label: "Edit" },
  { value: "preview", label: "Preview" },
  { value: "history", label: "Trigger history" },
] as const;

function Chosen() {
  const [place, setPlace] = useState<"local" | "cloud">("local");
  const [tab, setTab] = useState<(typeof TABS)[number]["value"]>("edit");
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
        <div>
          <Checkbox defaultChecked note="Needs the night">
            Rye
          </Checkbox>
          <Checkbox>Raisin buns</Checkbox>
        </div>
        <div>
          <Radio name="flour" defaultChecked>
            50 kg
          </Radio>
          <Radio name="flour">60 kg</Radio>
        </div>
      </div>
      <Tabs ariaLabel="View" value={tab} onValueChange={setTab} options={TABS} />
    </Part>
  );
}

function Entries() {
  const facts = ["2026-05-01 14:03:11", "12.40s"];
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
    <List aria-label="Runs">
      <ListEntry
        title="At rest, with a title that is too long for its row"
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
  );
}

function Overlays() {
  const [isDialogOpen, setIsDialogOpen] = useState(false);
  return (
    <div className={styles.row}>
      <Button onClick={() => setIsDialogOpen(true)}>Open dialog</Button>
      <PopoverButton />
      <Button title="Drag to resize run history width">Tooltip</Button>
      {isDialogOpen && <ExampleDialog onClose={() => setIsDialogOpen(false)} />}
    </div>
  );
}

function ExampleDialog({ onClose }: { onClose(): void }) {
  const [isBusy, setIsBusy] = useState(false);
  return (
    <Dialog onOpenChange={onClose} isBusy={isBusy}>
      <DialogContent onSubmit={() => setIsBusy(true)}>
        <DialogHeader>
          <DialogTitle>Edit the day</DialogTitle>
          <DialogDescription>What the market needs.</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <Field label="Name">
            <Input />
          </Field>
          <Field label="Bread">
            <Select>
              <option>Rye</option>
              <option>Wheat</option>
            </Select>
          </Field>
          <PopoverButton />
        </DialogBody>
        <DialogFooter>
          <Button disabled={isBusy} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" variant="primary" isBusy={isBusy}>
            Save
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function PopoverButton() {
  const anchor = useRef<HTMLButtonElement>(null);
  const menuAnchor = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  return (
    <div>
      <Button ref={anchor} aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
        Open popover
      </Button>
      {isOpen && (
        <Popover anchorRef={anchor} ariaLabel="Permissions" onClose={() => setIsOpen(false)}>
          <div className={styles.row} style={{ padding: 16 }}>
            <Button ref={menuAnchor} onClick={() => setIsMenuOpen(!isMenuOpen)}>
              Open menu
            </Button>
            {isMenuOpen && (
              <Menu anchorRef={menuAnchor} ariaLabel="How" onClose={() => setIsMenuOpen(false)}>
                <MenuItem disabled onSelect={() => {}}>
                  Not now
                </MenuItem>
                <MenuItem isChecked note="Rather a loaf less" onSelect={() => {}}>
                  Careful
                </MenuItem>
                <MenuItem isChecked={false} note="Rather a loaf more" onSelect={() => {}}>
                  Bold
                </MenuItem>
              </Menu>
            )}
            <SegmentedControl<"all" | "some">
              ariaLabel="Which"
              value="all"
              onValueChange={() => {}}
              options={[
                { value: "all", label: "All" },
                { value: "some", label: "Some" },
              ]}
            />
          </div>
        </Popover>
      )}
    </div>
  );
}

/** What the panel at the right has told its owner. */
export const widthReports: number[] = [];

function Panels() {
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
