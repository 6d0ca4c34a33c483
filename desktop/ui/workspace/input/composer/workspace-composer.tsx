import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { InlineToggle } from "../../../kit/controls/index.ts";
import { ComposerCard } from "../../../kit/sheets/index.ts";
import { ArgsChips } from "./args-chips.tsx";
import styles from "./composer.module.css";
import type { InputMode } from "./use-workspace-composer-state.ts";

interface WorkspaceComposerProps {
  ariaLabel: string;
  /** Fields, or the text box. */
  body: ReactNode;
  inputMode: InputMode;
  /** Whether there is a choice between a form and typed arguments. */
  hasParams: boolean;
  onModeChange(mode: InputMode): void;
  /** What is set beside the values; typed arguments show as the run receives them instead. */
  footerLeadingAction?: ReactNode;
  rawArgs: string[];
  /** What goes on with the values at the moment. */
  footerStatus?: ReactNode;
  /** What sends the input. */
  footerAction: ReactNode;
}

/** The card in which a user enters what a run or a conversation gets, and sends it. */
export function WorkspaceComposer(props: WorkspaceComposerProps) {
  const { ariaLabel, body, inputMode, hasParams, onModeChange, rawArgs } = props;
  const { t } = useTranslation("common");
  const card = useRef<HTMLFormElement>(null);
  // The text of the arguments takes the room of the form: what is pressed stays where it was.
  const [minHeight, setMinHeight] = useState<number>();

  function changeMode(mode: InputMode): void {
    if (mode === inputMode) return;
    setMinHeight(mode === "raw" ? card.current!.offsetHeight : undefined);
    onModeChange(mode);
  }

  return (
    <ComposerCard
      ref={card}
      style={{ minHeight }}
      aria-label={ariaLabel}
      // Each field knows for itself whether Enter sends.
      onSubmit={(event) => event.preventDefault()}
      footer={
        <>
          <div className={styles.leading}>
            {inputMode === "raw" ? (
              <ArgsChips args={rawArgs} empty={t("noVisibleArgs")} />
            ) : (
              props.footerLeadingAction
            )}
            {props.footerStatus}
          </div>
          {hasParams && (
            <InlineToggle
              value={inputMode}
              left={t("formMode")}
              right={t("rawMode")}
              onChange={changeMode}
            />
          )}
          {props.footerAction}
        </>
      }
    >
      {body}
    </ComposerCard>
  );
}
