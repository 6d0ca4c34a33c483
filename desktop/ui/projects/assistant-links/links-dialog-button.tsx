/*
 * Shows a button and, while it is open, the links dialog of the project. Closing unmounts the
 * dialog, so nothing of its state is left for the next opening.
 */
import { Link2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { Button } from "../../kit/controls/index.ts";
import { LinksDialog } from "./links-dialog.tsx";

/** Opens the links of a project. Each opening reads them anew. */
export function DeveloperAssistantLinksDialog({ project }: { project: LocalProjectSummary }) {
  const { t } = useTranslation("desktop");
  // Survives a change of project, but the dialog is keyed by the project's id and starts afresh.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button size="sm" onClick={() => setIsOpen(true)}>
        <Link2 />
        {t("manageAssistantLinks")}
      </Button>
      {isOpen && (
        <LinksDialog key={project.id} project={project} onClose={() => setIsOpen(false)} />
      )}
    </>
  );
}
