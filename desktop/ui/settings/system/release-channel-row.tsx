/*
 * Lets the user choose the release channel. The control displays the channel from the update
 * state, and a choice goes to the store's switchReleaseChannel; nothing here sets the displayed
 * value directly. A failed switch leaves its translated error under the row.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { GitBranch } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";
import { SegmentedControl } from "../../kit/controls/index.ts";
import { useFocusAfterWork } from "../../kit/focus/index.ts";
import { Alert } from "../../kit/states/index.ts";
import { switchReleaseChannel, useDesktopUpdates } from "../../store/index.ts";
import { SettingRow } from "../setting-rows.tsx";
import { formatReleaseChannelLabel } from "./texts.ts";

const CHANNELS = ["stable", "alpha"] as const;

/** How finished a version must be before it is offered. The server follows it. */
export function ReleaseChannelRow() {
  const { t } = useTranslation("desktop");
  const { state, action } = useDesktopUpdates();
  const [isSaving, setIsSaving] = useState(false);
  const [error, setError] = useState("");
  // Before there is a state, "stable" is displayed and the missing status does not count as busy.
  const { status, channel = "stable" } = state ?? {};
  // Covers the switch itself, any running update action, a check and a download. A finished
  // download is not among them, so a choice made then is still sent, and a refusal appears as the
  // error.
  const isBusy =
    isSaving || action !== undefined || status === "checking" || status === "downloading";
  useFocusAfterWork(isBusy);

  async function follow(wanted: DesktopUpdateState["channel"]): Promise<void> {
    // Choosing the current channel again sends nothing and leaves an error that is already shown.
    if (wanted === channel) return;
    setIsSaving(true);
    setError("");
    try {
      await switchReleaseChannel(wanted);
    } catch (failure) {
      setError(translateOrvantaError(failure));
    }
    // Reached after success and failure alike, since the catch above does not throw again.
    // Otherwise the control would stay disabled after a failed switch.
    setIsSaving(false);
  }

  return (
    <>
      <SettingRow
        icon={<GitBranch />}
        title={t("releaseChannel")}
        description={t("releaseChannelServer", { channel: formatReleaseChannelLabel(channel) })}
      >
        <SegmentedControl
          ariaLabel={t("releaseChannelAria")}
          value={channel}
          options={CHANNELS.map((value) => ({ value, label: formatReleaseChannelLabel(value) }))}
          disabled={isBusy}
          onValueChange={(wanted) => void follow(wanted)}
        />
      </SettingRow>
      {error && <Alert message={error} />}
    </>
  );
}
