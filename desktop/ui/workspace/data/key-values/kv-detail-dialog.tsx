/*
 * Opens a dialog on one entry and shows its whole value, or a preview with its size where it is
 * too long. The listed size decides whether the value is asked for at all. Once it has come, its
 * newer size and then the length of its text are held against the same limit.
 */
import type { LocalWorkflowKVEntryDetail, LocalWorkflowKVEntrySummary } from "orvanta";
import { Database, RotateCw } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { LongText } from "../../../kit/long-text/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../../kit/overlays/index.ts";
import { Well } from "../../../kit/sheets/index.ts";
import { Alert, LoadingState } from "../../../kit/states/index.ts";
import { RequestChannel, type Answer } from "../sources/index.ts";
import styles from "./key-values.module.css";
import type { ProjectKVRepository } from "./kv-repository.ts";
import { formatKVSize, formatKVValue } from "./kv-texts.ts";

/**
 * This is 262,144. It is compared with sizes in bytes, and also with the length of a text, which
 * JavaScript counts in UTF-16 units.
 */
const DETAIL_RENDER_LIMIT_BYTES = 256 * 1024;

interface KVDetailDialogProps {
  repository: ProjectKVRepository;
  entry: LocalWorkflowKVEntrySummary;
  onClose(): void;
}

/** The whole value of one entry, unless it is too long to be read. */
export function KVDetailDialog({ repository, entry, onClose }: KVDetailDialogProps) {
  const { t } = useTranslation("desktop");
  return (
    <Dialog onOpenChange={onClose}>
      <DialogContent width="680px">
        <DialogHeader icon={<Database />}>
          <DialogTitle>{t("kvDetailTitle")}</DialogTitle>
          <DialogDescription className={styles.detailKey} title={entry.key}>
            {entry.key}
          </DialogDescription>
        </DialogHeader>
        <DialogBody>
          {entry.valueSizeBytes > DETAIL_RENDER_LIMIT_BYTES ? (
            // It is not even asked for: 50 MB would take seconds to come.
            <ValueSummary entry={entry} />
          ) : (
            <WholeValue repository={repository} entry={entry} />
          )}
        </DialogBody>
        <DialogFooter>
          <Button onClick={onClose}>{t("close")}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function WholeValue({ repository, entry }: Omit<KVDetailDialogProps, "onClose">) {
  const { t } = useTranslation("desktop");
  const [answer, setAnswer] = useState<Answer<LocalWorkflowKVEntryDetail>>();
  const [attempt, setAttempt] = useState(1);
  // Each request gets a channel of its own, cancelled when the entry, the repository or the
  // attempt changes, or when the dialog closes. A request that ends without an answer leaves the
  // state alone.
  useEffect(() => {
    const channel = new RequestChannel();
    void channel
      .ask((signal) => repository.getEntry(entry, signal))
      .then((newest) => newest && setAnswer(newest));
    return () => channel.cancel();
  }, [repository, entry, attempt]);

  // Clearing the answer brings the loading state back. The raised number is what runs the effect
  // again, as the entry and the repository are still the same.
  function retry(): void {
    setAnswer(undefined);
    setAttempt(attempt + 1);
  }

  if (!answer) return <LoadingState title={t("kvLoadingFullValue")} />;
  // No answer means waiting, while an answer without data means failure. An empty reason gives way
  // to the general text.
  if (!answer.data) {
    return (
      <Alert message={answer.failure || t("kvLoadDetailFailed")}>
        <Button size="sm" onClick={retry}>
          <RotateCw />
          {t("retry")}
        </Button>
      </Alert>
    );
  }
  const { value, valueSizeBytes } = answer.data;
  // It may have grown since it was listed. Its size is looked at before it is turned into a text.
  const text = valueSizeBytes > DETAIL_RENDER_LIMIT_BYTES ? undefined : formatKVValue(value);
  // Formatting can change the length, so the text is measured too. A value of 200 KB passes the
  // first check, but is still only summed up if its text has more than 262,144 units.
  if (text === undefined || text.length > DETAIL_RENDER_LIMIT_BYTES) {
    return <ValueSummary entry={answer.data} />;
  }
  return (
    <Well className={styles.value} tabIndex={0}>
      <LongText text={text} />
    </Well>
  );
}

/**
 * Gets the listed entry if the value was not asked for, and the fetched one if it proved too long,
 * so the size shown is the latest known.
 */
function ValueSummary({ entry }: Pick<KVDetailDialogProps, "entry">) {
  const { t } = useTranslation("desktop");
  const size = formatKVSize(entry.valueSizeBytes);
  return (
    <>
      <Alert
        tone="info"
        title={t("kvValueTooLarge")}
        message={t("kvValueTooLargeDescription", { size })}
      />
      <Well className={styles.value}>{entry.valuePreview || t("emptyValue")}</Well>
    </>
  );
}
