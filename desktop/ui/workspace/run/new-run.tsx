import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useTranslation } from "react-i18next";
import { Column, PanelSection, SheetBody } from "../../kit/sheets/index.ts";
import { Alert } from "../../kit/states/index.ts";
import { useDesktopStore } from "../../store/index.ts";
import { InputTab } from "../input/index.ts";
import { StructureNotice } from "../run-shell/index.ts";

/** Takes the input of a new run. */
export function NewRun() {
  const { t } = useTranslation("common");
  const hasStructure = useDesktopStore((state) => state.structure !== null);
  return (
    <SheetBody>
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
  if (output.type !== "error") return undefined;
  return <Alert message={translateOrvantaError(output.data, output.errMessage)} />;
}
