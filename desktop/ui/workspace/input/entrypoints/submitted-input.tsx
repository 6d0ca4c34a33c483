/*
 * Shows what a run was started with, read-only. The card takes the form values of the run, or
 * reads them back from its arguments, and keeps the parameters that were given a value. These are
 * drawn in the open, or behind a disclosure if their panel is "auxiliary". A field names its
 * parameter and leaves it to the value component to choose between file chips, option chips and
 * plain text.
 */
import { isMultiParam, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { Send } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Disclosure } from "../../../kit/sheets/index.ts";
import { Badge, Chip } from "../../../kit/states/index.ts";
import {
  formatFileSize,
  parseFileParamReferences,
  readExplicitArgsFormValues,
  readMultiParamValues,
  readParamFormValue,
  type ParamFormValues,
} from "../../../model/params/index.ts";
import type { InputMode } from "../composer/index.ts";
import styles from "./entrypoints.module.css";

/** What the last run was started with. */
export interface SubmittedInput {
  inputMode: InputMode;
  args: string[];
  /** The arguments as they were typed, or as they would be. */
  rawText: string;
  /** Absent for typed arguments. */
  formValues?: ParamFormValues;
}

interface SubmittedInputCardProps {
  params: WorkflowParamDefinition[];
  submitted: SubmittedInput;
}

export function SubmittedInputCard({ params, submitted }: SubmittedInputCardProps) {
  const { inputMode, args, rawText, formValues } = submitted;
  const { t } = useTranslation("common");
  // Typed arguments come without form values, so the definitions are used to sort them into
  // fields.
  const values = formValues ?? readExplicitArgsFormValues(params, args);
  const given = params.filter((param) => isGiven(param, readParamFormValue(values, param.name)));
  // A parameter without a panel counts as main, like one with any panel other than "auxiliary".
  const main = given.filter(({ panel }) => panel !== "auxiliary");
  const advanced = given.filter(({ panel }) => panel === "auxiliary");
  const renderField = (param: WorkflowParamDefinition) => (
    <SubmittedInputField
      key={param.name}
      param={param}
      value={readParamFormValue(values, param.name)}
    />
  );
  return (
    <section className={styles.submitted} aria-label={t("submittedInput")}>
      <span>
        <Send />
        {t("submittedInput")}
      </span>
      <Badge>{t(inputMode === "raw" ? "rawMode" : "formMode")}</Badge>
      <Badge>{t("argsCount", { count: args.length })}</Badge>
      {main.map(renderField)}
      {(inputMode === "raw" || given.length === 0) && (
        <code>{rawText || t("noInputArguments")}</code>
      )}
      {advanced.length > 0 && (
        <Disclosure
          title={
            <>
              {t("advancedInputs")} <Badge>{advanced.length}</Badge>
            </>
          }
        >
          {advanced.map(renderField)}
        </Disclosure>
      )}
    </section>
  );
}

/**
 * Decides by type whether a value is worth a field. A boolean counts with "false" too, but not
 * with an empty text. A list needs at least one value, and a text needs more than spaces.
 */
function isGiven(param: WorkflowParamDefinition, value: string): boolean {
  if (param.type === "boolean") return value === "true" || value === "false";
  return isMultiParam(param) ? readMultiParamValues(value).length > 0 : value.trim() !== "";
}

interface SubmittedInputFieldProps {
  param: WorkflowParamDefinition;
  value: string;
}

function SubmittedInputField({ param, value }: SubmittedInputFieldProps) {
  return (
    <span>
      {param.label || param.name}
      {param.flag && <code>{param.flag}</code>}
      <SubmittedInputValue param={param} value={value} />
    </span>
  );
}

function SubmittedInputValue({ param, value }: SubmittedInputFieldProps) {
  // An option without a label, or with an empty one, is shown by its value, and so is a value that
  // is no option at all.
  const readLabel = (chosen: string) =>
    param.options?.find((option) => option.value === chosen)?.label || chosen;
  // A file value in which no reference is found falls through to the cases below and is shown as
  // text.
  const files = param.type === "file" ? parseFileParamReferences(value) : [];
  if (files.length > 0) {
    return files.map(({ id, name, size }) => (
      <Chip key={id}>
        {name} <small>{formatFileSize(size)}</small>
      </Chip>
    ));
  }
  if (param.type !== "boolean" && isMultiParam(param)) {
    // The place is the key, so a value that is given twice still gets two chips.
    return readMultiParamValues(value).map((chosen, place) => (
      <Chip key={place}>{readLabel(chosen)}</Chip>
    ));
  }
  return <strong>{readLabel(value)}</strong>;
}
