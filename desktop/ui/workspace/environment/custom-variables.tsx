/*
 * Shows the user's own variables as editable rows, though the rows themselves live with the
 * caller. Adding, changing and removing each build a new array and pass it to onChange, and the
 * result comes back through the rows prop. The only state kept here is the id of the row last
 * added, which decides where the focus goes. Removing the last row leaves a fresh blank one in its
 * place.
 */
import { Plus, Trash2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import {
  Button,
  DesktopIconButton,
  Input,
  submitOnEnter,
  TextArea,
} from "../../kit/controls/index.ts";
import {
  createCustomVar,
  keepOneRow,
  listSuggestedNames,
  type CustomVariable,
} from "./environment-form.ts";
import styles from "./project-env-dialog.module.css";

interface CustomVariablesProps {
  rows: CustomVariable[];
  disabled: boolean;
  /**
   * Gets the whole new list, not just the row that changed.
   */
  onChange(rows: CustomVariable[]): void;
}

export function CustomVariables({ rows, disabled, onChange }: CustomVariablesProps) {
  const { t } = useTranslation("desktop");
  // Empty when no suggestion is left as it was, which hides the note. A suggested row with the
  // example "3000" is named while its value is "3000" and drops out once that becomes "30001".
  const suggestedNames = listSuggestedNames(rows).join(t("listSeparator"));
  /** Whoever adds a variable wants to name it. */
  const [addedId, setAddedId] = useState<string>();

  function add(): void {
    const row = createCustomVar();
    // Set together with the new row, because autoFocus acts only when a field mounts; an id that
    // came later would move no focus.
    setAddedId(row.id);
    onChange([...rows, row]);
  }

  function change(id: string, patch: Partial<CustomVariable>): void {
    // Rows are found by id, as the key may be blank or change with every letter typed.
    onChange(rows.map((row) => (row.id === id ? { ...row, ...patch } : row)));
  }

  return (
    <section className={styles.section}>
      <header>
        <h3>{t("customVariables")}</h3>
        <Button size="sm" disabled={disabled} onClick={add}>
          <Plus />
          {t("addVariable")}
        </Button>
      </header>
      {suggestedNames && (
        <p className={styles.note}>{t("envSuggestedVariables", { names: suggestedNames })}</p>
      )}
      {rows.map(({ id, key, value, exampleValue }, index) => (
        <fieldset key={id} className={styles.row} disabled={disabled}>
          <legend data-unseen>{t("customVariableIndex", { count: index + 1 })}</legend>
          {/* The names stand above the first row alone. */}
          <label>
            <span data-unseen={index > 0 || undefined}>{t("variableName")}</span>
            <Input
              id={`${id}-key`}
              autoFocus={id === addedId}
              placeholder="EXAMPLE_KEY"
              spellCheck={false}
              value={key}
              onChange={(event) => change(id, { key: event.target.value })}
            />
          </label>
          <label>
            <span data-unseen={index > 0 || undefined}>{t("variableValue")}</span>
            <TextArea
              id={`${id}-value`}
              rows={1}
              placeholder={exampleValue || t("envValuePlaceholder")}
              spellCheck={false}
              value={value}
              onKeyDown={submitOnEnter}
              onChange={(event) => change(id, { value: event.target.value })}
            />
          </label>
          <DesktopIconButton
            title={t("removeVariable", { name: key || index + 1 })}
            onClick={() => onChange(keepOneRow(rows.filter((row) => row.id !== id)))}
          >
            <Trash2 />
          </DesktopIconButton>
        </fieldset>
      ))}
    </section>
  );
}
