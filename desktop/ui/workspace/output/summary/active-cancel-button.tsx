/*
 * Draws the small button that cancels a run; its props go on to the button whole, so the owner
 * decides what a press does.
 */
import { X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";

interface WorkflowRunActiveCancelButtonProps {
  disabled?: boolean;
  onClick(): void;
}

export function WorkflowRunActiveCancelButton(props: WorkflowRunActiveCancelButtonProps) {
  const { t } = useTranslation();
  return (
    <Button size="sm" title={t("cancelActiveRun")} {...props}>
      <X />
      {t("cancel")}
    </Button>
  );
}
