import { BookOpenText, Eye, Info, Pencil, Plus, Save, Trash2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Button, DesktopIconButton } from "../../../kit/controls/index.ts";
import type { ElementRef } from "../../../kit/focus/index.ts";
import { requestDesktopConfirm } from "../../../kit/question/index.ts";
import { PanelHeader } from "../../../kit/sheets/index.ts";
import { Badge } from "../../../kit/states/index.ts";
import { hasUnsavedDraft, type KnowledgeBase } from "./base/index.ts";
import { KnowledgeInfoDialog } from "./knowledge-info-dialog.tsx";

interface DocumentToolbarProps {
  base: KnowledgeBase;
  isLocal: boolean;
  newDocumentRef: React.Ref<HTMLButtonElement> & ElementRef;
  onCreate(): void;
}

export function DocumentToolbar({ base, isLocal, newDocumentRef, onCreate }: DocumentToolbarProps) {
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  const savedTitle = useStore(base.store, (state) => state.document?.title);
  const draftTitle = useStore(base.store, (state) => state.draft.title);
  const isLoading = useStore(base.store, ({ loading }) => loading.document);
  const mode = useStore(base.store, (state) => state.mode);
  const mutation = useStore(base.store, (state) => state.mutation);
  const isDirty = useStore(base.store, hasUnsavedDraft);
  const [isInfoOpen, setIsInfoOpen] = useState(false);
  const isOpen = savedTitle !== undefined;
  const isChanging = mutation !== undefined;
  const placeholder = isLoading ? t("loadingDocument") : t("selectOrNewDocument");

  async function remove(): Promise<void> {
    const isConfirmed = await requestDesktopConfirm({
      title: t("deleteDocument"),
      description: t("deleteDocumentDescription"),
      details: [t("deleteDocumentConfirm", { name: savedTitle ?? t("currentDocument") })],
      confirmLabel: t("delete"),
      tone: "danger",
    });
    if (isConfirmed) await base.delete();
  }

  return (
    <>
      <PanelHeader
        icon={<BookOpenText />}
        eyebrow={td("knowledgeBase")}
        title={isOpen ? draftTitle : placeholder}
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
                  variant="ghost"
                  disabled={isChanging}
                  onClick={() => base.setMode(mode === "edit" ? "preview" : "edit")}
                >
                  {mode === "edit" ? <Eye /> : <Pencil />}
                  {mode === "edit" ? t("preview") : t("edit")}
                </Button>
                <DesktopIconButton
                  title={t("delete")}
                  disabled={isChanging}
                  isBusy={mutation === "delete"}
                  onClick={() => void remove()}
                >
                  <Trash2 />
                </DesktopIconButton>
                <Button
                  variant={isDirty ? "primary" : "default"}
                  disabled={!isDirty || isChanging}
                  isBusy={mutation === "save"}
                  onClick={() => void base.save()}
                >
                  {mutation !== "save" && <Save />}
                  {t("save")}
                </Button>
              </>
            )}
            <Button
              ref={newDocumentRef}
              variant={isDirty ? "default" : "primary"}
              disabled={isChanging}
              onClick={onCreate}
            >
              <Plus />
              {t("newDocument")}
            </Button>
          </>
        }
      />
      {isInfoOpen && <KnowledgeInfoDialog base={base} onClose={() => setIsInfoOpen(false)} />}
    </>
  );
}
