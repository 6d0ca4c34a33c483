/*
 * Lays out the settings window: a sidebar with the sections, and the panel of the chosen one. The
 * parent owns which section is active, while the connection and the user come from the store and
 * the sidebar's layout is persistent. The panel gets a summary of the connection, including any
 * error, and a way to ask for sign-out only while the connection is authenticated. Signing out
 * runs through a dialog that this component opens and closes.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { DesktopBackButton } from "../kit/controls/index.ts";
import { ProductBrand } from "../kit/identity/index.ts";
import { LateView } from "../kit/late-view/index.ts";
import { useHiddenInNarrowWindow, usePersistentSidebarLayout } from "../kit/panels/index.ts";
import { DesktopSidebarShell } from "../kit/sidebar-shell/index.ts";
import { isAuthenticatedConnection, summarizeConnectionStatus } from "../model/connection/index.ts";
import {
  logoutRemoteAccount,
  setActiveWorkspaceId,
  useDesktopStore,
  useSignedInUser,
} from "../store/index.ts";
import type { ThemeSettingsPanelProps } from "./appearance/index.ts";
import styles from "./connection-settings.module.css";
import { LogoutDialog } from "./logout-dialog.tsx";
import { SETTINGS_SECTIONS, type SettingsSectionId } from "./sections.ts";

interface ConnectionSettingsProps extends ThemeSettingsPanelProps {
  activeSection: SettingsSectionId;
  onActiveSectionChange: (section: SettingsSectionId) => void;
  /** What keeps the window from the server. */
  initialError?: string;
  /** Called after a sign-out. */
  onConnected: () => void;
  onBack: () => void;
  onRequestLogin: () => void;
}

/**
 * The layout hook and the shell both take their limits from here, so that dragging and the stored
 * width keep to the same range.
 */
const SIDEBAR = { defaultWidth: 240, minWidth: 224, maxWidth: 300 };

/** The settings of the application, one section at a time. */
export function ConnectionSettings(props: ConnectionSettingsProps) {
  // The rest, with the theme props and onRequestLogin, goes on to whichever panel is shown.
  const { activeSection, onActiveSectionChange, initialError, onConnected, ...panel } = props;
  const { t } = useTranslation("desktop");
  const connection = useDesktopStore((state) => state.connection);
  const user = useSignedInUser();
  // The home page keeps its sidebar under the same name, with limits of its own.
  const { layout, setWidth, setHidden } = usePersistentSidebarLayout("desktop-navigation", SIDEBAR);
  // The stored choice goes in as hidden and changes are written back through setHidden; the result
  // is spread into the shell below.
  const visibility = useHiddenInNarrowWindow({ hidden: layout.hidden, onHiddenChange: setHidden });
  // A session that has expired takes its user along, so here it is the server that's missing.
  const error = initialError ?? (user && t("serverConnectionFailed"));
  const [isAskingToLogOut, setIsAskingToLogOut] = useState(false);
  const [isLoggingOut, setIsLoggingOut] = useState(false);
  // An unknown id falls back to the first section. Title, highlighted entry and panel all follow
  // this section and not activeSection, so they can't disagree. Its id is also the key of the
  // view, so changing section mounts a new panel and drops the old one's state.
  const section = SETTINGS_SECTIONS.find(({ id }) => id === activeSection) ?? SETTINGS_SECTIONS[0];

  function goBack(): void {
    // The local workspace is made active before the parent is told to leave the settings.
    setActiveWorkspaceId("local");
    props.onBack();
  }

  async function logOut(): Promise<void> {
    // While this is set the back button is disabled, and both the dialog and the panel show the
    // sign-out as busy.
    setIsLoggingOut(true);
    // The outcome is read from the store afterwards. The connection captured by this render dates
    // from before the sign-out and would still look authenticated.
    await logoutRemoteAccount();
    setIsLoggingOut(false);
    // The dialog closes whether or not the sign-out worked; only the steps after the check depend
    // on the outcome.
    setIsAskingToLogOut(false);
    // It stays where the host could not forget the key.
    if (isAuthenticatedConnection(useDesktopStore.getState().connection)) return;
    // The profile section is chosen before the parent hears of the sign-out.
    onActiveSectionChange("profile");
    onConnected();
  }

  return (
    <>
      <title>{`${t(section.label)} – ${t("settingsBrandAria")}`}</title>
      <DesktopSidebarShell
        ariaLabel={t("settingsNavigationAria")}
        chromeTitle={t("settingsSidebarChromeTitle")}
        brand={<ProductBrand aria-label={t("settingsBrandAria")} />}
        navItems={SETTINGS_SECTIONS.map(({ id, label, icon: Icon }) => ({
          id,
          label: t(label),
          active: id === section.id,
          icon: <Icon />,
          onClick: () => onActiveSectionChange(id),
        }))}
        footerUser={user}
        {...visibility}
        width={layout.width}
        minWidth={SIDEBAR.minWidth}
        maxWidth={SIDEBAR.maxWidth}
        onWidthChange={setWidth}
        topbarTitle={t(section.label)}
        topbarLeading={
          <>
            <DesktopBackButton disabled={isLoggingOut} onClick={goBack} />
            <h1 data-unseen>{t("settingsBrandAria")}</h1>
          </>
        }
        renderBody={() => (
          <div className={styles.body}>
            <div>
              <LateView key={section.id} label={t(section.label)}>
                <section.Panel
                  {...panel}
                  busy={isLoggingOut && "logout"}
                  summary={summarizeConnectionStatus({ ...connection, error })}
                  error={initialError}
                  onRequestLogout={
                    isAuthenticatedConnection(connection)
                      ? () => setIsAskingToLogOut(true)
                      : undefined
                  }
                />
              </LateView>
            </div>
          </div>
        )}
      />
      {isAskingToLogOut && (
        <LogoutDialog
          isBusy={isLoggingOut}
          onClose={() => setIsAskingToLogOut(false)}
          onConfirm={() => void logOut()}
        />
      )}
    </>
  );
}
