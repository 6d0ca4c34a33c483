/*
 * Puts the name input and the folder chooser of a new project together for use inside a dialog. It
 * keeps no state: typed names go out through `onNameChange`, and the folder field works directly
 * on the `directory` object that the caller passes in.
 */
import type { Ref } from "react";
import { useTranslation } from "react-i18next";
import { Field, Input } from "../../kit/controls/index.ts";
import { ParentDirectoryField } from "./parent-directory-field.tsx";
import type { ParentDirectory } from "./parent-directory.ts";

interface LocalProjectDestinationFieldsProps {
  /**
   * Lets the caller reach the name input, for example to focus it when its dialog opens.
   */
  nameRef?: Ref<HTMLInputElement>;
  name: string;
  nameError?: string;
  namePlaceholder?: string;
  onNameChange(name: string): void;
  /**
   * Held by the caller, which can thus read `path` on submit and set an error that shows beside
   * the folder.
   */
  directory: ParentDirectory;
  /**
   * Applies to both the name input and the button that chooses a folder.
   */
  disabled?: boolean;
}

/** What a new project of this machine is called, and where it lies. */
export function LocalProjectDestinationFields(props: LocalProjectDestinationFieldsProps) {
  const { name, nameError, namePlaceholder, onNameChange, directory, disabled } = props;
  const { t } = useTranslation("desktop");
  return (
    <>
      <Field label={t("projectNameLabel")} issue={nameError}>
        <Input
          ref={props.nameRef}
          value={name}
          placeholder={namePlaceholder}
          disabled={disabled}
          onChange={(event) => onNameChange(event.target.value)}
        />
      </Field>
      <ParentDirectoryField
        label={t("projectLocationLabel")}
        chooseLabel={t("selectDirectory")}
        selectingLabel={t("selectingDirectory")}
        directory={directory}
        disabled={disabled}
      />
    </>
  );
}
