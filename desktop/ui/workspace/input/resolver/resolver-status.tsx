import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import styles from "./resolver-status.module.css";
import type { ParamResolver } from "./use-param-resolver.ts";

/** Says why the form can't be sent yet, as long as its resolver is asked or has failed. */
export function ResolverStatus({ resolver }: { resolver: ParamResolver }) {
  const { t } = useTranslation("common");
  const { error, loading, retry } = resolver;
  if (error !== undefined) {
    return (
      <Alert message={translateOrvantaError(error, t("cannotPrepareProjectParams"))}>
        <Button size="sm" variant="ghost" isBusy={loading} onClick={retry}>
          {t("retry")}
        </Button>
      </Alert>
    );
  }
  if (!loading) return undefined;
  return (
    <p className={styles.resolving} role="status">
      {t("resolvingOptions")}
    </p>
  );
}
