/*
 * Renders a page of key-value entries as a table, one row for each entry, in the order in which
 * the parent passes them. The component holds no state of its own: a click on a key hands the
 * whole entry back through the callback, and the parent decides what opens. Scope, type, size and
 * time are turned into badges and short texts on the way to the screen.
 */
import type { LocalWorkflowKVEntrySummary } from "orvanta";
import { useTranslation } from "react-i18next";
import { formatDateTimeText } from "../../../kit/dates/index.ts";
import { Table } from "../../../kit/lists/index.ts";
import { Badge } from "../../../kit/states/index.ts";
import { formatKVSize } from "./kv-texts.ts";
import styles from "./key-values.module.css";

interface KVTableProps {
  entries: LocalWorkflowKVEntrySummary[];
  /**
   * Disables the key buttons; the rows themselves stay readable.
   */
  isDisabled: boolean;
  onOpen(entry: LocalWorkflowKVEntrySummary): void;
}

export function KVTable({ entries, isDisabled, onOpen }: KVTableProps) {
  const { t } = useTranslation("desktop");
  return (
    <Table isFlat className={styles.table}>
      <table>
        <thead>
          <tr>
            <th>{t("keyColumn")}</th>
            <th>{t("scopeColumn")}</th>
            <th>{t("typeColumn")}</th>
            <th>{t("summaryColumn")}</th>
            <th>{t("updatedAtColumn")}</th>
          </tr>
        </thead>
        <tbody>
          {entries.map((entry) => {
            const { key, conversationId, valuePreview, valueType, updatedAt } = entry;
            return (
              <tr key={readEntryIdentity(entry)}>
                <td>
                  <button
                    type="button"
                    className={styles.key}
                    title={t("viewKVDetail")}
                    disabled={isDisabled}
                    onClick={() => onOpen(entry)}
                  >
                    {key}
                  </button>
                  {conversationId && <small title={conversationId}>{conversationId}</small>}
                </td>
                <td>
                  <ScopeBadge scope={entry.scope} />
                </td>
                <td>
                  <Badge>{valueType}</Badge>
                </td>
                <td>
                  <span title={valuePreview}>{valuePreview || t("emptyValue")}</span>
                  <small>{formatKVSize(entry.valueSizeBytes)}</small>
                </td>
                <td>{formatDateTimeText(updatedAt)}</td>
              </tr>
            );
          })}
        </tbody>
      </table>
    </Table>
  );
}

function ScopeBadge({ scope }: Pick<LocalWorkflowKVEntrySummary, "scope">) {
  const { t } = useTranslation("desktop");
  // Scopes other than workflow share the plain badge, and whatever is not global is labelled as a
  // conversation.
  if (scope === "workflow") return <Badge variant="accent">{t("workflowScope")}</Badge>;
  return <Badge>{t(scope === "global" ? "globalScope" : "conversationScope")}</Badge>;
}

/**
 * Builds the React key of a row. The key text alone would not do, since two scopes can hold the
 * same one. A missing name leaves an empty part, so the positions stay fixed: a global entry
 * "theme" gives "global:::theme".
 */
function readEntryIdentity(entry: LocalWorkflowKVEntrySummary): string {
  const { scope, workflowName = "", conversationId = "", key } = entry;
  return [scope, workflowName, conversationId, key].join(":");
}
