import { File, Image, Paperclip } from "lucide-react";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import { MenuButton, MenuItem } from "../../../kit/overlays/index.ts";
import type { DefaultInput } from "../../../model/conversations/index.ts";
import { showUploadError, uploadConversationFiles } from "../../../store/index.ts";

interface AttachmentButtonProps {
  conversationId: string;
  accepted: DefaultInput;
  boxRef: RefObject<HTMLTextAreaElement | null>;
}

/** Whoever adds a file goes on with the message, also while the file is still on its way. */
export function AttachmentButton({ conversationId, accepted, boxRef }: AttachmentButtonProps) {
  const { t } = useTranslation("common");
  const choose = (accept?: string[]) => {
    uploadConversationFiles(conversationId, accept).catch(showUploadError);
    // Later than the closing menu gives the focus back to its button.
    setTimeout(() => boxRef.current?.focus());
  };
  return (
    <MenuButton
      size="sm"
      title={t("addAttachment")}
      menuLabel={t("attachmentActions")}
      icon={<Paperclip />}
      placement="bottom-start"
    >
      {accepted.images && (
        <MenuItem icon={<Image />} onSelect={() => choose(["image/*"])}>
          {t("uploadImage")}
        </MenuItem>
      )}
      {accepted.files && (
        <MenuItem icon={<File />} onSelect={() => choose()}>
          {t("conversationUploadFile")}
        </MenuItem>
      )}
    </MenuButton>
  );
}
