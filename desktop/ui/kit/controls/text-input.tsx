import { ChevronDown, ChevronUp, Search } from "lucide-react";
import { useRef, type ComponentProps, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { joinClassNames } from "../theme/index.ts";
import { useFieldAttributes } from "./field.tsx";
import styles from "./text-input.module.css";

export function Input(props: ComponentProps<"input">) {
  return (
    <input
      data-slot="desktop-input"
      {...useFieldAttributes()}
      {...props}
      className={joinClassNames(styles.input, props.className)}
    />
  );
}

/** Grows with its text. */
export function TextArea(props: ComponentProps<"textarea">) {
  return (
    <textarea
      rows={2}
      {...useFieldAttributes()}
      {...props}
      className={joinClassNames(styles.input, props.className)}
    />
  );
}

interface SearchFieldProps extends ComponentProps<"input"> {
  /** The key that leads here. */
  hint?: ReactNode;
}

export function SearchField({ hint, className, ...attributes }: SearchFieldProps) {
  return (
    <div data-slot="desktop-search-field" className={joinClassNames(styles.box, className)}>
      <Input data-slot="desktop-search-field-input" {...attributes} />
      <Search />
      {hint && <kbd data-slot="desktop-search-field-hint">{hint}</kbd>}
    </div>
  );
}

/** A number, with buttons that raise and lower it by its `step`. */
export function NumberInput({ className, ...props }: ComponentProps<"input">) {
  const { t } = useTranslation("common");
  const box = useRef<HTMLDivElement>(null);

  function step(method: "stepUp" | "stepDown"): void {
    const input = box.current!.querySelector("input")!;
    // A number that may be any has no steps of its own; the arrow keys change it by 1.
    if (props.step === "any") input.step = "1";
    input[method]();
    if (props.step === "any") input.step = "any";
    input.dispatchEvent(new Event("input", { bubbles: true }));
  }

  // Whoever uses the keyboard has the arrow keys for it.
  const button = { type: "button", tabIndex: -1, disabled: props.disabled } as const;
  return (
    <div ref={box} className={joinClassNames(styles.box, className)}>
      <Input {...props} type="number" />
      <span className={styles.steps}>
        <button {...button} title={t("increaseValue")} onClick={() => step("stepUp")}>
          <ChevronUp />
        </button>
        <button {...button} title={t("decreaseValue")} onClick={() => step("stepDown")}>
          <ChevronDown />
        </button>
      </span>
    </div>
  );
}
