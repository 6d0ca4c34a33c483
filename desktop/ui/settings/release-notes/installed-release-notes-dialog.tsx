/*
 * Shows the notes of the installed version until they have been closed. The update state, the
 * version last seen and the language decide together whether there are notes to show; without a
 * result nothing is drawn.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { resolveInstalledDesktopReleaseNotes } from "../../model/releases/index.ts";
import { useDesktopUpdates } from "../../store/index.ts";
import { markReleaseVersionSeen, readLastSeenReleaseVersion } from "./last-seen-version.ts";
import { DesktopReleaseNotesDialog } from "./release-notes-dialog.tsx";

/** Tells once what the running version has brought. */
export function InstalledDesktopReleaseNotesDialog() {
  const { t, i18n } = useTranslation("desktop");
  const state = useDesktopUpdates((updates) => updates.state);
  // The function itself is passed, so storage is read for the first render and not on later ones.
  const [lastSeen, setLastSeen] = useState(readLastSeenReleaseVersion);
  const notes = state && resolveInstalledDesktopReleaseNotes(state, lastSeen, i18n.language);
  if (!notes) return undefined;
  return (
    <DesktopReleaseNotesDialog
      release={{
        ...notes,
        description: t("releaseNotesInstalled"),
        missingMessage: t("releaseNotesMissing"),
      }}
      closeLabel={t("releaseNotesGotIt")}
      onClose={() => {
        // Storage keeps the notes away at the next start, but writing to it renders nothing. The
        // state set after it is what makes the dialog go now.
        markReleaseVersionSeen(notes.version);
        setLastSeen(notes.version);
      }}
    />
  );
}
