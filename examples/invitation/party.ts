/** What the form asks for. Days and times are texts such as "2027-06-19" and "18:00:00"; what is unknown is empty. */
export interface Party {
  occasion: string;
  /** "2027-06-19T18:00:00" */
  begins: string;
  hours: number;
  doors: string;
  place: string;
  color: string;
  bring: string[];
  /** "2027-06-18/2027-06-20" */
  stay: string;
  answerBy: string;
  isSurprise: boolean;
  greeting: string;
  /** The files that were handed to the run. */
  guestList: string;
  reminderHours: number;
}

/** An entry as calendars exchange it. It has no time zone: six o'clock is six o'clock at the party. */
export function createCalendarEntry(party: Party): string {
  const { occasion, place, begins, hours, reminderHours } = party;
  const end = new Date(Date.parse(`${begins}Z`) + hours * 3_600_000);
  return [
    "BEGIN:VCALENDAR",
    "VERSION:2.0",
    "PRODID:-//orvanta//invitation//EN",
    "BEGIN:VEVENT",
    `UID:${crypto.randomUUID()}`,
    `DTSTAMP:${formatTime(new Date())}Z`,
    `DTSTART:${formatTime(new Date(`${begins}Z`))}`,
    `DTEND:${formatTime(end)}`,
    `SUMMARY:${escapeText(occasion)}`,
    `LOCATION:${escapeText(place)}`,
    "BEGIN:VALARM",
    "ACTION:DISPLAY",
    `DESCRIPTION:${escapeText(occasion)}`,
    `TRIGGER:-PT${reminderHours}H`,
    "END:VALARM",
    "END:VEVENT",
    "END:VCALENDAR",
  ].join("\n");
}

/** `20270619T180000` */
function formatTime(time: Date): string {
  return time.toISOString().slice(0, 19).replaceAll(/[-:]/g, "");
}

function escapeText(text: string): string {
  return text.replaceAll(/[\\;,]/g, "\\$&").replaceAll("\n", "\\n");
}
