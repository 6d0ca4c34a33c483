import { useTranslation } from "react-i18next";
import { ORVANTA_ICON_SRC } from "../../kit/identity/index.ts";
import { Alert } from "../../kit/states/index.ts";

/** Fills the window until it can be used, or says why it can't. The page itself begins so: see index.html. */
export function DesktopStartupSurface({ error }: { error?: string }) {
  const { t } = useTranslation("desktop");
  const hasFailed = error !== undefined;
  return (
    <div className="startup" role={hasFailed ? undefined : "status"} aria-busy={!hasFailed}>
      <img src={ORVANTA_ICON_SRC} alt="" draggable={false} />
      <strong>Orvanta</strong>
      {hasFailed ? (
        <Alert message={error} />
      ) : (
        <>
          <p>{t("connectingServer")}</p>
          <div role="progressbar" aria-label={t("connectingServer")} />
        </>
      )}
    </div>
  );
}
