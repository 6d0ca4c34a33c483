/*
 * Shows the sheet on which a new run is filled in, with a notice about the project's structure
 * above it and a failed start below the input. The input appears only once there is a structure.
 * When the sheet goes away with the focus inside it, the focus moves to the heading with the given
 * id.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { focusWithoutScrolling, readFocused } from "../../kit/focus/index.ts";
import { Column, PanelSection, SheetBody } from "../../kit/sheets/index.ts";
import { Alert } from "../../kit/states/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { InputTab } from "../input/index.ts";
import { StructureNotice } from "../run-shell/index.ts";

/** Takes the input of a new run. Whoever has started it from there goes on at the heading. */
export function NewRun({ headingId }: { headingId: string }) {
  const { t } = useTranslation("common");
  const hasStructure = useDesktopStore((state) => state.structure !== null);
  const sheet = useRef<HTMLDivElement>(null);
  // A layout effect is cleaned up while the sheet is still in the document, so the focused element
  // can still be found within it. After an ordinary effect's cleanup the browser could already
  // have dropped the focus to the body. A focus elsewhere is left alone.
  useLayoutEffect(() => {
    const left = sheet.current!;
    return () => {
      if (left.contains(readFocused())) focusWithoutScrolling(document.getElementById(headingId));
    };
  }, [headingId]);
  return (
    <SheetBody ref={sheet}>
      <Column>
        <StructureNotice />
        <PanelSection title={t("newWorkflow")} isTitleRepeated>
          {hasStructure && <InputTab resultSlot={<StartFailure />} />}
        </PanelSection>
      </Column>
    </SheetBody>
  );
}

/** Why there is no run to look at. */
function StartFailure() {
  const output = useDesktopStore((state) => state.output);
  // Output of any other type draws nothing here.
  if (output.type !== "error") return undefined;
  return <Alert message={translateOrvantaError(output.data, output.errMessage)} />;
}
