/*
 * Draws a table with a row for each tool and two switches in it, one for whether the tool may be
 * called and one for whether it runs without a question. Nothing is kept here: a switch reports
 * the tool's name and a complete policy through onChange, and the row shows the new value once the
 * caller hands in changed tools. Loading, a failure or an empty list takes the place of the table.
 */
import type { WorkflowResolvedTool } from "@orvanta/shared/tool-permissions";
import { Info, Power, ShieldCheck, Zap } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DesktopSwitch } from "../../../kit/controls/index.ts";
import { Table } from "../../../kit/lists/index.ts";
import { Alert } from "../../../kit/states/index.ts";
import type { ToolPermissionPanelProps } from "./tool-permission-panel.tsx";
import styles from "./tool-permissions.module.css";

interface ToolPermissionListProps extends Pick<
  ToolPermissionPanelProps,
  "loading" | "error" | "onChange"
> {
  tools: WorkflowResolvedTool[];
}

/** The switches show what the caller keeps, and change when it does. */
export function ToolPermissionList({ tools, loading, error, onChange }: ToolPermissionListProps) {
  const { t } = useTranslation("common");
  // Loading comes first, so that an empty list that is still being read isn't called empty, and an
  // error comes before the empty list for the same reason.
  if (loading) return <p className={styles.note}>{t("loading")}</p>;
  if (error) return <Alert message={error} />;
  if (tools.length === 0) return <p className={styles.note}>{t("noRegisteredTools")}</p>;
  // Each switch sends its own new value with the other one as it stands. Turning off a tool with
  // enabled and autoApprove both true reports enabled false and autoApprove true, so the second
  // choice isn't lost while its switch is disabled.
  return (
    <Table className={styles.tools}>
      <table>
        <thead>
          <tr>
            <th>
              <ShieldCheck /> {t("toolPermissionAvailableTools")}
            </th>
            <th>
              <Power /> {t("toolPermissionEnabledTools")}
            </th>
            <th>
              <Zap /> {t("toolPermissionAutoApprove")}
            </th>
          </tr>
        </thead>
        <tbody>
          {tools.map(({ name, label = name, description, enabled, autoApprove }) => (
            <tr key={name}>
              <td>
                <strong>
                  {label} <Info />
                </strong>
                {description && <small>{description}</small>}
              </td>
              <td>
                <ToolPermissionSwitch
                  label={t("toolPermissionEnableTool", { name: label })}
                  checked={enabled}
                  onChange={(next) => onChange?.(name, { enabled: next, autoApprove })}
                />
              </td>
              <td>
                <ToolPermissionSwitch
                  label={t("toolPermissionAutoApproveTool", { name: label })}
                  checked={autoApprove}
                  disabled={!enabled}
                  onChange={(next) => onChange?.(name, { enabled, autoApprove: next })}
                />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </Table>
  );
}

interface ToolPermissionSwitchProps {
  label: string;
  checked: boolean;
  disabled?: boolean;
  onChange(isChecked: boolean): void;
}

/**
 * The switch has no visible text of its own, so the label serves both as its accessible name and
 * as its tooltip.
 */
function ToolPermissionSwitch({ label, onChange, ...props }: ToolPermissionSwitchProps) {
  return <DesktopSwitch {...props} aria-label={label} title={label} onCheckedChange={onChange} />;
}
