import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useEffect, useEffectEvent, useId, useRef, useState, type KeyboardEvent } from "react";
import { flushSync } from "react-dom";
import { isComposing, type ElementRef } from "../../../kit/focus/index.ts";
import {
  isParamVisible,
  readParamFormValue,
  readParamState,
  resolveParamDefinition,
  type ParamFormValues,
  type ParamResolverStates,
} from "../../../model/params/index.ts";
import { AdvancedOptionsPopover, InlineAdvancedOptions } from "./advanced-options.tsx";
import { shouldSubmitParamsFormOnEnter, submitFormAround } from "./enter-rule.ts";
import { ParamField } from "./param-field.tsx";
import type { ParamIssues } from "./param-issues.ts";
import { useFileActions, type ChangeParam, type FileCallbacks } from "./use-file-actions.ts";
import styles from "./params-form.module.css";

interface ParamsFormProps extends FileCallbacks {
  params: WorkflowParamDefinition[];
  values: ParamFormValues;
  /** What the project's resolver says of the parameters: which are shown, and what they offer. */
  states?: ParamResolverStates;
  /** What keeps the form from being sent. */
  issues?: ParamIssues;
  disabled?: boolean;
  /** "settings" is for dialogs that set something up. */
  variant?: "default" | "settings";
  onChange: ChangeParam;
  /** Without it, Enter sends the `<form>` around. */
  onSubmitRequest?(): void;

  /** Where the parameters stand that few need. */
  auxiliaryPresentation?: "inline" | "popover";
  /** Given by a caller that opens and closes them itself. */
  auxiliaryOpen?: boolean;
  onAuxiliaryOpenChange?(isOpen: boolean): void;
  /** What the popover opens beside, in place of the form's own button. */
  auxiliaryPopoverAnchorRef?: ElementRef;
  hideAuxiliaryToggle?: boolean;
}

const FIELD_WITH_ISSUE = "[data-invalid] :is(input, textarea, select, button)";

/** Shows the values that its caller holds, and tells every change. */
export function ParamsForm(props: ParamsFormProps) {
  const { params, values, states = {}, issues, disabled, variant, onChange } = props;
  const formId = useId();
  const form = useRef<HTMLDivElement>(null);
  const readFileActions = useFileActions(props);
  const [isOwnOpen, setIsOwnOpen] = useState(false);
  const isOpen = props.auxiliaryOpen ?? isOwnOpen;

  const shown = params
    .filter(({ name }) => isParamVisible(states, name))
    .map((param) => resolveParamDefinition(param, readParamState(states, param.name)));
  const main = shown.filter(({ panel }) => panel !== "auxiliary" && panel !== "quick");
  const auxiliary = shown.filter(({ panel }) => panel === "auxiliary");

  function setIsOpen(next: boolean): void {
    if (!next && issues?.canHide(auxiliary) === false) return;
    setIsOwnOpen(next);
    props.onAuxiliaryOpenChange?.(next);
  }

  const tries = issues?.tries ?? 0;
  // What is missing may stand outside the part of the form that the user sees.
  const goToIssue = useEffectEvent(() => {
    const hasIssue = ({ name }: WorkflowParamDefinition) => issues?.texts.has(name);
    const isHidden = !isOpen && !main.some(hasIssue) && auxiliary.some(hasIssue);
    if (isHidden) flushSync(() => setIsOpen(true));
    form.current?.querySelector<HTMLElement>(FIELD_WITH_ISSUE)?.focus();
  });
  useEffect(() => {
    if (tries === 0) return undefined;
    const frame = requestAnimationFrame(() => goToIssue());
    return () => cancelAnimationFrame(frame);
  }, [tries]);

  function submitOnEnter(event: KeyboardEvent): void {
    const element = event.target as Element;
    if (shouldSubmitParamsFormOnEnter(event)) {
      event.preventDefault();
      if (props.onSubmitRequest) props.onSubmitRequest();
      else submitFormAround(element);
    } else if (
      event.key === "Enter" &&
      element.matches("input") &&
      !isComposing(event.nativeEvent)
    ) {
      // The browser would send the form from a tick or a time, too.
      event.preventDefault();
    }
  }

  const renderField = (param: WorkflowParamDefinition) => (
    <ParamField
      key={param.name}
      id={`${formId}-${params.findIndex(({ name }) => name === param.name)}`}
      param={param}
      value={readParamFormValue(values, param.name)}
      issues={issues}
      disabled={disabled || readParamState(states, param.name)?.disabled}
      variant={variant}
      files={readFileActions(param)}
      onChange={(value) => onChange(param.name, () => value)}
    />
  );
  const advanced = {
    count: auxiliary.length,
    isOpen,
    hideToggle: props.hideAuxiliaryToggle,
    onOpenChange: setIsOpen,
    children: isOpen && auxiliary.map(renderField),
  };
  return (
    <div ref={form} className={styles.form} onKeyDownCapture={submitOnEnter}>
      {main.map(renderField)}
      {auxiliary.length > 0 &&
        (props.auxiliaryPresentation === "popover" ? (
          <AdvancedOptionsPopover {...advanced} anchorRef={props.auxiliaryPopoverAnchorRef} />
        ) : (
          <InlineAdvancedOptions {...advanced} />
        ))}
    </div>
  );
}
