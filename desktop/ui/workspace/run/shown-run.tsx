import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { useAutoFollowScroll } from "../../kit/scroll/index.ts";
import { Column, PanelSection, SheetBody } from "../../kit/sheets/index.ts";
import { RunResult } from "./run-result.tsx";

/** The result of the selected run, as it comes. The view follows its end until the user scrolls up. */
export function ShownRun({ runId }: { runId: string }) {
  const { t } = useTranslation("desktop");
  const { scrollRef, handleScroll, resetAutoFollow } = useAutoFollowScroll();
  useEffect(resetAutoFollow, [runId, resetAutoFollow]);
  return (
    <SheetBody ref={scrollRef} onScroll={handleScroll}>
      <Column>
        <PanelSection title={t("historyRunResult")} isTitleRepeated>
          <RunResult />
        </PanelSection>
      </Column>
    </SheetBody>
  );
}
