import { useTranslation } from "react-i18next";
import { Alert, LoadingState } from "../../kit/states/index.ts";
import { useDesktopStore } from "../../store/index.ts";

/** Says why there is nothing to fill in, or nothing new: the project can't be run here, or not yet. */
export function StructureNotice() {
  const { t } = useTranslation("desktop");
  const isLoading = useDesktopStore((state) => state.structureLoading && !state.structure);
  const error = useDesktopStore((state) => state.structureError);
  const isOnServer = useDesktopStore((state) => state.selectedProjectSource === "server");
  if (isLoading) return <LoadingState title={t("loadingProject")} />;
  if (error) return <Alert message={error} />;
  return isOnServer && <Alert tone="info" message={t("readOnlyPreview")} />;
}
