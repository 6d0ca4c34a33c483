import { CalendarDays, ChevronDown } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../../kit/controls/index.ts";
import { Popover } from "../../../../kit/overlays/index.ts";
import type { DateParamControl } from "../../../../model/params/index.ts";
import { formatDateParamDisplayValue } from "./date-texts.ts";
import { Calendar, loadCalendar } from "./late-calendar.tsx";
import { placeCalendar } from "./place-calendar.ts";
import styles from "./dates.module.css";

interface DatePopoverButtonProps {
  id: string;
  control: Exclude<DateParamControl, "time">;
  label: string;
  value: string;
  disabled?: boolean;
  "aria-invalid"?: boolean;
  "aria-describedby"?: string;
  onChange(value: string): void;
}

/** Shows a day, a time of a day, or a range, and opens the calendar in which it is picked. */
export function DatePopoverButton(props: DatePopoverButtonProps) {
  const { control, label, value, disabled, onChange, ...attributes } = props;
  const { t } = useTranslation("common");
  const trigger = useRef<HTMLButtonElement>(null);
  /** What the calendar was opened for, which it doesn't outlast, and what the user has picked there by now. */
  const [opened, setOpened] = useState<{
    control: DateParamControl;
    value: string;
    draft?: string;
  }>();
  if (opened && (disabled || opened.control !== control || opened.value !== value)) {
    setOpened(undefined);
  }
  const display = formatDateParamDisplayValue(control, value);

  function write(next: string): void {
    setOpened(undefined);
    onChange(next);
  }

  /** Whoever goes on to the next field means what they have picked here. */
  function leave(): void {
    if (opened?.draft) write(opened.draft);
    else setOpened(undefined);
  }

  // Should it not come, the user hears of it when they open it.
  useEffect(() => void loadCalendar().catch(() => {}), []);

  return (
    <>
      <Button
        {...attributes}
        ref={trigger}
        className={styles.trigger}
        aria-label={`${label}：${display}`}
        aria-haspopup="dialog"
        aria-expanded={opened !== undefined}
        disabled={disabled}
        onClick={() => (opened ? leave() : setOpened({ control, value }))}
      >
        <CalendarDays />
        <span data-empty={value === "" || undefined}>{display}</span>
        <ChevronDown />
      </Button>
      {opened && (
        <Popover
          anchorRef={trigger}
          ariaLabel={t("selectValue", { label })}
          place={placeCalendar(control)}
          data-slot="rwi-date-popover"
          className={styles.popover}
          onClose={leave}
          onEscape={() => setOpened(undefined)}
        >
          <Calendar
            id={attributes.id}
            control={control}
            value={value}
            onChange={write}
            onDraftChange={(draft) => setOpened({ control, value, draft })}
          />
        </Popover>
      )}
    </>
  );
}
