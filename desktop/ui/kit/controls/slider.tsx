/*
 * Draws a slider with one native range input for each value and a bar that marks the chosen range.
 * The values are the caller's if `value` is given, else those in state. A change to one thumb
 * reports the whole list.
 */
import { useState, type ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./slider.module.css";

interface SliderProps extends Omit<
  ComponentProps<"div">,
  "defaultValue" | "onChange" | "children"
> {
  /** One thumb each. */
  value?: number[];
  /**
   * Read at the first render alone; without it there is one thumb, at `min`.
   */
  defaultValue?: number[];
  onValueChange?(value: number[]): void;
  min?: number;
  max?: number;
  step?: number;
  disabled?: boolean;
}

export function Slider(props: SliderProps) {
  const { value, defaultValue, onValueChange, min = 0, max = 100, step, disabled, ...rest } = props;
  const { "aria-label": label, className, ...attributes } = rest;
  const [ownValue, setOwnValue] = useState(defaultValue ?? [min]);
  const values = value ?? ownValue;

  const percent = (place: number) => (100 * (place - min)) / (max - min);
  // One thumb fills the bar from its beginning, several fill what lies between the outermost: 20
  // and 70 of 100 give a margin of 20% and a width of 50%.
  const start = values.length > 1 ? percent(Math.min(...values)) : 0;
  const end = percent(Math.max(...values));

  function change(place: number, next: number): void {
    // A copy, so the caller's array stays as it is. Its order is that of the thumbs, not of their
    // size.
    const nextValues = values.with(place, next);
    setOwnValue(nextValues);
    onValueChange?.(nextValues);
  }

  return (
    <div data-slot="slider" {...attributes} className={joinClassNames(styles.slider, className)}>
      <div data-slot="slider-track" className={styles.track}>
        <div
          data-slot="slider-range"
          className={styles.range}
          style={{ marginLeft: `${start}%`, width: `${end - start}%` }}
        />
      </div>
      {values.map((thumb, place) => (
        <input
          key={place}
          type="range"
          data-slot="slider-thumb"
          className={styles.thumb}
          aria-label={values.length > 1 ? `${label ?? ""} ${place + 1}`.trim() : label}
          min={min}
          max={max}
          step={step}
          disabled={disabled}
          value={thumb}
          onChange={(event) => change(place, event.target.valueAsNumber)}
        />
      ))}
    </div>
  );
}
