/*
 * Draws a checkbox for each id that the editor defines, and a plain badge for each stored id that
 * it doesn't. Ticks go to the caller as a whole new list; the component holds none of it.
 */
import type { ProjectInfoIdDefinition } from "@orvanta/shared/project-info";
import { useTranslation } from "react-i18next";
import { Checkbox } from "../../kit/controls/index.ts";
import { Badge } from "../../kit/states/index.ts";
import { splitIds } from "./info-draft.ts";
import styles from "./project-info-editor.module.css";

interface KnownIdsProps {
  definitions: readonly ProjectInfoIdDefinition[];
  chosen: readonly string[];
  onChange(chosen: string[]): void;
  disabled: boolean;
  /** What is stored may hold ids that only a later version knows. */
  stored: readonly string[];
  othersLabel: string;
}

/** Ids that can be ticked, and below them those that are only kept. */
export function KnownIds(props: KnownIdsProps) {
  const { definitions, chosen, onChange, disabled, stored, othersLabel } = props;
  const { t } = useTranslation("desktop");
  // Read from what is stored, since the chosen ids of a draft hold known ones only.
  const { others } = splitIds(stored, definitions);
  return (
    <>
      <div className={styles.choices}>
        {definitions.map(({ id, labelKey }) => (
          <Checkbox
            key={id}
            checked={chosen.includes(id)}
            disabled={disabled}
            onChange={({ target }) => {
              // Taken out first, so an id can't come in twice. With a and b chosen, unticking a
              // gives b, and ticking it again gives b, a; the order stored is settled later, when
              // the ids are merged.
              const rest = chosen.filter((other) => other !== id);
              onChange(target.checked ? [...rest, id] : rest);
            }}
          >
            {t(labelKey)}
          </Checkbox>
        ))}
      </div>
      {others.length > 0 && (
        <div role="group" aria-label={othersLabel} className={styles.choices}>
          {others.map((id) => (
            <Badge key={id}>{id}</Badge>
          ))}
        </div>
      )}
    </>
  );
}
