/*
 * Renders the rail's button for the developer assistant from three props and holds no state of its
 * own. Being busy or open picks the texts, the icon and whether it can be pressed.
 */
import { Bot } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Ring } from "../../kit/states/index.ts";

export interface AssistantToggleProps {
  /** The developer assistant stands beside the views. */
  assistantActive?: boolean;
  /** It is being prepared. */
  developerAssistantBusy?: boolean;
  /** Shows or hides it; absent where it can't help. */
  onOpenDeveloperAssistant?: () => void;
}

/**
 * Keys of translations, not texts; "as const" keeps them literal for t.
 */
const TEXTS = {
  busy: { label: "assistantBusyAria", tooltip: "assistantPreparingTitle" },
  open: { label: "assistantHideAria", tooltip: "assistantHideTitle" },
  closed: { label: "assistantOpenAria", tooltip: "assistantOpenTitle" },
} as const;

export function AssistantToggle(props: AssistantToggleProps) {
  const { assistantActive = false, developerAssistantBusy: isBusy = false } = props;
  const { t } = useTranslation("desktop");
  // Busy goes before open: with both set, the label and tooltip tell of the preparation, while
  // aria-pressed still says true.
  const { label, tooltip } = TEXTS[isBusy ? "busy" : assistantActive ? "open" : "closed"];
  return (
    <button
      type="button"
      id="workspace-activity-developer-assistant"
      aria-controls={assistantActive ? "workspace-developer-assistant-panel" : undefined}
      aria-pressed={assistantActive}
      aria-label={t(label)}
      title={t(tooltip)}
      disabled={isBusy}
      onClick={props.onOpenDeveloperAssistant}
    >
      {isBusy ? <Ring /> : <Bot />}
      <span>{t("developerAssistantLabel")}</span>
    </button>
  );
}
