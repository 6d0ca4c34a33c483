import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useTranslation } from "react-i18next";
import { Alert, Button } from "../../../kit/widgets/index.ts";
import styles from "./params-form.module.css";
import type { ParamResolver } from "./use-param-resolver.ts";

/** Says why the form can't be sent yet, as long as its resolver is asked or has failed. */
export function ResolverStatus({ resolver }: { resolver: ParamResolver }) {
  const { t } = useTranslation("common");
  const { error, isLoading, retry } = resolver;
  if (error !== undefined) {
    return (
      <Alert message={translateOrvantaError(error)}>
        <Button variant="quiet" disabled={isLoading} onClick={retry}>
          {t("retry")}
        </Button>
      </Alert>
    );
  }
  if (!isLoading) return undefined;
  return (
    <p className={styles.resolving} role="status">
      {t("resolvingOptions")}
    </p>
  );
}
