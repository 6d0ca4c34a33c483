/*
 * Builds a page from a list of navigation items, a user badge and a body, on top of
 * `PageWithSidebar`. The same sidebar state goes to the page and to the button in its top bar, so
 * both follow the caller's one `hidden` value. The navigation keeps no selection: a click calls
 * the item's own handler, and the mark moves when the caller passes new items.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { DesktopUserBadge, type DesktopUserBadgeProps } from "../identity/index.ts";
import { DesktopMenuButton } from "../lists/index.ts";
import { PageHeader } from "../sheets/index.ts";
import { PageWithSidebar, ShowSidebarButton, type SidebarState } from "./page-with-sidebar.tsx";
import styles from "./sidebar-shell.module.css";

interface SidebarNavItem {
  /**
   * Serves as the React key, so it must be unique among the items and stay the same between
   * renders.
   */
  id: string;
  label: string;
  active: boolean;
  icon: ReactNode;
  onClick(): void;
}

interface DesktopSidebarShellProps extends SidebarState {
  ariaLabel: string;
  /** What the sidebar is called in the texts that hide and show it. */
  chromeTitle: string;
  brand: ReactNode;
  navItems: SidebarNavItem[];
  footerUser: DesktopUserBadgeProps["user"];

  topbarLeading?: ReactNode;
  topbarTitle: string;
  /**
   * Called in each render of the shell, and placed below the top bar.
   */
  renderBody(): ReactNode;
}

/** A page whose parts stand in a navigation at its side. */
export function DesktopSidebarShell(props: DesktopSidebarShellProps) {
  const { ariaLabel, chromeTitle, brand, navItems, footerUser, ...rest } = props;
  // After both steps `state` holds the fields of `SidebarState`, which are spread twice below.
  // `ShowSidebarButton` is rendered even while the sidebar is visible, as its focus handling needs
  // to see the change.
  const { topbarLeading, topbarTitle, renderBody, ...state } = rest;
  const { t } = useTranslation("desktop");
  return (
    <PageWithSidebar
      {...state}
      label={ariaLabel}
      hideTitle={t("sidebarHideTitle", { title: chromeTitle })}
      brand={brand}
      sidebar={
        <>
          <nav
            className={styles.navigation}
            aria-label={t("sidebarMenuLabel", { title: chromeTitle })}
          >
            {navItems.map((item) => (
              <DesktopMenuButton
                key={item.id}
                aria-current={item.active ? "page" : undefined}
                onClick={item.onClick}
              >
                {item.icon}
                {item.label}
              </DesktopMenuButton>
            ))}
          </nav>
          <DesktopUserBadge className={styles.user} user={footerUser} />
        </>
      }
    >
      <PageHeader className={styles.topbar}>
        <ShowSidebarButton {...state} title={t("sidebarShowTitle", { title: chromeTitle })} />
        {topbarLeading}
        <h2>{topbarTitle}</h2>
      </PageHeader>
      {renderBody()}
    </PageWithSidebar>
  );
}
