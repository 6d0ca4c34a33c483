/*
 * Chooses between an invitation to sign in and the account's catalog, depending on the connection
 * in the store. For a signed-in account one hook holds the catalog, the arranged order and the
 * state of loading and saving, and its results are handed down to the balance, the ranking and the
 * provider cards. Both views share the same section frame.
 */
import { Bot, LogIn, RefreshCw } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { Alert, EmptyState, Ring, Skeleton } from "../../kit/states/index.ts";
import { isAuthenticatedConnection } from "../../model/connection/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { SettingCard } from "../setting-rows.tsx";
import { AccountBalance } from "./account-balance.tsx";
import { ProviderCards } from "./provider-cards.tsx";
import { SettingsAiProviderPreference } from "./provider-preference.tsx";
import { useProviderCatalog } from "./use-provider-catalog.ts";
import { WebSettingsButton } from "./web-settings-button.tsx";

/** What pays for the account's runs, and in which order. */
export function SystemAiSettingsPanel({ onRequestLogin }: { onRequestLogin(): void }) {
  const { t } = useTranslation("desktop");
  const connection = useDesktopStore((state) => state.connection);
  const { serverUrl, apiKey, user } = connection;
  // The catalog's state lives inside the keyed component. A changed key mounts a new one, which
  // drops the former account's order and messages and aborts its requests.
  if (isAuthenticatedConnection(connection)) {
    // Another account, and another key of the same, begin anew.
    return <AccountCatalog key={JSON.stringify([serverUrl, apiKey, user?.userId])} />;
  }
  return (
    <SettingsAiSection>
      <EmptyState
        icon={<Bot />}
        title={t("aiSettingsLoginToView")}
        description={t("aiSettingsLoginToViewDescription")}
        actions={
          <Button variant="primary" onClick={onRequestLogin}>
            <LogIn />
            {t("signIn")}
          </Button>
        }
      />
    </SettingsAiSection>
  );
}

function AccountCatalog() {
  const { t } = useTranslation("desktop");
  const provider = useProviderCatalog();
  // Refreshing waits for a running save as well as a running load, since both answers replace the
  // catalog and the order.
  const { catalog, isLoading, loadError, isSaving } = provider;
  // An error and a catalog can stand together: a failed refresh keeps the older data under the
  // alert. The skeleton appears while loading without a catalog, and a failed first load leaves
  // the alert alone. With no groups the ranking is left out, but the cards are still rendered with
  // the empty list.
  return (
    <>
      <SettingsAiSection
        actions={
          <Button
            aria-label={t(isLoading ? "refreshingAiConfiguration" : "refreshAiConfiguration")}
            disabled={isLoading || isSaving}
            onClick={provider.load}
          >
            {isLoading ? <Ring /> : <RefreshCw />}
            {t(isLoading ? "refreshing" : "refresh")}
          </Button>
        }
      >
        {loadError && <Alert title={t("aiSettingsLoadFailedTitle")} message={loadError} />}
        {catalog ? (
          <AccountBalance balance={catalog.balance} />
        ) : (
          isLoading && (
            <SettingCard role="status" aria-label={t("loadingAiConfiguration")}>
              <Skeleton />
            </SettingCard>
          )
        )}
      </SettingsAiSection>
      {catalog && catalog.groups.length > 0 && (
        <SettingsAiProviderPreference {...provider} groups={catalog.groups} />
      )}
      {catalog && <ProviderCards groups={catalog.groups} />}
    </>
  );
}

interface SettingsAiSectionProps {
  /**
   * Placed before the web button, which is there with or without them.
   */
  actions?: ReactNode;
  children: ReactNode;
}

function SettingsAiSection({ actions, children }: SettingsAiSectionProps) {
  const { t } = useTranslation("desktop");
  return (
    <PanelSection
      title={t("settingsSectionAi")}
      isTitleRepeated
      description={t("systemAiConfigurationDescription")}
      actions={
        <>
          {actions}
          <WebSettingsButton />
        </>
      }
    >
      {children}
    </PanelSection>
  );
}
