/*
 * Heads the knowledge sheet with the title of the open document and the actions on it: switch
 * between preview and edit, delete, save, and start a new one. It reads its state from the base's
 * store and calls the base directly, except for opening and creating, which go to the owner. Any
 * running change disables all actions that could interfere with it, while only the button that
 * stands for it shows as busy.
 */
import { BookOpenText, Eye, Info, Pencil, Plus, Save, Trash2 } from "lucide-react";
import { useRef, useState, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Button, DesktopIconButton } from "../../../kit/controls/index.ts";
import { useFocusAfterWork } from "../../../kit/focus/index.ts";
import { requestDesktopConfirm } from "../../../kit/question/index.ts";
import { PanelHeader } from "../../../kit/sheets/index.ts";
import { Badge } from "../../../kit/states/index.ts";
import { hasUnsavedDraft, type KnowledgeBase } from "./base/index.ts";
import { DocumentPicker } from "./document-picker.tsx";
import { KnowledgeInfoDialog } from "./knowledge-info-dialog.tsx";
import styles from "./knowledge.module.css";

interface DocumentToolbarProps {
  base: KnowledgeBase;
  isLocal: boolean;
  /**
   * Held by the owner, so that it can reach the button as well.
   */
  newDocumentRef: RefObject<HTMLButtonElement | null>;
  onOpen(documentId: string): void;
  onCreate(): void;
}

export function DocumentToolbar(props: DocumentToolbarProps) {
  const { base, isLocal, newDocumentRef, onOpen, onCreate } = props;
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  // Tells whether a document is open and names it in the question before deleting. The heading
  // uses the draft's title instead, so it follows the typing.
  const savedTitle = useStore(base.store, (state) => state.document?.title);
  const draftTitle = useStore(base.store, (state) => state.draft.title);
  const isLoading = useStore(base.store, ({ loading }) => loading.document);
  const mode = useStore(base.store, (state) => state.mode);
  const mutation = useStore(base.store, (state) => state.mutation);
  // The selector gives a boolean, so a keystroke in the text renders the toolbar again only when
  // the draft becomes changed or unchanged.
  const isDirty = useStore(base.store, hasUnsavedDraft);
  const [isInfoOpen, setIsInfoOpen] = useState(false);
  // Compared with undefined and not for truth: a document whose title is empty is open too.
  const isOpen = savedTitle !== undefined;
  const isChanging = mutation !== undefined;
  const modeButton = useRef<HTMLButtonElement>(null);
  // Disabled buttons can't keep the focus. The mode button is named first; after a deletion it is
  // gone, while the button for a new document is still there.
  useFocusAfterWork(isChanging, modeButton, newDocumentRef);
  // Seen only while nothing is open. If another document is being read, the title of the open one
  // stays until it is replaced.
  const placeholder = isLoading ? t("loadingDocument") : t("selectOrNewDocument");
  const title = isOpen ? draftTitle : placeholder;
  // Names the mode that the button leads to, not the current one: in edit mode it says preview and
  // shows the eye.
  const modeLabel = mode === "edit" ? t("preview") : t("edit");

  async function remove(): Promise<void> {
    // The question names the title as saved, which is what the list shows, not one that was typed
    // and never saved.
    const isConfirmed = await requestDesktopConfirm({
      title: t("deleteDocument"),
      description: t("deleteDocumentDescription"),
      details: [t("deleteDocumentConfirm", { name: savedTitle ?? t("currentDocument") })],
      confirmLabel: t("delete"),
      tone: "danger",
    });
    // Nothing is marked or disabled before the answer; the base sets the mutation once the
    // deletion really starts.
    if (isConfirmed) await base.delete();
  }

  // The emphasis moves with the draft: with unsaved changes Save is the primary button and New
  // document steps back, without them it is the other way round. The info dialog is mounted only
  // while it is open, so it starts afresh each time.
  return (
    <>
      <PanelHeader
        leading={<DocumentPicker title={title} base={base} onOpen={onOpen} />}
        icon={<BookOpenText />}
        eyebrow={td("knowledgeBase")}
        title={title}
        description={isOpen || isLoading ? undefined : td("knowledgeWorkspaceDescription")}
        detail={<Badge>{td(isLocal ? "localData" : "cloudData")}</Badge>}
        actions={
          <>
            <DesktopIconButton
              title={t("viewKnowledgeBaseInfo")}
              onClick={() => setIsInfoOpen(true)}
            >
              <Info />
            </DesktopIconButton>
            {isOpen && (
              <>
                <Button
                  ref={modeButton}
                  variant="ghost"
                  title={modeLabel}
                  aria-label={modeLabel}
                  disabled={isChanging}
                  onClick={() => base.setMode(mode === "edit" ? "preview" : "edit")}
                >
                  {mode === "edit" ? <Eye /> : <Pencil />}
                  <span className={styles.word}>{modeLabel}</span>
                </Button>
                <DesktopIconButton
                  tone="danger"
                  title={t("delete")}
                  disabled={isChanging}
                  isBusy={mutation === "delete"}
                  onClick={() => void remove()}
                >
                  {mutation !== "delete" && <Trash2 />}
                </DesktopIconButton>
                <Button
                  variant={isDirty ? "primary" : "default"}
                  title={t("save")}
                  aria-label={t("save")}
                  disabled={!isDirty || isChanging}
                  isBusy={mutation === "save"}
                  onClick={() => void base.save()}
                >
                  {mutation !== "save" && <Save />}
                  <span className={styles.word}>{t("save")}</span>
                </Button>
              </>
            )}
            <Button
              ref={newDocumentRef}
              variant={isDirty ? "default" : "primary"}
              title={t("newDocument")}
              aria-label={t("newDocument")}
              disabled={isChanging}
              onClick={onCreate}
            >
              <Plus />
              <span className={styles.word}>{t("newDocument")}</span>
            </Button>
          </>
        }
      />
      {isInfoOpen && <KnowledgeInfoDialog base={base} onClose={() => setIsInfoOpen(false)} />}
    </>
  );
}
