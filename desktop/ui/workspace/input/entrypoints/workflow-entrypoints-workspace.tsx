/*
 * Lists the entrypoints of a workflow and decides what each one shows. One hook holds which are
 * open, another the last start, and both are shared by the whole list: while one entrypoint is
 * starting, its input shows the loading state and the inputs of the others are disabled.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { EntrypointItem } from "./entrypoint-item.tsx";
import styles from "./entrypoints.module.css";
import { useExpandedEntrypoints } from "./use-expanded-entrypoints.ts";
import { RunWorkspaceInput } from "./run-workspace-input.tsx";
import type { Entrypoint, EntrypointOwner } from "./use-entrypoint-input.ts";
import { useEntrypointStart } from "./use-entrypoint-start.ts";

interface WorkflowEntrypointsWorkspaceProps extends EntrypointOwner {
  entrypoints: Entrypoint[];
  defaultId?: string;
  /** What became of the last start, under the entrypoint that was started. */
  resultSlot?: ReactNode;
}

/** Every way into a workflow, each with its own input. */
export function WorkflowEntrypointsWorkspace(props: WorkflowEntrypointsWorkspaceProps) {
  const { entrypoints, defaultId, resultSlot, workflowId, target } = props;
  const { t } = useTranslation("common");
  const { lastStart, start } = useEntrypointStart();
  const ids = entrypoints.map(({ id }) => id);
  const { expandedIds, toggle } = useExpandedEntrypoints(props, ids, defaultId);
  // Stands below the hooks, because React needs the same hooks in the same order on each render,
  // also when the list becomes empty.
  if (entrypoints.length === 0) {
    return (
      <p role="status" className={styles.note}>
        {t("noWorkflowEntrypoints")}
      </p>
    );
  }
  const isStarting = lastStart?.status === "starting";
  const owner = { workflowId, target };
  // A sheet has one solid button.
  const mainId = expandedIds.find((id) => id === defaultId) ?? expandedIds[0];
  return (
    <div className={styles.entrypoints}>
      {entrypoints.map((entrypoint) => {
        const { id } = entrypoint;
        // A start that succeeds clears lastStart, so the result slot appears only after a failed
        // one, under the entrypoint that was tried. During a new attempt it is gone again.
        const isLast = lastStart?.entrypointId === id;
        return (
          <EntrypointItem
            key={id}
            {...owner}
            entrypoint={entrypoint}
            isDefault={id === defaultId}
            isExpanded={expandedIds.includes(id)}
            onToggle={() => toggle(id)}
          >
            <RunWorkspaceInput
              {...owner}
              entrypoint={entrypoint}
              isMain={id === mainId}
              loading={isLast && isStarting}
              disabled={isStarting && !isLast}
              onRun={(args) => void start(id, args)}
              resultSlot={isLast && !isStarting ? resultSlot : undefined}
            />
          </EntrypointItem>
        );
      })}
    </div>
  );
}
