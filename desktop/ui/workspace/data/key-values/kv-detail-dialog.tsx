import type { LocalWorkflowKVEntryDetail, LocalWorkflowKVEntrySummary } from "orvanta";
import { RotateCw } from "lucide-react";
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

const DETAIL_RENDER_LIMIT_BYTES = 256 * 1024;

interface KVDetailDialogProps {
  repository: ProjectKVRepository;
  entry: LocalWorkflowKVEntrySummary;
  onClose(): void;
}

/** The whole value of one entry, unless it is too long to be read. */
export function KVDetailDialog({ repository, entry, onClose }: KVDetailDialogProps) {
  const { t } = useTranslation("desktop");
  const [channel] = useState(() => new RequestChannel());
  const [answer, setAnswer] = useState<Answer<LocalWorkflowKVEntryDetail>>();

  async function load(): Promise<void> {
    setAnswer(undefined);
    const newest = await channel.ask((signal) => repository.getEntry(entry, signal));
    if (newest) setAnswer(newest);
  }
  useEffect(() => {
    void load();
    return () => channel.cancel();
  }, []);

  return (
    <Dialog onOpenChange={onClose}>
      <DialogContent width="680px">
        <DialogHeader>
          <DialogTitle>{t("kvDetailTitle")}</DialogTitle>
          <DialogDescription className={styles.detailKey}>{entry.key}</DialogDescription>
        </DialogHeader>
        <DialogBody>
          {!answer && <LoadingState title={t("kvLoadingFullValue")} />}
          {answer?.data && <Value detail={answer.data} />}
          {answer && !answer.data && (
            <Alert message={answer.failure || t("kvLoadDetailFailed")}>
              <Button size="sm" onClick={() => void load()}>
                <RotateCw />
                {t("retry")}
              </Button>
            </Alert>
          )}
        </DialogBody>
        <DialogFooter>
          <Button onClick={onClose}>{t("close")}</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function Value({ detail }: { detail: LocalWorkflowKVEntryDetail }) {
  const { t } = useTranslation("desktop");
  const { value, valueSizeBytes, valuePreview } = detail;
  // Its size is looked at before it is turned into a text, which takes long for a large one.
  const text = valueSizeBytes > DETAIL_RENDER_LIMIT_BYTES ? undefined : formatKVValue(value);
  if (text !== undefined && text.length <= DETAIL_RENDER_LIMIT_BYTES) {
    return (
      <Well className={styles.value} tabIndex={0}>
        <LongText text={text} />
      </Well>
    );
  }
  return (
    <>
      <Alert
        tone="info"
        title={t("kvValueTooLarge")}
        message={t("kvValueTooLargeDescription", { size: formatKVSize(valueSizeBytes) })}
      />
      <Well className={styles.value}>{valuePreview || t("emptyValue")}</Well>
    </>
  );
}
