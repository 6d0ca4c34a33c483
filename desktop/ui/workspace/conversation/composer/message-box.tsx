/*
 * Binds the text box to the draft in the store and sorts out what reaches it: typed text, dropped
 * files, pasted files or pictures, and Enter. Dropping and pasting meet in addFiles, whose answer
 * decides whether the browser's own handling is called off. Files are handed to the store by
 * conversation id and show up through the draft that comes back as a prop.
 */
import type { ClipboardEvent, DragEvent, KeyboardEvent, RefObject } from "react";
import { useTranslation } from "react-i18next";
import { isEnter, useCaretAtEnd } from "../../../kit/focus/index.ts";
import { ComposerText } from "../../../kit/sheets/index.ts";
import type { DefaultInput } from "../../../model/conversations/index.ts";
import {
  addClipboardImageToConversationFiles,
  changeConversationDraft,
  showError,
  showUploadError,
  uploadConversationRawFiles,
  type ConversationDraft,
} from "../../../store/index.ts";
import { readGivenFiles } from "./given-files.ts";
import { insertText } from "./insert-text.ts";
import { MessageFiles } from "./message-files.tsx";

interface MessageBoxProps {
  conversationId: string;
  draft: ConversationDraft;
  /** Which files go with the message. */
  accepted: DefaultInput;
  boxRef: RefObject<HTMLTextAreaElement | null>;
  onSubmit(): void;
}

/** The message, with the files that were chosen, dropped or pasted for it. */
export function MessageBox(props: MessageBoxProps) {
  const { conversationId, draft, accepted, boxRef, onSubmit } = props;
  const { t } = useTranslation("common");
  const { messageText, attachments } = draft;
  // Goes by MIME type: image/png asks accepted.images, application/pdf asks accepted.files.
  const isAccepted = ({ type }: { type: string }) =>
    type.startsWith("image/") ? accepted.images : accepted.files;
  useCaretAtEnd(boxRef);

  /** Answers whether there was anything that belongs to a message. */
  function addFiles(given: DataTransfer): boolean {
    const { files, folders } = readGivenFiles(given);
    const added = files.filter(isAccepted);
    // Not awaited, because the caller needs the answer while the event is still being handled;
    // preventDefault has no effect later.
    if (added.length > 0) uploadConversationRawFiles(conversationId, added).catch(showUploadError);
    if (folders.length > 0) showError(t("foldersNotAttached", { names: folders.join(", ") }));
    // A folder counts as dealt with, since the user has been told about it.
    return added.length > 0 || folders.length > 0;
  }

  function drop(event: DragEvent): void {
    if (addFiles(event.dataTransfer)) event.preventDefault();
  }

  function allowDrop(event: DragEvent): void {
    const isFile = ({ kind }: DataTransferItem) => kind === "file";
    // While something is dragged over the box, only kind and type can be read, not the file
    // itself. Calling off the default is what permits the drop.
    if ([...event.dataTransfer.items].filter(isFile).some(isAccepted)) event.preventDefault();
  }

  function paste(event: ClipboardEvent<HTMLTextAreaElement>): void {
    const { types } = event.clipboardData;
    const text = event.clipboardData.getData("text/plain");
    // Cells of a spreadsheet come with a picture of them; a copied picture has no text, a copied file no HTML.
    if (types.includes("text/html") && text.trim() !== "") return;
    if (addFiles(event.clipboardData)) {
      event.preventDefault();
      return;
    }
    // Goes on to the picture in the clipboard only where images are taken, and only if there is no
    // text or a type names a file. Copied words that come as text/plain alone return here, and the
    // browser pastes them.
    if (!accepted.images || (text.trim() !== "" && !types.some(namesFile))) return;
    // Called off before the outcome is known, as it can't be done after the wait; the text is put
    // in by hand if no picture is found.
    event.preventDefault();
    // currentTarget is only set while the event is handled, so it is read before the wait.
    const box = event.currentTarget;
    addClipboardImageToConversationFiles(conversationId).catch((error: unknown) => {
      // A copied link often says that it is a file as well.
      if (text === "") showUploadError(error);
      else insertText(box, text, conversationId);
    });
  }

  function submitOnEnter(event: KeyboardEvent): void {
    if (!isEnter(event) || event.altKey) return;
    event.preventDefault();
    onSubmit();
  }

  return (
    <>
      <MessageFiles
        files={attachments}
        onRemove={(fileId) =>
          changeConversationDraft(conversationId, (current) => ({
            attachments: current.attachments.filter(({ id }) => id !== fileId),
          }))
        }
      />
      <ComposerText
        ref={boxRef}
        id="conversation-default-message"
        aria-label={t("message")}
        placeholder={t("enterTaskContent")}
        value={messageText}
        onChange={(event) =>
          changeConversationDraft(conversationId, () => ({ messageText: event.target.value }))
        }
        onKeyDown={submitOnEnter}
        onPaste={paste}
        onDragOver={allowDrop}
        onDrop={drop}
      />
    </>
  );
}

/** The names under which systems offer copied files and pictures. */
function namesFile(type: string): boolean {
  // Browsers write "Files" with a capital, which would miss the comparison below.
  const name = type.toLowerCase();
  return (
    name === "files" ||
    name === "text/uri-list" ||
    name.startsWith("image/") ||
    name.includes("file-url")
  );
}
