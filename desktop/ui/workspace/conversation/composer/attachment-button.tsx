import { File, Image, Paperclip } from "lucide-react";
import { useTranslation } from "react-i18next";
import { MenuButton, MenuItem } from "../../../kit/overlays/index.ts";
import type { DefaultInput } from "../../../model/conversations/index.ts";
import { showUploadError, uploadConversationFiles } from "../../../store/index.ts";

interface AttachmentButtonProps {
  conversationId: string;
  accepted: DefaultInput;
}

export function AttachmentButton({ conversationId, accepted }: AttachmentButtonProps) {
  const { t } = useTranslation("common");
  const choose = (accept?: string[]) => {
    uploadConversationFiles(conversationId, accept).catch(showUploadError);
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
