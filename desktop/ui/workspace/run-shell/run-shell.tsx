import { ChevronsUpDown, History, PanelLeftClose, PanelLeftOpen, Plus } from "lucide-react";
import { useRef, useState, type ReactNode } from "react";
import { Button, DesktopIconButton } from "../../kit/controls/index.ts";
import { DesktopMenuButton } from "../../kit/lists/index.ts";
import { Popover } from "../../kit/overlays/index.ts";
import { PanelHandle, usePersistentSidebarLayout } from "../../kit/panels/index.ts";
import { PanelHeader, Sheet } from "../../kit/sheets/index.ts";
import styles from "./run-shell.module.css";

interface RunShellProps {
  /** What the sheet shows, and which one of them. */
  kind: string;
  kindIcon: ReactNode;
  title: string;

  list: ReactNode;
  entryCount: number;
  newLabel: string;
  /** What the sheet shows is not in the list yet. */
  isNew: boolean;
  onNew(): void;

  texts: Record<"list" | "hideList" | "showList" | "resizeList" | "dragToResizeList", string>;
  children: ReactNode;
}

const SIDEBAR = { defaultWidth: 248, minWidth: 176, maxWidth: 420 };

/** Runs and conversations keep one width of their list. Where the view is narrow, the list hides behind the title. */
export function RunShell(props: RunShellProps) {
  const { texts, newLabel, isNew, onNew, list, children } = props;
  const { layout, setWidth, setHidden } = usePersistentSidebarLayout("workspace-history", SIDEBAR);
  return (
    <div className={styles.view}>
      <div
        className={styles.shell}
        data-collapsed={layout.hidden || undefined}
        style={{ ["--sidebar-width" as string]: `${layout.width}px` }}
      >
        <aside
          aria-label={texts.list}
          hidden={layout.hidden}
          data-slot="rwi-workspace-sidebar"
          className={styles.sidebar}
        >
          <header className={styles.head}>
            <DesktopMenuButton aria-current={isNew || undefined} onClick={onNew}>
              <Plus />
              {newLabel}
            </DesktopMenuButton>
            <DesktopIconButton title={texts.hideList} onClick={() => setHidden(true)}>
              <PanelLeftClose />
            </DesktopIconButton>
          </header>
          {list}
        </aside>
        {!layout.hidden && (
          <PanelHandle
            label={texts.resizeList}
            title={texts.dragToResizeList}
            width={layout.width}
            minWidth={SIDEBAR.minWidth}
            maxWidth={SIDEBAR.maxWidth}
            resizeEdge="right"
            largeStep={16}
            data-slot="rwi-workspace-sidebar-resizer"
            onWidthChange={setWidth}
          />
        )}
        <Sheet>
          <PanelHeader
            leading={
              <>
                {layout.hidden && (
                  <DesktopIconButton
                    className={styles.restore}
                    title={texts.showList}
                    onClick={() => setHidden(false)}
                  >
                    <PanelLeftOpen />
                  </DesktopIconButton>
                )}
                <Picker {...props} />
              </>
            }
            icon={props.kindIcon}
            eyebrow={props.kind}
            title={props.title}
          />
          {children}
        </Sheet>
      </div>
    </div>
  );
}

/** The list in a narrow view. */
function Picker({ title, entryCount, list, texts, newLabel, onNew }: RunShellProps) {
  const anchor = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className={styles.picker}>
      <Button
        ref={anchor}
        variant="ghost"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <History />
        <strong>{title}</strong>
        <small>{entryCount}</small>
        <ChevronsUpDown />
      </Button>
      {isOpen && (
        <Popover
          anchorRef={anchor}
          ariaLabel={texts.list}
          className={styles.popover}
          onClose={() => setIsOpen(false)}
        >
          <div onClick={() => setIsOpen(false)}>{list}</div>
        </Popover>
      )}
      <DesktopIconButton title={newLabel} onClick={onNew}>
        <Plus />
      </DesktopIconButton>
    </div>
  );
}
