import { useTranslation } from "react-i18next";
import { Alert, LoadingState } from "../../kit/states/index.ts";
import { useDesktopStore } from "../../store/index.ts";

/** Says why there is nothing to fill in yet, or nothing new. */
export function StructureNotice() {
  const { t } = useTranslation("desktop");
  const isLoading = useDesktopStore((state) => state.structureLoading && !state.structure);
  const error = useDesktopStore((state) => state.structureError);
  if (isLoading) return <LoadingState title={t("loadingProject")} />;
  return error && <Alert message={error} />;
}
