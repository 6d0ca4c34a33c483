import { useEffect, useRef, useState } from "react";

/** The newest value, but never another one within the time: for what is dear to show and changes in every frame. */
export function useSteadyValue<Value>(value: Value, forMs: number): Value {
  const [shown, setShown] = useState({ value });
  const newest = useRef(value);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => {
    newest.current = value;
    timer.current ??= setTimeout(() => {
      timer.current = undefined;
      setShown((last) => (last.value === newest.current ? last : { value: newest.current }));
    }, forMs);
  }, [value, forMs]);
  useEffect(
    () => () => {
      clearTimeout(timer.current);
      timer.current = undefined;
    },
    [],
  );
  return shown.value;
}
