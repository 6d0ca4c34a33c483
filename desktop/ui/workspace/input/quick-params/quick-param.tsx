import { isMultiParam, type WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { ChevronDown } from "lucide-react";
import type { WorkflowParamStatePatch } from "orvanta";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { ChipButton } from "../../../kit/states/index.ts";
import { readMultiParamValues, writeMultiParamValues } from "../../../model/params/index.ts";
import { OptionList } from "./option-list.tsx";
import styles from "./quick-params.module.css";
import { formatSelectionSummary } from "./selection-summary.ts";

interface QuickParamProps {
  param: WorkflowParamDefinition;
  /** What the resolver says of single options, by their values. */
  optionStates?: WorkflowParamStatePatch["options"];
  value: string;
  disabled?: boolean;
  isOpen: boolean;
  onOpenChange(isOpen: boolean): void;
  onChange(value: string): void;
}

export function QuickParam(props: QuickParamProps) {
  const { param, optionStates = {}, value, isOpen, onOpenChange, onChange } = props;
  const { t } = useTranslation("common");
  const chip = useRef<HTMLButtonElement>(null);
  const { options = [] } = param;
  const isMulti = isMultiParam(param);
  const chosen = isMulti ? readMultiParamValues(value) : [value];
  const caption = param.label || param.name;
  const summary = formatSelectionSummary(param, value, {
    noOptions: t("noOptions"),
    none: t("none"),
    selectedCount: (count) => t("selectedCount", { count }),
  });

  function choose(option: string): void {
    if (!isMulti) {
      onChange(option);
      onOpenChange(false);
      return;
    }
    // What is chosen last stands last.
    const others = chosen.filter((other) => other !== option);
    const isChosen = others.length < chosen.length;
    onChange(writeMultiParamValues(isChosen ? others : [...chosen, option]));
  }

  return (
    <>
      <ChipButton
        ref={chip}
        className={styles.param}
        aria-label={caption}
        title={`${caption}: ${summary}`}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        disabled={props.disabled || options.length === 0}
        onClick={() => onOpenChange(!isOpen)}
      >
        <span>{summary}</span>
        <ChevronDown />
      </ChipButton>
      {isOpen && (
        <OptionList
          anchorRef={chip}
          label={caption}
          options={options.filter((option) => optionStates[option.value]?.visible !== false)}
          isDisabled={(option) => optionStates[option]?.disabled === true}
          isMulti={isMulti}
          chosen={chosen}
          onChoose={choose}
          onClose={() => onOpenChange(false)}
        />
      )}
    </>
  );
}
