import { lazy, useState, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { LateView } from "../../../../kit/late-view/index.ts";
import type { DateParamCalendarProps } from "./date-param-calendar.tsx";

type Calendar = ComponentType<DateParamCalendarProps>;

let loaded: Calendar | undefined;

/** The calendar is large. It comes with the first field that needs it, and is there when that is opened. */
export async function loadCalendar(): Promise<{ default: Calendar }> {
  const { DateParamCalendar } = await import("./date-param-calendar.tsx");
  loaded = DateParamCalendar;
  return { default: DateParamCalendar };
}

const LateCalendar = lazy(loadCalendar);

/** Once it is there, it is drawn at once: the keyboard's focus goes to its days. */
export function Calendar(props: DateParamCalendarProps) {
  const { t } = useTranslation("common");
  const [Ready] = useState<Calendar>(() => loaded ?? LateCalendar);
  return (
    <LateView label={t("selectDate")}>
      <Ready {...props} />
    </LateView>
  );
}
