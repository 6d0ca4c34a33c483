import type { RefObject } from "react";
import { AdvancedOptionsToggle } from "./advanced-options-toggle.tsx";
import { QuickParamOptions } from "../quick-params/index.ts";
import type { ParamsInput } from "./use-params-input.ts";

interface ParamsInputOptionsProps {
  input: ParamsInput;
  disabled?: boolean;
  /** The advanced options of the form open beside it. */
  advancedToggleRef: RefObject<HTMLButtonElement | null>;
}

/** What is set at the foot of a form: the advanced options, and those that take one press. */
export function ParamsInputOptions(props: ParamsInputOptionsProps) {
  const { input, disabled, advancedToggleRef } = props;
  const { composer, resolver, auxiliaryCount, quickParams } = input;
  const { auxiliaryOpen, formValues } = composer;
  return (
    <>
      {auxiliaryCount > 0 && (
        <AdvancedOptionsToggle
          buttonRef={advancedToggleRef}
          count={auxiliaryCount}
          isOpen={auxiliaryOpen}
          disabled={disabled}
          onToggle={() => input.openAdvancedOptions(!auxiliaryOpen)}
        />
      )}
      {quickParams.length > 0 && (
        <QuickParamOptions
          params={quickParams}
          values={formValues}
          states={resolver.states}
          disabled={disabled}
          loading={resolver.loading}
          openParamName={input.openQuickParam}
          onOpenChange={input.openQuickOptions}
          onChange={(name, value) => input.changeParam(name, () => value)}
        />
      )}
    </>
  );
}
