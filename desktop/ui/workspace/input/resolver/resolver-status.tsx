import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import styles from "./resolver-status.module.css";
import type { ParamResolver } from "./use-param-resolver.ts";

/** Stands beside what sends the form, where it moves nothing: it comes and goes while the user types. */
export function ResolverProgress({ resolver }: { resolver: ParamResolver }) {
  const { t } = useTranslation("common");
  if (!resolver.loading || resolver.error !== undefined) return undefined;
  return (
    <span className={styles.resolving} role="status">
      {t("resolvingOptions")}
    </span>
  );
}

/** Says why the form can't be sent. */
export function ResolverFailure({ resolver }: { resolver: ParamResolver }) {
  const { t } = useTranslation("common");
  const { error, loading, retry } = resolver;
  if (error === undefined) return undefined;
  return (
    <Alert message={translateOrvantaError(error, t("cannotPrepareProjectParams"))}>
      <Button size="sm" variant="ghost" isBusy={loading} onClick={retry}>
        {t("retry")}
      </Button>
    </Alert>
  );
}
