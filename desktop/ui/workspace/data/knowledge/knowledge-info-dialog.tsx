/*
 * Shows a dialog with facts about the knowledge base and, when a document is open, about that
 * document. All values come from one subscription to the store of the base, so the dialog follows
 * it while it is open. The numbers of documents come from the page and the loaded list, the dates
 * and counts from the open document itself. The dialog changes nothing in the base; closing is
 * left to the caller.
 */
import { Info } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Button } from "../../../kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../kit/overlays/index.ts";
import { Facts } from "../../../kit/sheets/index.ts";
import { Badge } from "../../../kit/states/index.ts";
import type { KnowledgeBase } from "./base/index.ts";
import { formatKnowledgeDate } from "./dates.ts";
import styles from "./knowledge.module.css";

interface KnowledgeInfoDialogProps {
  base: KnowledgeBase;
  onClose(): void;
}

/** Tells of the document as it is saved, not of what is being typed. */
export function KnowledgeInfoDialog({ base, onClose }: KnowledgeInfoDialogProps) {
  const { t } = useTranslation("common");
  const { documents, page, document } = useStore(base.store);
  // Until the list has arrived, this gives the reading text, whatever count is passed. The default
  // of 0 covers a count that is undefined.
  const countDocuments = (count = 0) => (documents ? t("countDocuments", { count }) : t("reading"));
  // The preview text is taken from the loaded list, not from the open document. If the list lacks
  // that document, there is no preview and its paragraph is left out.
  const preview = documents?.find(({ id }) => id === document?.id)?.markdownPreview;
  return (
    <Dialog onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader icon={<Info />}>
          <DialogTitle>{t("knowledgeBaseInfo")}</DialogTitle>
          <DialogDescription>{t("knowledgeBaseInfoDescription")}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          <Facts>
            <dt>{t("documentCount")}</dt>
            <dd>{countDocuments(page?.total ?? documents?.length)}</dd>
            <dt>{t("loaded")}</dt>
            <dd>{countDocuments(documents?.length)}</dd>
          </Facts>
          {document ? (
            <section className={styles.info}>
              <h3>
                {document.title} <Badge>{t("currentDocument")}</Badge>
              </h3>
              <code>{document.id}</code>
              <Facts>
                <dt>{t("createdAt")}</dt>
                <dd>{formatKnowledgeDate(document.createdAt)}</dd>
                <dt>{t("updatedAt")}</dt>
                <dd>{formatKnowledgeDate(document.updatedAt)}</dd>
                <dt>{t("markdownLineCount")}</dt>
                <dd>{t("linesCount", { count: countLines(document.markdown) })}</dd>
                <dt>{t("markdownCharacterCount")}</dt>
                <dd>{t("charactersCount", { count: document.markdown.length })}</dd>
              </Facts>
              {preview && <p className={styles.note}>{preview}</p>}
            </section>
          ) : (
            <p className={styles.note}>{t("noSelectedDocument")}</p>
          )}
        </DialogBody>
        <DialogFooter>
          <Button onClick={onClose}>{t("close")}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function countLines(markdown: string): number {
  // The pair \r\n stands first in the pattern so that it counts as one break, not two. Text that
  // ends in a break has an empty last line: "a\r\nb\n" gives 3. Splitting an empty string would
  // give 1, hence the case for 0.
  return markdown === "" ? 0 : markdown.split(/\r\n|\r|\n/).length;
}
