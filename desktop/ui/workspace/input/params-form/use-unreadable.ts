import { useEffect, useEffectEvent, useLayoutEffect, useState, type SyntheticEvent } from "react";

/** For the input that may hold it. The browser tells of no change as long as the value stays empty. */
export interface UnreadableWatch {
  onInput(event: SyntheticEvent): void;
  onKeyUp(event: SyntheticEvent): void;
  onBlur(event: SyntheticEvent): void;
}

/**
 * Half a time, or "10-12" for a number: the input shows it, and the value of its form says nothing of it. `isTold`
 * once the user has gone on, or has tried to send the form: whoever types a time begins with half of it. `reason` is
 * what the input itself says of it.
 */
export function useUnreadable(hasTried: boolean, note?: (isUnreadable: boolean) => void) {
  const [state, setState] = useState<"readable" | "typing" | "left">("readable");
  const [reason, setReason] = useState("");
  const isUnreadable = state !== "readable";
  const tell = useEffectEvent((next: boolean) => note?.(next));
  useEffect(() => {
    if (!isUnreadable) return undefined;
    tell(true);
    return () => tell(false);
  }, [isUnreadable]);

  function look({ target }: SyntheticEvent): void {
    if (!(target instanceof HTMLInputElement)) return;
    const { badInput, customError } = target.validity;
    const isBad = badInput || customError;
    setReason(customError ? target.validationMessage : "");
    setState((current) => {
      if (!isBad) return "readable";
      return current === "left" ? "left" : "typing";
    });
  }

  function leave(event: SyntheticEvent): void {
    look(event);
    afterPress(() => setState((current) => (current === "typing" ? "left" : current)));
  }

  const watch: UnreadableWatch = { onInput: look, onKeyUp: look, onBlur: leave };
  return { isTold: state === "left" || (isUnreadable && hasTried), reason, watch };
}

/** A text below a field, as it was before a press that is still under way. */
export function useTextAfterPress(text: string | undefined): string | undefined {
  const [shown, setShown] = useState(text);
  useLayoutEffect(() => afterPress(() => setShown(text)), [text]);
  return shown;
}

/** What comes or goes between the halves of a press moves away what is being pressed. Its click comes first. */
function afterPress(change: () => void): void {
  if (!document.querySelector(":active")) return change();
  window.addEventListener("mouseup", () => setTimeout(change), { capture: true, once: true });
}
