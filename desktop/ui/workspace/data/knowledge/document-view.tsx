/*
 * Shows the body of the knowledge sheet: a loading state, an invitation to choose, the editor or
 * the preview. Which one is decided from the base's store, in the order of the early returns.
 * Editor and preview both work on the store's draft, so the preview shows unsaved changes too.
 * Before rendering, the preview takes embedded images out of the text, then measures what is left
 * and holds back large texts and many images.
 */
import { BookOpenText } from "lucide-react";
import { memo, useCallback, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import {
  MarkdownContent,
  readEmbeddedImage,
  type MarkdownProps,
} from "../../../kit/markdown/index.ts";
import { Column, SheetBody } from "../../../kit/sheets/index.ts";
import { Alert, EmptyState, LoadingState } from "../../../kit/states/index.ts";
import type { KnowledgeBase } from "./base/index.ts";
import { DocumentEditor } from "./document-editor.tsx";
import {
  countMarkdownImages,
  getKnowledgeMarkdownByteLength,
  INLINE_IMAGE_MANUAL_LOAD_LIMIT,
  LARGE_MARKDOWN_PREVIEW_LIMIT,
  takeOutEmbeddedImages,
} from "./images/index.ts";
import styles from "./knowledge.module.css";

interface DocumentViewProps {
  base: KnowledgeBase;
  resolveImageSrc: MarkdownProps["resolveImageSrc"];
}

export function DocumentView({ base, resolveImageSrc }: DocumentViewProps) {
  const { t } = useTranslation("common");
  const isOpen = useStore(base.store, (state) => state.document !== undefined);
  const isLoading = useStore(base.store, ({ loading }) => loading.document);
  // Only the first listing counts. When a list that is already there is read again, this stays
  // false.
  const isListing = useStore(base.store, ({ documents, loading }) => !documents && loading.list);
  const isEditing = useStore(base.store, (state) => state.mode === "edit");
  const draft = useStore(base.store, (state) => state.draft);
  const isDeleting = useStore(base.store, ({ mutation }) => mutation === "delete");
  // Loading takes the place of the view only if nothing is open: while another document is read,
  // the current one stays visible.
  if (!isOpen && isLoading) return <LoadingState title={t("loadingDocument")} />;
  if (!isOpen && isListing) return <LoadingState title={t("loadingKnowledgeBaseDocuments")} />;
  if (!isOpen) {
    return (
      <EmptyState
        icon={<BookOpenText />}
        title={t("selectOrCreateDocument")}
        description={t("selectOrCreateDocumentDescription")}
      />
    );
  }
  // Only a deletion disables the editor. During a save the user can go on writing.
  if (isEditing) {
    return (
      <DocumentEditor
        className={styles.editor}
        draft={draft}
        disabled={isDeleting}
        onChange={(changed) => base.edit(changed)}
      />
    );
  }
  return (
    <SheetBody tabIndex={0}>
      <Column>
        <Preview markdown={draft.markdown} resolveImageSrc={resolveImageSrc} />
      </Column>
    </SheetBody>
  );
}

interface PreviewProps {
  markdown: string;
  resolveImageSrc: MarkdownProps["resolveImageSrc"];
}

/**
 * Rendering markdown is costly, so memo skips it while the props are the same. This works only if
 * the owner passes the same resolveImageSrc function each time.
 */
const Preview = memo(function Preview({ markdown, resolveImageSrc }: PreviewProps) {
  const { t } = useTranslation("common");
  // Memoized also for the sake of the map: a new one would give a new resolve and with it changed
  // props for MarkdownContent.
  const { text, images } = useMemo(() => takeOutEmbeddedImages(markdown), [markdown]);
  const resolve = useCallback(
    async (src: string) => {
      // The text now says "embedded:0" where the image data stood. Such an address is looked up
      // here; any other goes on to the owner's resolver.
      const image = images.get(src);
      return image ? readEmbeddedImage(image) : resolveImageSrc?.(src);
    },
    [images, resolveImageSrc],
  );
  // Measured without the embedded images, so a short text with one huge picture is still shown.
  // The limit is passed along to end the count early: just past it is enough to know.
  const isLarge = useMemo(
    () =>
      getKnowledgeMarkdownByteLength(text, LARGE_MARKDOWN_PREVIEW_LIMIT) >
      LARGE_MARKDOWN_PREVIEW_LIMIT,
    [text],
  );
  // A large text isn't rendered, so its images needn't be counted.
  const imageCount = useMemo(() => (isLarge ? 0 : countMarkdownImages(text)), [isLarge, text]);
  if (isLarge) {
    // Must come after all the hooks, since React needs the same hooks in each render.
    return <Alert tone="info" title={t("largeDocument")} message={t("largeDocumentNotice")} />;
  }
  // Exactly as many as the limit still load by themselves; one more and the user loads them by
  // hand.
  const isManual = imageCount > INLINE_IMAGE_MANUAL_LOAD_LIMIT;
  return (
    <>
      {isManual && (
        <Alert
          tone="info"
          title={t("manyImagesNotice")}
          message={t("manyImagesNoticeDetail", { count: imageCount })}
        />
      )}
      <MarkdownContent
        content={text || " "}
        resolveImageSrc={resolve}
        imageLoadingMode={isManual ? "manual" : "auto"}
      />
    </>
  );
});
