/*
 * Offers renaming and the title lock as entries of a conversation's menu. While the title is
 * locked, renaming is disabled and the other entry unlocks it. Renaming is left to the caller, but
 * the lock goes straight to the store, under the given place.
 */
import { Lock, LockOpen, Pencil } from "lucide-react";
import { useTranslation } from "react-i18next";
import { MenuItem } from "../../../kit/overlays/index.ts";
import { setConversationTitleLocked, type ConversationPlace } from "../../../store/index.ts";
import type { ConversationLine } from "./conversation-lines.ts";

interface ConversationMenuItemsProps {
  place: ConversationPlace;
  conversation: ConversationLine;
  onRename(): void;
}

export function ConversationMenuItems(props: ConversationMenuItemsProps) {
  const { place, conversation, onRename } = props;
  // Nothing is kept here: a changed lock shows once the caller passes a line that has it.
  const { id, isTitleLocked } = conversation;
  const { t } = useTranslation("common");
  return (
    <>
      <MenuItem icon={<Pencil />} disabled={isTitleLocked} onSelect={onRename}>
        {t("rename")}
      </MenuItem>
      <MenuItem
        role="menuitemcheckbox"
        aria-checked={isTitleLocked}
        icon={isTitleLocked ? <Lock /> : <LockOpen />}
        onSelect={() => setConversationTitleLocked(id, !isTitleLocked, place)}
      >
        {t(isTitleLocked ? "unlockTitle" : "lockTitle")}
      </MenuItem>
    </>
  );
}
