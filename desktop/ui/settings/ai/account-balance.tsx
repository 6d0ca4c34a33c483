/*
 * Shows the account's shared balance as a single labelled row, written as an amount in US dollars.
 * It calculates and loads nothing: the parent passes the number, and 0 is shown like any other
 * amount.
 */
import { useTranslation } from "react-i18next";
import { Badge } from "../../kit/states/index.ts";
import { SettingRow, SettingRows } from "../setting-rows.tsx";
import styles from "./account-balance.module.css";
import { formatUsd } from "./catalog.ts";

/** What is left for everything that has no plan of its own. */
export function AccountBalance({ balance }: { balance: number }) {
  const { t } = useTranslation("desktop");
  return (
    <SettingRows role="group" aria-label={t("sub2apiBalanceAria")}>
      <SettingRow title={t("sub2apiBalance")} description={t("sub2apiBalanceDescription")}>
        <Badge>{t("sub2apiBalanceSharedBadge")}</Badge>
        <strong className={styles.amount}>{formatUsd(balance)}</strong>
      </SettingRow>
    </SettingRows>
  );
}
