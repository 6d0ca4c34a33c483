/*
 * Shows the title and the markdown of a draft as two controlled fields and keeps no state of its
 * own. What the user types goes up through onChange, and shows only once the owner has passed the
 * changed draft back down.
 */
import type { Ref } from "react";
import { useTranslation } from "react-i18next";
import { Field, Input, LongTextArea } from "../../../kit/controls/index.ts";
import { joinClassNames } from "../../../kit/theme/index.ts";
import type { DocumentDraft } from "./base/index.ts";
import styles from "./knowledge.module.css";

interface DocumentEditorProps {
  draft: DocumentDraft;
  disabled?: boolean;
  /**
   * Lets the owner put the focus into the title.
   */
  titleRef?: Ref<HTMLInputElement>;
  className?: string;
  /**
   * Carries just the field that changed: typing "A" as the title sends { title: "A" }. The owner
   * must merge it into the draft, or the other field is lost.
   */
  onChange(changed: Partial<DocumentDraft>): void;
}

export function DocumentEditor(props: DocumentEditorProps) {
  const { draft, disabled, titleRef, className, onChange } = props;
  const { t } = useTranslation("common");
  return (
    <div className={joinClassNames(styles.fields, className)}>
      <Field label={t("title")}>
        <Input
          ref={titleRef}
          value={draft.title}
          disabled={disabled}
          onChange={(event) => onChange({ title: event.target.value })}
        />
      </Field>
      <Field label={t("markdown")} className={styles.markdown}>
        <LongTextArea
          value={draft.markdown}
          disabled={disabled}
          spellCheck={false}
          onValueChange={(markdown) => onChange({ markdown })}
        />
      </Field>
    </div>
  );
}
