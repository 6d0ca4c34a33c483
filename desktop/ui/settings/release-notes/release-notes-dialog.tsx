/*
 * Draws the notes of one release in a dialog, with the texts around them supplied by the caller.
 * The Markdown loses its section headings first, and a message takes its place if nothing remains.
 * Title and history address are both derived from the version.
 */
import { ExternalLink } from "lucide-react";
import { Suspense } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { LateMarkdownContent } from "../../kit/markdown/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../kit/overlays/index.ts";
import { Alert } from "../../kit/states/index.ts";
import {
  buildDesktopReleaseDocsUrl,
  normalizeReleaseVersion,
  stripReleaseNotesSectionHeadings,
} from "../../model/releases/index.ts";

interface DesktopReleaseNotesContent {
  version: string;
  /** Markdown. */
  body?: string;
  /** Below the title. */
  description: string;
  /** Said where there are no notes. */
  missingMessage: string;
}

interface DesktopReleaseNotesDialogProps {
  release: DesktopReleaseNotesContent;
  closeLabel?: string;
  /**
   * Called by the button in the footer and by the dialog's own change of openness. No open state
   * is kept here, so the caller has to stop rendering the dialog.
   */
  onClose(): void;
}

/** Comes together with its text: a new user sees it before everything else. */
export function DesktopReleaseNotesDialog(props: DesktopReleaseNotesDialogProps) {
  const { release, closeLabel, onClose } = props;
  const { t, i18n } = useTranslation("desktop");
  // An absent body becomes an empty string, which is falsy. The missing message therefore covers
  // both a release without notes and one of which nothing is left after stripping.
  const body = stripReleaseNotesSectionHeadings(release.body ?? "");
  // Without an address the button for the full log is left out. With one, the page opens without a
  // handle on this window and without a referrer.
  const history = buildDesktopReleaseDocsUrl(release.version, i18n.language);
  // The boundary encloses the whole dialog and has no fallback, so nothing is drawn while the
  // Markdown content suspends. Placed inside the body, it would let the title and the buttons
  // appear before the text.
  return (
    <Suspense>
      <Dialog onOpenChange={onClose}>
        <DialogContent width="640px">
          <DialogHeader>
            <DialogTitle>
              {t("releaseNotesTitle", { version: normalizeReleaseVersion(release.version) })}
            </DialogTitle>
            <DialogDescription>{release.description}</DialogDescription>
          </DialogHeader>
          <DialogBody>
            {body ? (
              <LateMarkdownContent content={body} />
            ) : (
              <Alert tone="info" message={release.missingMessage} />
            )}
          </DialogBody>
          <DialogFooter>
            {history && (
              <Button onClick={() => window.open(history, "_blank", "noopener,noreferrer")}>
                <ExternalLink />
                {t("releaseNotesFullLog")}
              </Button>
            )}
            <Button variant="primary" onClick={onClose}>
              {closeLabel ?? t("close")}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </Suspense>
  );
}
