/*
 * Decides which entrypoint of a workflow is to be run and puts the form for its arguments below
 * its title. With several entrypoints the title becomes a select, and with none a note takes the
 * place of everything. Only the user's choice is kept as state; the entrypoint itself is looked up
 * in the structure in each render.
 */
import type { WorkflowProjectStructure } from "orvanta";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Select } from "../../kit/controls/index.ts";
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
  // The user's choice comes first, then the default, then the first in the list. With entrypoints
  // a and b and b as the default, b is shown until the user picks a; should a vanish from the
  // structure, b is shown again.
  const entrypoint =
    findEntrypoint(chosenId) ?? findEntrypoint(defaultEntrypoint) ?? entrypoints[0];
  if (!entrypoint) return <p className={styles.note}>{t("noWorkflowEntrypoints")}</p>;
  const { id, title, description, params = [] } = entrypoint;
  // The form's key is made from the entrypoint's id and its parameters. When it changes, React
  // mounts a new form, so state held for other parameters isn't carried over.
  return (
    <section className={styles.entrypoint} aria-label={title}>
      <header className={styles.header}>
        {entrypoints.length > 1 ? (
          <Select
            aria-label={t("entrypointLabel")}
            value={id}
            onChange={(event) => setChosenId(event.target.value)}
          >
            {entrypoints.map((other) => (
              <option key={other.id} value={other.id}>
                {other.title}
              </option>
            ))}
          </Select>
        ) : (
          <h3>{title}</h3>
        )}
        {description && <p className={styles.note}>{description}</p>}
      </header>
      <EntrypointForm
        key={createParamsSignature({ workflowName: id, params })}
        workflowId={workflowId}
        entrypoint={entrypoint}
      />
    </section>
  );
}
