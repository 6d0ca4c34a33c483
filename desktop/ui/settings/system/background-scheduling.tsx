/*
 * Shows and changes whether the application starts at sign-in. The hook below asks the host once
 * it is mounted and again for each change, and both answers take the same path into its state. The
 * switch thus displays what the host reported, not what was clicked.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { CalendarClock } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { DesktopSwitch } from "../../kit/controls/index.ts";
import { useFocusAfterWork } from "../../kit/focus/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { Alert, Badge, Ring } from "../../kit/states/index.ts";
import { SettingRow, SettingRows } from "../setting-rows.tsx";
import styles from "./background-scheduling.module.css";

/** Starts the application with the system, so that schedules go on without a window. */
export function BackgroundScheduling() {
  const { t } = useTranslation("desktop");
  const { isEnabled, isLoading, isSaving, error, setEnabled } = useLoginItem();
  useFocusAfterWork(isSaving);
  // While a change is being saved, the badge says so instead of showing this text.
  const state = isEnabled ? t("enabled") : t("disabledByDefault");
  return (
    <PanelSection
      title={t("backgroundScheduling")}
      description={t("backgroundSchedulingDescription")}
    >
      <SettingRows>
        <SettingRow
          icon={<CalendarClock />}
          title={t(isEnabled ? "loginItemEnabled" : "loginItemDisabled")}
          description={t("loginItemDescription")}
        >
          <Badge variant={isEnabled ? "success" : "muted"}>{isSaving ? t("saving") : state}</Badge>
          {isLoading ? (
            <Ring
              role="status"
              aria-label={t("readingLoginItemSetting")}
              className={styles.reading}
            />
          ) : (
            <DesktopSwitch
              aria-label={t("loginItemAria")}
              checked={isEnabled}
              disabled={isSaving}
              onCheckedChange={setEnabled}
            />
          )}
        </SettingRow>
      </SettingRows>
      {error && <Alert message={error} />}
    </PanelSection>
  );
}

/** The system keeps the setting, and may have another opinion of it. */
function useLoginItem() {
  // Set by answers alone, so the switch does not move ahead of the host. If saving fails, the
  // former value stays.
  const [isEnabled, setIsEnabled] = useState(false);
  // One value for both kinds of work, so they cannot be shown together. It starts as "loading",
  // which puts the ring in place of the switch from the first render until the first answer.
  const [work, setWork] = useState<"loading" | "saving" | undefined>("loading");
  const [error, setError] = useState("");

  // Success and failure are handled in one then, so a rejection sets the error and leaves
  // isEnabled alone. Either way the work ends afterwards and the switch can be used again. If
  // enabling is answered with { enabled: false }, the switch stays off and no error appears.
  function follow(answer: Promise<{ enabled: boolean }>): void {
    answer
      .then(
        ({ enabled }) => setIsEnabled(enabled),
        (failure: unknown) => setError(translateOrvantaError(failure)),
      )
      .finally(() => setWork(undefined));
  }

  const read = useEffectEvent(() => follow(window.orvantaDesktop.getDesktopLoginItem()));
  // The empty dependencies make this read on mounting and not after later renders.
  useEffect(() => read(), []);

  // The switch is absent while loading and disabled while saving, so its requests do not overlap.
  // An earlier error is cleared before the new attempt.
  function setEnabled(isWanted: boolean): void {
    setWork("saving");
    setError("");
    follow(window.orvantaDesktop.setDesktopLoginItem(isWanted));
  }

  return {
    isEnabled,
    isLoading: work === "loading",
    isSaving: work === "saving",
    error,
    setEnabled,
  };
}
