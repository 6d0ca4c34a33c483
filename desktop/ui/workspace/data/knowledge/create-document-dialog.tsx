/*
 * Asks for the title and text of a new document and creates it through the knowledge base. The
 * draft lives in this component, apart from the draft in the base's store, so a document that is
 * open behind the dialog keeps its own text. Only the error and the running change are read from
 * the store. Submitting goes through the maker and closes on success; leaving goes through close,
 * which asks first if something was written.
 */
import { FilePlus2 } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Button } from "../../../kit/controls/index.ts";
import type { ElementRef } from "../../../kit/focus/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../kit/overlays/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import type { DocumentDraft, KnowledgeBase } from "./base/index.ts";
import { DocumentEditor } from "./document-editor.tsx";

interface CreateDocumentDialogProps {
  base: KnowledgeBase;
  returnFocusRef: ElementRef;
  onDirtyChange(isDirty: boolean): void;
  /**
   * Answers true when the user gives the draft up.
   */
  askToDiscard(): Promise<boolean>;
  onClose(): void;
}

export function CreateDocumentDialog(props: CreateDocumentDialogProps) {
  const { base, returnFocusRef, onDirtyChange, askToDiscard, onClose } = props;
  const { t } = useTranslation("common");
  const error = useStore(base.store, (state) => state.error);
  const isBusy = useStore(base.store, (state) => state.mutation !== undefined);
  const title = useRef<HTMLInputElement>(null);
  /** In the language in which the dialog was opened. */
  const [seed] = useState(() => t("newDocumentMarkdown"));
  // Starts from the kept seed, not from a fresh translation: otherwise a change of language would
  // make an untouched draft look changed.
  const [draft, setDraft] = useState<DocumentDraft>({ title: "", markdown: seed });
  // One maker for the life of the dialog, so a second try after a failure goes through the same
  // one.
  const [make] = useState(() => base.createMaker());
  // A title of blanks alone doesn't count, but emptying the seeded text does.
  const isDirty = draft.title.trim() !== "" || draft.markdown !== seed;
  useEffect(() => onDirtyChange(isDirty), [isDirty, onDirtyChange]);

  async function close(): Promise<void> {
    // The dialog stays open here: the wish to leave goes to the base, and the pending create still
    // decides whether it closes.
    if (isBusy) return base.leaveMutation();
    if (!isDirty || (await askToDiscard())) onClose();
  }

  async function create(): Promise<void> {
    // After a failure the dialog stays with its draft, so nothing typed is lost and the user can
    // try again.
    if (await make(draft)) onClose();
  }

  return (
    <Dialog isBusy={isBusy} canLeave onOpenChange={() => void close()}>
      <DialogContent
        width="720px"
        initialFocusRef={title}
        returnFocusRef={returnFocusRef}
        onSubmit={() => void create()}
      >
        <DialogHeader icon={<FilePlus2 />}>
          <DialogTitle>{t("newKnowledgeDocument")}</DialogTitle>
          <DialogDescription>{t("newKnowledgeDocumentDescription")}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          {error && <Alert message={error} />}
          <DocumentEditor
            titleRef={title}
            draft={draft}
            disabled={isBusy}
            onChange={(changed) => setDraft({ ...draft, ...changed })}
          />
        </DialogBody>
        <DialogFooter>
          <Button onClick={() => void close()}>{t("cancel")}</Button>
          <Button
            type="submit"
            variant="primary"
            disabled={isBusy || !draft.title.trim()}
            isBusy={isBusy}
          >
            {t("create")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
