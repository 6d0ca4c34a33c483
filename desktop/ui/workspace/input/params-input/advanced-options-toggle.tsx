import { SlidersHorizontal } from "lucide-react";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";

interface AdvancedOptionsToggleProps {
  count: number;
  isOpen?: boolean;
  disabled?: boolean;
  onToggle?(): void;
  /** The options open beside it. */
  buttonRef?: RefObject<HTMLButtonElement | null>;
}

export function AdvancedOptionsToggle(props: AdvancedOptionsToggleProps) {
  const { count, isOpen = false, disabled, onToggle, buttonRef } = props;
  const { t } = useTranslation("common");
  return (
    <Button
      ref={buttonRef}
      variant="ghost"
      size="sm"
      title={t("advancedOptions")}
      aria-label={t("advancedOptions")}
      aria-haspopup="dialog"
      aria-expanded={isOpen}
      disabled={disabled}
      onClick={onToggle}
    >
      <SlidersHorizontal />
      {count}
    </Button>
  );
}
