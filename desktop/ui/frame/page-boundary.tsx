import { LogOut, RotateCw, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../kit/controls/index.ts";
import { ViewBoundary } from "../kit/late-view/index.ts";
import { DesktopConfirmDialogHost } from "../kit/overlays/index.ts";
import { EmptyState } from "../kit/states/index.ts";
import { logoutRemoteAccount, useDesktopStore } from "../store/index.ts";
import styles from "./app.module.css";
import { replaceDesktopRoute } from "./routes/index.ts";

/** What fails while it is drawn would leave the window empty, and at every later start, too. */
export function PageBoundary({ children }: { children: ReactNode }) {
  return <ViewBoundary fallback={<FailedPage />}>{children}</ViewBoundary>;
}

function FailedPage() {
  const { t } = useTranslation("desktop");
  const isSignedIn = useDesktopStore((state) => state.connection.user !== undefined);
  return (
    <div className={styles.frame}>
      <EmptyState
        role="alert"
        icon={<TriangleAlert />}
        title={t("viewLoadFailedTitle", { label: "Orvanta" })}
        description={t(isSignedIn ? "pageFailedSignedInDescription" : "pageFailedDescription")}
        actions={
          <>
            <Button variant="primary" autoFocus onClick={beginAnew}>
              <RotateCw />
              {t("reloadWindow")}
            </Button>
            {isSignedIn && (
              <Button onClick={() => void logoutRemoteAccount().then(beginAnew)}>
                <LogOut />
                {t("logoutAccount")}
              </Button>
            )}
          </>
        }
      />
      {/* Files that are not saved are asked about. */}
      <DesktopConfirmDialogHost />
    </div>
  );
}

/** Not in the place that has failed. */
function beginAnew(): void {
  replaceDesktopRoute({ view: "home" });
  location.reload();
}
