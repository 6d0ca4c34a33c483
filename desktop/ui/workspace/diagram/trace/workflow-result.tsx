import { useTranslation } from "react-i18next";
import { CollapsibleSection } from "../../../kit/sheets/index.ts";
import type { RunTimer } from "../../../model/runs/index.ts";
import type { WorkflowOutputItem } from "@orvanta/shared/live-runs";
import { OutputColumn, OutputItemsContent, TimerRecordsContent } from "../../output/index.ts";
import { TraceJsonSection } from "./json-section.tsx";

interface WorkflowResultProps {
  items: WorkflowOutputItem[];
  timers: RunTimer[];
}

/** What the run has shown to the user, with the times that it has kept. */
export function WorkflowResult({ items, timers }: WorkflowResultProps) {
  const { t } = useTranslation("common");
  return (
    <>
      {timers.length > 0 && (
        <CollapsibleSection
          title={t("timersTitle")}
          meta={t("timersCount", { count: timers.length })}
          defaultOpen
        >
          {() => (
            <OutputColumn>
              <TimerRecordsContent timers={timers} />
            </OutputColumn>
          )}
        </CollapsibleSection>
      )}
      {items.length > 0 && (
        <CollapsibleSection
          title={t("outputItemsTitle")}
          meta={t("itemsCount", { count: items.length })}
          defaultOpen
        >
          {() => (
            <OutputColumn>
              <OutputItemsContent items={items} />
            </OutputColumn>
          )}
        </CollapsibleSection>
      )}
      <TraceJsonSection title={t("itemsJson")} value={items} defaultOpen={false} />
    </>
  );
}
