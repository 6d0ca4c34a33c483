import { PanelLeftClose, PanelLeftOpen } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../controls/index.ts";
import { DesktopUserBadge, type DesktopUserBadgeProps } from "../identity/index.ts";
import { DesktopMenuButton } from "../lists/index.ts";
import { ResizableWorkspacePanel } from "../panels/index.ts";
import { PageHeader } from "../sheets/index.ts";
import { windowTitlebar } from "../window-drag/index.ts";
import styles from "./sidebar-shell.module.css";

interface SidebarNavItem {
  id: string;
  label: string;
  active: boolean;
  icon: ReactNode;
  onClick(): void;
}

interface DesktopSidebarShellProps {
  ariaLabel: string;
  /** What the sidebar is called in the texts that hide and show it. */
  chromeTitle: string;
  brand: ReactNode;
  navItems: SidebarNavItem[];
  footerUser: DesktopUserBadgeProps["user"];

  hidden: boolean;
  width: number;
  minWidth: number;
  maxWidth: number;
  onWidthChange(width: number): void;
  onHiddenChange(hidden: boolean): void;

  topbarLeading?: ReactNode;
  topbarTitle: string;
  renderBody(): ReactNode;
}

/** A page whose parts stand in a navigation at its side. */
export function DesktopSidebarShell(props: DesktopSidebarShellProps) {
  const { hidden, onHiddenChange, chromeTitle } = props;
  const { t } = useTranslation("desktop");
  return (
    <div className={styles.shell}>
      <ResizableWorkspacePanel
        label={props.ariaLabel}
        hidden={hidden}
        width={props.width}
        minWidth={props.minWidth}
        maxWidth={props.maxWidth}
        resizeEdge="right"
        onWidthChange={props.onWidthChange}
        onHiddenChange={onHiddenChange}
        renderCollapsed={() => undefined}
      >
        <Sidebar {...props} />
      </ResizableWorkspacePanel>
      <main className={styles.main}>
        <PageHeader className={styles.topbar}>
          {hidden && (
            <DesktopIconButton
              title={t("sidebarShowTitle", { title: chromeTitle })}
              onClick={() => onHiddenChange(false)}
            >
              <PanelLeftOpen />
            </DesktopIconButton>
          )}
          {props.topbarLeading}
          <h2>{props.topbarTitle}</h2>
        </PageHeader>
        {props.renderBody()}
      </main>
    </div>
  );
}

function Sidebar(props: DesktopSidebarShellProps) {
  const { chromeTitle } = props;
  const { t } = useTranslation("desktop");
  return (
    <aside className={styles.side} aria-label={props.ariaLabel}>
      <header className={styles.chrome} {...windowTitlebar}>
        {props.brand}
        <DesktopIconButton
          size="sm"
          title={t("sidebarHideTitle", { title: chromeTitle })}
          onClick={() => props.onHiddenChange(true)}
        >
          <PanelLeftClose />
        </DesktopIconButton>
      </header>
      <nav className={styles.navigation} aria-label={t("sidebarMenuLabel", { title: chromeTitle })}>
        {props.navItems.map((item) => (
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
      <DesktopUserBadge className={styles.user} user={props.footerUser} />
    </aside>
  );
}
