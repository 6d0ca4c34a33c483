import { createElement, useLayoutEffect, useRef, type ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import { useFieldAttributes } from "./field.tsx";
import styles from "./select.module.css";

/** The browser's own select, whose list opens in the look of the page. */
export function Select({ children, ...props }: ComponentProps<"select">) {
  const chosen = useRef<HTMLElement>(null);
  // The browser copies an option when it is chosen, and not when its text changes.
  useLayoutEffect(() => {
    const { selectedOptions } = chosen.current!.closest("select")!;
    chosen.current!.textContent = selectedOptions[0]?.textContent ?? "";
  });
  return (
    <select
      {...useFieldAttributes()}
      {...props}
      className={joinClassNames(styles.select, props.className)}
    >
      <button>{createElement("selectedcontent", { ref: chosen, className: styles.chosen })}</button>
      {children}
    </select>
  );
}
