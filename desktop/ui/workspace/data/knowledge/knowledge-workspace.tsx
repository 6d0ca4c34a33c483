/*
 * Lays out the document list, the toolbar and the open document, and guards typed text against
 * being lost. A request to open or create a document first passes through mayLeaveDocument, which
 * may ask the user and drop the draft before the base moves on. The draft and the errors live in
 * the store of the base, while the state of the create dialog lives here. Unsaved text in either
 * place is also registered with the window's unsaved work, so that leaving the view can ask about
 * it.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { MarkdownProps } from "../../../kit/markdown/index.ts";
import { requestDesktopConfirm } from "../../../kit/question/index.ts";
import { Sheet } from "../../../kit/sheets/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import { registerUnsavedWork } from "../../../kit/unsaved-work/index.ts";
import { hasUnsavedDraft, type KnowledgeBase } from "./base/index.ts";
import { CreateDocumentDialog } from "./create-document-dialog.tsx";
import { DocumentNavigation } from "./document-navigation.tsx";
import { DocumentToolbar } from "./document-toolbar.tsx";
import { DocumentView } from "./document-view.tsx";
import styles from "./knowledge.module.css";

interface KnowledgeWorkspaceProps {
  base: KnowledgeBase;
  isLocal: boolean;
  resolveImageSrc: MarkdownProps["resolveImageSrc"];
}

/** The documents on the desk, and on the sheet beside them the one that is read or written. */
export function KnowledgeWorkspace(props: KnowledgeWorkspaceProps) {
  const { base, isLocal, resolveImageSrc } = props;
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  const error = useStore(base.store, (state) => state.error);
  const isDocumentDirty = useStore(base.store, hasUnsavedDraft);
  const [isCreating, setIsCreating] = useState(false);
  const [isCreateDirty, setIsCreateDirty] = useState(false);
  const newDocument = useRef<HTMLButtonElement>(null);

  // The flag of the create dialog counts only while the dialog is open, since closing it here
  // resets isCreating and not isCreateDirty.
  const isDirty = isDocumentDirty || (isCreating && isCreateDirty);
  // The registration lasts as long as something is unsaved; the cleanup takes it back.
  // isDocumentDirty is a dependency because save closes over it: if the dialog was dirty first and
  // the document becomes so later, isDirty stays true, but save must learn of the change.
  useEffect(() => {
    if (!isDirty) return undefined;
    const leave = registerUnsavedWork({
      draft: {
        lostWith: "view",
        title: translateDesktop("discardKnowledgeTitle"),
        describe: (action) => translateDesktop("discardKnowledgeDescription", { action }),
        // Saves the open document alone. What was typed into the create dialog is not saved by
        // this.
        save: () => void (isDocumentDirty && base.save({ whileWriting: true })),
      },
    });
    return () => void leave();
  }, [base, isDirty, isDocumentDirty]);

  /** Whether what was typed into the open document may go. */
  async function mayLeaveDocument(): Promise<boolean> {
    // The state is read from the store at the time of the call, not from the last render. While a
    // mutation runs, the answer is no, without a question.
    const { mutation } = base.store.getState();
    if (mutation) return false;
    if (!hasUnsavedDraft(base.store.getState())) return true;
    if (!(await askToDiscard())) return false;
    // The draft is dropped only after the user has agreed. From here on the caller may replace the
    // document.
    base.discardDraft();
    return true;
  }

  // Shared by the open document and the create dialog, so both ask in the same words. It only
  // asks; dropping the text is up to the caller.
  function askToDiscard(): Promise<boolean> {
    return requestDesktopConfirm({
      title: t("discardUnsavedChangesTitle"),
      description: t("discardUnsavedChangesDescription"),
      details: [t("discardUnsavedChangesCopy")],
      confirmLabel: t("discardChanges"),
      cancelLabel: t("continueEditing"),
      tone: "danger",
    });
  }

  async function open(documentId: string): Promise<void> {
    const { document, selectedId } = base.store.getState();
    // A click on the document that is already shown does nothing and so raises no question about
    // its draft. The document must be there as well: if an id is selected but no document is held,
    // a click on it asks for it again.
    if (document && selectedId === documentId) return;
    if (await mayLeaveDocument()) await base.open(documentId);
  }

  return (
    <section
      className={styles.view}
      aria-label={td(isLocal ? "localKnowledgeBase" : "cloudKnowledgeBase")}
    >
      <div className={styles.workspace}>
        <aside className={styles.sidebar} aria-label={t("knowledgeDocumentNavigation")}>
          <DocumentNavigation base={base} onOpen={(id) => void open(id)} />
        </aside>
        <Sheet aria-label={t("knowledgeDocumentMain")} className={styles.sheet}>
          <DocumentToolbar
            base={base}
            isLocal={isLocal}
            newDocumentRef={newDocument}
            onOpen={(id) => void open(id)}
            onCreate={async () => {
              // The draft question comes before the dialog opens, so that the two never stand over
              // each other. If the user keeps editing, the error and the dialog stay as they were.
              if (!(await mayLeaveDocument())) return;
              // The dialog tells only of what goes wrong in it.
              base.dismissError();
              setIsCreating(true);
            }}
          />
          {error && (
            <Alert message={error} onClose={() => base.dismissError()} className={styles.error} />
          )}
          <DocumentView base={base} resolveImageSrc={resolveImageSrc} />
        </Sheet>
      </div>
      {isCreating && (
        <CreateDocumentDialog
          base={base}
          returnFocusRef={newDocument}
          onDirtyChange={setIsCreateDirty}
          askToDiscard={askToDiscard}
          onClose={() => setIsCreating(false)}
        />
      )}
    </section>
  );
}
