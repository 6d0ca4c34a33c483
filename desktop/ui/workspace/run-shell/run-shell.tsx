import { PanelLeftOpen } from "lucide-react";
import { useRef, type ReactNode } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../../kit/controls/index.ts";
import { PanelHeader, Sheet } from "../../kit/sheets/index.ts";
import { useEntryMenu } from "./entry-menu.tsx";
import { HistoryPicker } from "./history-picker.tsx";
import { HistoryRail } from "./history-rail.tsx";
import type { History } from "./history.ts";
import styles from "./run-shell.module.css";
import type { HistorySidebar } from "./sidebar.ts";
import { HISTORY_LOOKS, type HistoryKind } from "./texts.ts";

interface RunShellProps {
  kind: HistoryKind;
  /** Which run or conversation the sheet shows. */
  title: string;
  headingId?: string;
  /** At the end of the sheet's bar. */
  actions?: ReactNode;
  history: History;
  sidebar: HistorySidebar;
  /** Of the sheet, below its bar. */
  children: ReactNode;
}

/** The history on the desk, and beside it the sheet of what was chosen there. In a narrow view, the sheet's bar has both. */
export function RunShell(props: RunShellProps) {
  const { kind, title, actions, history, sidebar, children } = props;
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  const { icon: Icon, texts, show } = HISTORY_LOOKS[kind];
  const { layout, setHidden } = sidebar;
  const shell = useRef<HTMLDivElement>(null);
  const hideButton = useRef<HTMLButtonElement>(null);
  const showButton = useRef<HTMLButtonElement>(null);
  const { openMenu, openMenuId, element: menu } = useEntryMenu(kind, history, shell);

  /** The button that had the focus is gone: the one that takes its place gets it. */
  function hideList(isHidden: boolean): void {
    flushSync(() => setHidden(isHidden));
    (isHidden ? showButton : hideButton).current?.focus();
  }

  return (
    <div className={styles.view}>
      <div
        ref={shell}
        className={styles.shell}
        data-run-shell
        data-collapsed={layout.hidden || undefined}
        style={{ ["--sidebar-width" as string]: `${layout.width}px` }}
      >
        {!layout.hidden && (
          <HistoryRail
            kind={kind}
            history={history}
            sidebar={sidebar}
            openMenuId={openMenuId}
            onOpenMenu={openMenu}
            hideButtonRef={hideButton}
            onHide={() => hideList(true)}
          />
        )}
        <Sheet>
          <PanelHeader
            leading={
              <>
                {layout.hidden && (
                  <DesktopIconButton
                    ref={showButton}
                    className={styles.restore}
                    title={td(show)}
                    onClick={() => hideList(false)}
                  >
                    <PanelLeftOpen />
                  </DesktopIconButton>
                )}
                <HistoryPicker kind={kind} title={title} history={history} onOpenMenu={openMenu} />
              </>
            }
            icon={<Icon />}
            eyebrow={t(texts.kind)}
            title={title}
            headingId={props.headingId}
            actions={actions}
          />
          {children}
        </Sheet>
        {menu}
      </div>
    </div>
  );
}
