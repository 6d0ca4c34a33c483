import type { WorkflowProjectStructure } from "orvanta";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { createParamsSignature } from "../../model/params/index.ts";
import { EntrypointForm } from "./entrypoint-form.tsx";
import styles from "./run-view.module.css";

interface RunInputProps {
  workflowId: string;
  structure: WorkflowProjectStructure;
}

/** What is run, and with which arguments. */
export function RunInput({ workflowId, structure }: RunInputProps) {
  const { t } = useTranslation("common");
  const [chosenId, setChosenId] = useState<string>();
  const { entrypoints = [], defaultEntrypoint } = structure;
  const findEntrypoint = (id?: string) => entrypoints.find((entrypoint) => entrypoint.id === id);
  const entrypoint =
    findEntrypoint(chosenId) ?? findEntrypoint(defaultEntrypoint) ?? entrypoints[0];
  if (!entrypoint) return <p className={styles.note}>{t("noWorkflowEntrypoints")}</p>;
  const { id, title, description, params = [] } = entrypoint;
  return (
    <>
      {entrypoints.length > 1 ? (
        <select
          className={styles.entrypoints}
          aria-label={t("entrypointLabel")}
          value={id}
          onChange={(event) => setChosenId(event.target.value)}
        >
          {entrypoints.map((other) => (
            <option key={other.id} value={other.id}>
              {other.title}
            </option>
          ))}
        </select>
      ) : (
        <h2 className={styles.title}>{title}</h2>
      )}
      {description && <p className={styles.note}>{description}</p>}
      <EntrypointForm
        key={createParamsSignature({ workflowName: id, params })}
        workflowId={workflowId}
        entrypoint={entrypoint}
      />
    </>
  );
}
