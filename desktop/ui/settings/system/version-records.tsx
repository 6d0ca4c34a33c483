/*
 * Lists the running version and, while an update is waiting, that version too, each with a button
 * that opens its release notes. The update state comes in as a prop; the only state held here is
 * which dialog is open. Notes are picked for the current language, and where there are none both
 * the row's detail and the dialog say so.
 */
import { FileText } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";
import { Button } from "../../kit/controls/index.ts";
import { selectDesktopReleaseNotes } from "../../model/releases/index.ts";
import { DesktopReleaseNotesDialog } from "../release-notes/index.ts";
import { SettingRow, SettingRows } from "../setting-rows.tsx";
import { formatDesktopVersionLabel, formatPendingVersionDetail } from "./texts.ts";

/**
 * The statuses in which the second row is shown. An availableVersion alone is not enough: with
 * "error" or "checking" the row is hidden.
 */
const PENDING: readonly DesktopUpdateState["status"][] = ["available", "downloading", "downloaded"];

/** The running version and the one that waits, with what is new in each. */
export function VersionRecords({ state }: { state: DesktopUpdateState }) {
  const { t, i18n } = useTranslation("desktop");
  // One value for both dialogs, so they are never open together. The pending dialog depends on
  // availableVersion but not on PENDING, so it stays open when a download ends in an error, as
  // long as the version is still named.
  const [shown, setShown] = useState<"current" | "pending">();
  const { currentVersion, availableVersion, releaseNotesVersion, status } = state;
  const currentNotes = selectDesktopReleaseNotes(
    state.currentReleaseNotesByLocale,
    state.currentReleaseNotes,
    i18n.language,
  );
  // The notes count only when they were written for the version on offer. With notes for 1.3.0 and
  // 1.4.0 available, the row gets the suffix and the dialog its missing message, rather than the
  // text of another version.
  const pendingNotes =
    releaseNotesVersion === availableVersion
      ? selectDesktopReleaseNotes(state.releaseNotesByLocale, state.releaseNotes, i18n.language)
      : undefined;
  // Appended to the detail without a separator, so it is empty when there are notes.
  const missingSuffix = pendingNotes ? "" : t("releaseNotesFeedMissingSuffix");
  return (
    <>
      <SettingRows role="group" aria-label={t("desktopVersionRecordsAria")}>
        <DesktopUpdateVersionRow
          label={t("currentVersion")}
          version={currentVersion}
          detail={t(currentNotes ? "installedOnCurrentDevice" : "installedReleaseNotesMissing")}
          onViewReleaseNotes={() => setShown("current")}
        />
        {availableVersion && PENDING.includes(status) && (
          <DesktopUpdateVersionRow
            label={t("pendingVersion")}
            version={availableVersion}
            detail={formatPendingVersionDetail(state) + missingSuffix}
            onViewReleaseNotes={() => setShown("pending")}
          />
        )}
      </SettingRows>
      {shown === "current" && (
        <DesktopReleaseNotesDialog
          release={{
            version: currentVersion,
            body: currentNotes,
            description: t("installedReleaseNotesDescription"),
            missingMessage: t("releaseNotesMissing"),
          }}
          onClose={() => setShown(undefined)}
        />
      )}
      {shown === "pending" && availableVersion && (
        <DesktopReleaseNotesDialog
          release={{
            version: availableVersion,
            body: pendingNotes,
            description: t("pendingReleaseNotesDescription"),
            missingMessage: t("releaseNotesFeedMissing"),
          }}
          onClose={() => setShown(undefined)}
        />
      )}
    </>
  );
}

interface DesktopUpdateVersionRowProps {
  label: string;
  version: string;
  detail: string;
  onViewReleaseNotes(): void;
}

function DesktopUpdateVersionRow(props: DesktopUpdateVersionRowProps) {
  const { label, version, detail, onViewReleaseNotes } = props;
  const { t } = useTranslation("desktop");
  // Serves as the visible title and as the accessible name of the group, which tells apart two
  // rows whose buttons have the same text.
  const title = `${label} ${formatDesktopVersionLabel(version)}`;
  return (
    <SettingRow role="group" aria-label={title} title={title} description={detail}>
      <Button size="sm" onClick={onViewReleaseNotes}>
        <FileText />
        {t("viewReleaseNotes")}
      </Button>
    </SettingRow>
  );
}
