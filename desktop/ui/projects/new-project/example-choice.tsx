/*
 * Shows a set of examples as one group of radio buttons and reports the one picked. It keeps no
 * choice of its own: the caller has to pass the new one back in.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { Radio } from "../../kit/controls/index.ts";
import styles from "./example-choice.module.css";
import type { ProjectExample } from "./examples/index.ts";

interface ExampleChoiceProps {
  /** Says of what type the examples are. */
  label: string;
  examples: readonly ProjectExample[];
  /**
   * Compared by identity, so it must be one of the objects in `examples`; an equal copy would
   * leave no radio checked.
   */
  chosen: ProjectExample;
  onChoose(example: ProjectExample): void;
}

export function ExampleChoice({ label, examples, chosen, onChoose }: ExampleChoiceProps) {
  const { t } = useTranslation("desktop");
  // Shared by the radios as their name, which makes them exclude one another without touching
  // another group on the page.
  const group = useId();
  return (
    <fieldset className={styles.examples} aria-label={label}>
      <legend>{t("exampleProjects")}</legend>
      {examples.map((example) => (
        <Radio
          key={example.id}
          className={styles.example}
          name={group}
          checked={example === chosen}
          onChange={() => onChoose(example)}
          note={t(example.description)}
        >
          {t(example.name)}
        </Radio>
      ))}
    </fieldset>
  );
}
