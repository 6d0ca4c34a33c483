import { useState, type ComponentProps } from "react";
import { Input } from "../../../../kit/controls/index.ts";

interface TimeInputProps extends Omit<ComponentProps<"input">, "onChange"> {
  value: string;
  /** Hears whole times, with their seconds, and the empty text for anything else. */
  onValueChange(value: string): void;
}

/** A time of day. */
export function TimeInput({ value, onValueChange, ...attributes }: TimeInputProps) {
  /** As the browser has it. Given back in other words, it would begin anew what is being typed. */
  const [text, setText] = useState(value);
  return (
    <Input
      {...attributes}
      type="time"
      step={1}
      value={addSeconds(text) === value ? text : value}
      onChange={(event) => {
        setText(event.target.value);
        onValueChange(addSeconds(event.target.value));
      }}
    />
  );
}

/** The browser leaves out seconds that are 0. */
function addSeconds(text: string): string {
  return /^\d\d:\d\d$/.test(text) ? `${text}:00` : text;
}
