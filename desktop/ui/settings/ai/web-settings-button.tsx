/*
 * Offers a button that opens the server's settings page in a new window, without giving that page
 * a handle on this one.
 */
import { ExternalLink } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { buildSystemAiSettingsUrl } from "./catalog.ts";

/** Leads to the server's own pages, where plans are bought. Nothing where they have no address. */
export function WebSettingsButton({ isNextStep = false }: { isNextStep?: boolean }) {
  const { t } = useTranslation("desktop");
  // Derived from the connection in the store, so the button follows a change of server instead of
  // keeping an old address.
  const address = useDesktopStore((state) => buildSystemAiSettingsUrl(state.connection.serverUrl));
  if (!address) return undefined;
  return (
    <Button
      variant={isNextStep ? "primary" : "default"}
      onClick={() => window.open(address, "_blank", "noopener,noreferrer")}
    >
      <ExternalLink />
      {t(isNextStep ? "goToWebConfiguration" : "webManagement")}
    </Button>
  );
}
