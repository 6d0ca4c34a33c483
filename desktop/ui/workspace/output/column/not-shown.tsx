import { useTranslation } from "react-i18next";
import { Failure } from "./failure.tsx";

/** In the place of something that can't be drawn. */
export function NotShown({ label }: { label?: string }) {
  const { t } = useTranslation("common");
  const { t: td } = useTranslation("desktop");
  return <Failure reason={td("viewLoadFailedTitle", { label: label ?? t("outputTitle") })} />;
}
