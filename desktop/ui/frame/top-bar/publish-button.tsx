/*
 * Draws the publish action of the bar. Whether it looks idle or under way is read from the publish
 * progress in the store, while the click is left to the caller.
 */
import { CloudUpload } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Ring } from "../../kit/states/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { ActionButton } from "./action-button.tsx";

/** Also leads to what the server still prepares since the application was closed. */
export function PublishButton({ onClick }: { onClick(): void }) {
  const { t } = useTranslation("desktop");
  // Progress of another project doesn't count. While this holds, the ring and the "publishing"
  // text show even if no publish action is running, and the button isn't disabled by it.
  const isUnderWay = useDesktopStore(
    ({ publishProgress, selectedWorkflow }) =>
      publishProgress?.workflowId === selectedWorkflow && publishProgress.canCancel,
  );
  return (
    <ActionButton
      icon={isUnderWay ? <Ring /> : <CloudUpload />}
      text={t(isUnderWay ? "publishing" : "publish")}
      running={{ action: "publish", text: t("publishing") }}
      variant="soft"
      isMain
      title={t("publishTitle")}
      onClick={onClick}
    />
  );
}
