/*
 * Lays out a page beside a resizable sidebar that can be hidden, and hands the focus between the
 * two buttons that hide and show it. Whether it is hidden, and how wide it is, belongs to the
 * caller: the buttons only call `onHiddenChange` and wait for the new props. Both buttons use the
 * same hook, one with the opposite condition of the other, so that the one that has just appeared
 * can take the focus.
 */
import { PanelLeftClose, PanelLeftOpen } from "lucide-react";
import { useLayoutEffect, useRef, type ReactNode, type RefObject } from "react";
import { DesktopIconButton } from "../controls/index.ts";
import { focusWithoutScrolling, isFocusFree } from "../focus/index.ts";
import { ResizableWorkspacePanel } from "../panels/index.ts";
import { joinClassNames } from "../theme/index.ts";
import { windowTitlebar } from "../window-drag/index.ts";
import styles from "./sidebar-shell.module.css";

export interface SidebarState {
  hidden: boolean;
  width: number;
  minWidth: number;
  maxWidth: number;
  onWidthChange(width: number): void;
  onHiddenChange(hidden: boolean): void;
}

interface PageWithSidebarProps extends SidebarState {
  /** What the sidebar is called. */
  label: string;
  /** Tells what the button does that hides it. */
  hideTitle: string;
  brand: ReactNode;
  sidebar: ReactNode;
  className?: string;
  /** A `PageHeader`, and below it what fills the rest. */
  children: ReactNode;
}

/** While the sidebar is hidden, the page's header holds a `ShowSidebarButton`. */
export function PageWithSidebar(props: PageWithSidebarProps) {
  // What remains in `state` goes to the panel whole, so a prop added above must be taken out here
  // unless the panel should get it.
  const { label, hideTitle, brand, sidebar, className, children, ...state } = props;
  const hideButton = useCounterpart(!state.hidden);
  return (
    <div className={joinClassNames(styles.shell, className)}>
      <ResizableWorkspacePanel
        {...state}
        label={label}
        resizeEdge="right"
        renderCollapsed={() => undefined}
      >
        <aside className={styles.side} aria-label={label}>
          <header className={styles.chrome} {...windowTitlebar}>
            {brand}
            <DesktopIconButton
              ref={hideButton}
              size="sm"
              title={hideTitle}
              onClick={() => state.onHiddenChange(true)}
            >
              <PanelLeftClose />
            </DesktopIconButton>
          </header>
          {sidebar}
        </aside>
      </ResizableWorkspacePanel>
      <main className={styles.main}>{children}</main>
    </div>
  );
}

interface ShowSidebarButtonProps extends Pick<SidebarState, "hidden" | "onHiddenChange"> {
  title: string;
}

/**
 * Has to stay mounted while the sidebar is visible. If it were mounted only once the sidebar is
 * hidden, the hook would take the button for one that was there from the start, and leave the
 * focus alone.
 */
export function ShowSidebarButton({ title, hidden, onHiddenChange }: ShowSidebarButtonProps) {
  // Stands before the early return, because React needs the same hooks in each render, and because
  // the hook must also see the time without a button.
  const showButton = useCounterpart(hidden);
  if (!hidden) return undefined;
  return (
    <DesktopIconButton ref={showButton} title={title} onClick={() => onHiddenChange(false)}>
      <PanelLeftOpen />
    </DesktopIconButton>
  );
}

/** What hides or shows the sidebar goes with it, and leaves the focus to the button that undoes it. */
function useCounterpart(isShown: boolean): RefObject<HTMLButtonElement | null> {
  const button = useRef<HTMLButtonElement>(null);
  // Starts with the present value, so a button that is there at the first render doesn't take the
  // focus.
  const wasShown = useRef(isShown);
  // Runs after React has set the ref and before the browser paints. When `isShown` goes from false
  // to true, `isNew` is true once; the next run, with false, only records that.
  useLayoutEffect(() => {
    const isNew = isShown && !wasShown.current;
    wasShown.current = isShown;
    if (isNew && isFocusFree()) focusWithoutScrolling(button.current);
  }, [isShown]);
  return button;
}
