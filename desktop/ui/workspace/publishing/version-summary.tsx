/*
 * Shows two cards: the latest version that the store knows, and the version of the release at
 * hand. A version in `progress` wins over the store's `nextVersion`, so after a success the second
 * card, then labelled as the result, names what was published and not what would come next.
 */
import { useTranslation } from "react-i18next";
import type { PublishProgress } from "../../model/publishing/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import styles from "./publishing.module.css";

/** The version that there is, beside the one that comes. */
export function VersionSummary({ progress }: { progress: PublishProgress | null }) {
  const { t } = useTranslation("desktop");
  const latestVersion = useDesktopStore((state) => state.latestVersion);
  const nextVersion = useDesktopStore((state) => state.nextVersion);
  return (
    <dl className={styles.versions}>
      <VersionCard label={t("currentVersion")} value={latestVersion ?? t("notPublished")} />
      <VersionCard
        label={t(progress?.phase === "success" ? "publishResult" : "thisRelease")}
        value={progress?.version ?? nextVersion}
      />
    </dl>
  );
}

function VersionCard({ label, value }: { label: string; value: string }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd title={value}>{value}</dd>
    </div>
  );
}
