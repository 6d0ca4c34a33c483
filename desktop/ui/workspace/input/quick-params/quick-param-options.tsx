import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { Ring } from "../../../kit/states/index.ts";
import {
  isParamVisible,
  readParamFormValue,
  readParamState,
  resolveParamDefinition,
  type ParamFormValues,
  type ParamResolverStates,
} from "../../../model/params/index.ts";
import { QuickParam } from "./quick-param.tsx";
import styles from "./quick-params.module.css";

interface QuickParamOptionsProps {
  params: WorkflowParamDefinition[];
  values: ParamFormValues;
  states?: ParamResolverStates;
  disabled?: boolean;
  /** The resolver is at work. */
  loading?: boolean;
  /** Whose options are shown; at most one has its list open. */
  openParamName?: string;
  onOpenChange(paramName?: string): void;
  onChange(name: string, value: string): void;
}

/** Choices that take one press and no form: a chip for each parameter, with its options above it. */
export function QuickParamOptions(props: QuickParamOptionsProps) {
  const { values, states = {}, disabled, loading, openParamName, onOpenChange } = props;
  const { t } = useTranslation("common");
  const params = props.params.filter(({ name }) => isParamVisible(states, name));
  const isDisabled = (name: string) => disabled || readParamState(states, name)?.disabled === true;
  const isOpenable = params.some(({ name }) => name === openParamName && !isDisabled(name));

  // The resolver can take away what the user has open.
  useEffect(() => {
    if (openParamName !== undefined && !isOpenable) onOpenChange();
  });

  return (
    <span className={styles.row}>
      {params.map((param) => (
        <QuickParam
          key={param.name}
          param={resolveParamDefinition(param, readParamState(states, param.name))}
          optionStates={readParamState(states, param.name)?.options}
          value={readParamFormValue(values, param.name)}
          disabled={isDisabled(param.name)}
          isOpen={isOpenable && param.name === openParamName}
          onOpenChange={(isOpen) => onOpenChange(isOpen ? param.name : undefined)}
          onChange={(value) => props.onChange(param.name, value)}
        />
      ))}
      {loading && <Ring className={styles.ring} role="img" aria-label={t("resolvingOptions")} />}
    </span>
  );
}
