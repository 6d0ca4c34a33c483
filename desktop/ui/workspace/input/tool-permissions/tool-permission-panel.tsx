/*
 * Shows a button with three counts of a project's tools, and opens a popover with the switches for
 * them. Definitions and chosen policies are merged anew on each render, and the same merged list
 * feeds the counts and the table, so the two agree. The open state is all that is kept here; a
 * changed switch goes straight through onChange to the caller, whose new policies come back as
 * props.
 */
import { Power, ShieldCheck, Wrench, Zap } from "lucide-react";
import type {
  WorkflowToolPermissionDefinition,
  WorkflowToolPermissionPolicy,
  WorkflowToolPermissionPolicyMap,
} from "orvanta";
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { Popover } from "../../../kit/overlays/index.ts";
import { resolveWorkflowToolPermissionPolicies } from "../../../model/projects/index.ts";
import { ToolPermissionList } from "./tool-permission-list.tsx";
import styles from "./tool-permissions.module.css";

export interface ToolPermissionPanelProps {
  tools?: WorkflowToolPermissionDefinition[];
  /** What the user has chosen so far. */
  policies?: WorkflowToolPermissionPolicyMap;
  /** The tools are still being read. */
  loading?: boolean;
  error?: string;
  /**
   * The policy comes with both flags set, so the caller can store it under the tool's name without
   * merging it into an older one.
   */
  onChange?(toolName: string, policy: Required<WorkflowToolPermissionPolicy>): void;
}

/** Which tools may be called in the next run, and which of them without a question. */
export function ToolPermissionPanel(props: ToolPermissionPanelProps) {
  const { loading, error, onChange } = props;
  const { t } = useTranslation("common");
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const tools = resolveWorkflowToolPermissionPolicies(props.tools, props.policies);
  // While loading or after an error the button stays even without tools, because the popover is
  // where either is told. This return has to stay below the hooks, which React needs in the same
  // order on each render.
  if (tools.length === 0 && !loading && !error) return undefined;
  const enabled = tools.filter((tool) => tool.enabled);
  // Counted among the enabled tools, since a tool that is turned off may still carry autoApprove.
  // With three tools, two of them enabled, and autoApprove set on one enabled and on the disabled
  // one, the button shows 3, 2 and 1.
  const automatic = enabled.filter((tool) => tool.autoApprove);
  // Read out as the button's description, because the icons and numbers on it are hidden from
  // assistive technology.
  const counts = [
    `${t("toolPermissionAvailableTools")}: ${tools.length}`,
    `${t("toolPermissionEnabledTools")}: ${enabled.length}`,
    `${t("toolPermissionAutoApprove")}: ${automatic.length}`,
  ];
  return (
    <>
      <Button
        ref={trigger}
        variant="ghost"
        size="sm"
        className={styles.trigger}
        title={t("toolPermission")}
        aria-label={t("toolPermission")}
        aria-description={counts.join(", ")}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <Wrench />
        <ToolPermissionStat icon={<ShieldCheck />} value={tools.length} />
        <ToolPermissionStat icon={<Power />} value={enabled.length} />
        <ToolPermissionStat icon={<Zap />} value={automatic.length} />
      </Button>
      {isOpen && (
        <Popover
          anchorRef={trigger}
          ariaLabel={t("toolPermission")}
          placement="bottom-end"
          className={styles.panel}
          onClose={() => setIsOpen(false)}
        >
          <header className={styles.head}>
            <strong>{t("toolPermission")}</strong>
            {tools.length > 0 && (
              <span>{t("toolPermissionToolCount", { count: tools.length })}</span>
            )}
          </header>
          <ToolPermissionList tools={tools} loading={loading} error={error} onChange={onChange} />
        </Popover>
      )}
    </>
  );
}

function ToolPermissionStat({ icon, value }: { icon: ReactNode; value: number }) {
  return (
    <span aria-hidden className={styles.stat}>
      {icon}
      {value}
    </span>
  );
}
