import { readStoredRecord, storeText } from "@orvanta/shared/browser-storage";
import { isRecord } from "@orvanta/shared/json";
import { useRef, useState } from "react";
import { clampWidth } from "./clamp-width.ts";

/** One entry for the sidebars of all views, each under the name of its scope. */
const DESKTOP_SIDEBAR_LAYOUTS_STORAGE_KEY = "orvanta.desktop.sidebar-layouts:v1";

interface SidebarLayout {
  width: number;
  hidden: boolean;
}

interface SidebarBounds {
  defaultWidth: number;
  minWidth: number;
  maxWidth: number;
}

/** What was stored may come from a view with other bounds, or be anything at all. */
function normalizePersistentSidebarLayoutState(
  stored: unknown,
  { defaultWidth, minWidth, maxWidth }: SidebarBounds,
): SidebarLayout {
  const { width, hidden }: Record<string, unknown> = isRecord(stored) ? stored : {};
  const isWidth = typeof width === "number" && Number.isFinite(width);
  return {
    width: isWidth ? clampWidth(width, minWidth, maxWidth) : defaultWidth,
    hidden: hidden === true,
  };
}

export function readPersistentSidebarLayout(scope: string, bounds: SidebarBounds): SidebarLayout {
  const layouts = readStoredRecord(DESKTOP_SIDEBAR_LAYOUTS_STORAGE_KEY);
  return normalizePersistentSidebarLayoutState(layouts[scope], bounds);
}

/** Answers what was stored. */
export function persistPersistentSidebarLayout(
  scope: string,
  state: SidebarLayout,
  bounds: SidebarBounds,
): SidebarLayout {
  const layout = normalizePersistentSidebarLayoutState(state, bounds);
  const others = readStoredRecord(DESKTOP_SIDEBAR_LAYOUTS_STORAGE_KEY);
  const layouts = { ...others, version: 1, [scope]: layout };
  storeText(DESKTOP_SIDEBAR_LAYOUTS_STORAGE_KEY, JSON.stringify(layouts));
  return layout;
}

/** The width and the hidden state of a sidebar, kept across restarts. */
export function usePersistentSidebarLayout(scope: string, bounds: SidebarBounds) {
  const [layout, showLayout] = useState(() => readPersistentSidebarLayout(scope, bounds));
  const latest = useRef(layout);

  function change(changed: Partial<SidebarLayout>): void {
    latest.current = persistPersistentSidebarLayout(
      scope,
      { ...latest.current, ...changed },
      bounds,
    );
    showLayout(latest.current);
  }

  return {
    layout,
    setWidth: (width: number) => change({ width }),
    setHidden: (hidden: boolean) => change({ hidden }),
  };
}
