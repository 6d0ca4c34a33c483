/*
 * A listbox with rows of one height, whose scroll position decides the value. Scrolling is turned
 * into a row number, while clicks and keys set the scroll position themselves; both ways end in
 * the same function, which tells the caller. The value is the caller's, and no copy of it is kept
 * here.
 */
import { useEffect, useEffectEvent, useId, type KeyboardEvent, type RefObject } from "react";
import styles from "./wheel-column.module.css";

/** In pixels; the styles have it, too. */
const CALENDAR_WHEEL_ROW_HEIGHT = 44;

/** How many rows a key leads on. */
const KEY_ROWS: Record<string, number> = {
  ArrowDown: 1,
  ArrowUp: -1,
  PageDown: 5,
  PageUp: -5,
  Home: -Infinity,
  End: Infinity,
};

interface CalendarWheelColumnProps {
  ref: RefObject<HTMLDivElement | null>;
  label: string;
  /**
   * Needs at least one entry, since the row numbers are held between 0 and the last one.
   */
  options: { value: number; label: string }[];
  value: number;
  onChange(value: number): void;
}

/** Numbers that are turned like a wheel: the one in the middle is chosen. */
export function CalendarWheelColumn(props: CalendarWheelColumnProps) {
  const { ref, label, options, value, onChange } = props;
  const id = useId();
  // A value that is not among the options counts as the first row, which is then reported to the
  // caller on mount.
  const place = Math.max(
    0,
    options.findIndex((option) => option.value === value),
  );

  function turnTo(nextPlace: number): void {
    // Takes the infinite steps of Home and End, too: with 12 rows, End leads to row 11, at 484
    // pixels.
    const next = Math.min(Math.max(nextPlace, 0), options.length - 1);
    ref.current!.scrollTop = next * CALENDAR_WHEEL_ROW_HEIGHT;
    choose(next);
  }

  function choose(next: number): void {
    // Scroll events come many times within one row, so an unchanged value is not reported.
    if (options[next]!.value !== value) onChange(options[next]!.value);
  }

  function turnWithKeys(event: KeyboardEvent): void {
    const count = KEY_ROWS[event.key];
    if (count === undefined) return;
    // The browser would also scroll the box for these keys, by a distance of its own.
    event.preventDefault();
    event.stopPropagation();
    turnTo(place + count);
  }

  // Not before the popover around it is shown: what isn't drawn can't be scrolled.
  const showChosen = useEffectEvent(() => turnTo(place));
  useEffect(() => showChosen(), []);

  return (
    <div
      ref={ref}
      role="listbox"
      tabIndex={0}
      aria-label={label}
      aria-orientation="vertical"
      aria-activedescendant={`${id}-${options[place]?.value}`}
      className={styles.wheel}
      onKeyDown={turnWithKeys}
      onScroll={({ currentTarget: { scrollTop } }) => {
        // At 100 pixels, 100 / 44 is about 2.27, so row 2 is chosen; from 110 on it is row 3.
        const nearest = Math.round(scrollTop / CALENDAR_WHEEL_ROW_HEIGHT);
        choose(Math.min(Math.max(nearest, 0), options.length - 1));
      }}
    >
      {options.map((option, index) => (
        <div
          key={option.value}
          id={`${id}-${option.value}`}
          role="option"
          aria-selected={index === place}
          data-distance={Math.min(Math.abs(index - place), 2)}
          className={styles.row}
          onClick={() => turnTo(index)}
        >
          {option.label}
        </div>
      ))}
    </div>
  );
}
