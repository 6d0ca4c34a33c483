import { Bot } from "lucide-react";
import { useMemo, useState, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { EmptyState } from "../../kit/states/index.ts";
import { createAssistantTargetContextKey } from "../../model/conversations/index.ts";
import type { ConversationPlace, DeveloperAssistantPanelContext } from "../../store/index.ts";
import { ConversationInputTab } from "../conversation/index.ts";

interface DeveloperAssistantWorkspaceProps {
  context: DeveloperAssistantPanelContext;
}

/** Each project and folder has its own conversations with the assistant. */
export function DeveloperAssistantWorkspace({ context }: DeveloperAssistantWorkspaceProps) {
  const { workflowId, target, structure } = context;
  // As the list is beside a project's own conversations, but kept for as long as the panel is open.
  const [layout, setLayout] = useState({ width: 176, hidden: true });
  const place = useMemo<ConversationPlace>(
    () => ({ workflowId, source: "local", contextKey: createAssistantTargetContextKey(target) }),
    [workflowId, target],
  );
  const [inputRef] = useState(createFocusingRef);
  return (
    <ConversationInputTab
      inputRef={inputRef}
      place={place}
      structure={structure.structure}
      sidebar={{
        layout,
        setWidth: (width) => setLayout((current) => ({ ...current, width })),
        setHidden: (hidden) => setLayout((current) => ({ ...current, hidden })),
      }}
      emptyStateHeader={<Introduction />}
    />
  );
}

/** Whoever opens the assistant, or begins another conversation, has something to say. */
function createFocusingRef(): RefObject<HTMLTextAreaElement | null> {
  let box: HTMLTextAreaElement | null = null;
  return {
    get current() {
      return box;
    },
    set current(next) {
      box = next;
      box?.focus();
    },
  };
}

function Introduction() {
  const { t } = useTranslation("desktop");
  return (
    <EmptyState
      isNote
      icon={<Bot />}
      title={t("developerAssistantLabel")}
      description={
        <>
          {t("developerAssistantSubtitle")}
          <br />
          {t("developerAssistantDescription")}
        </>
      }
    />
  );
}
