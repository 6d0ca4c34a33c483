import { useId, type ComponentProps, type ReactNode } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./entry.module.css";
import { DesktopMenuButton } from "./menu-button.tsx";
import { MetaLine } from "./meta-line.tsx";
import { TwoLines } from "./two-lines.tsx";

/** Entries that lead somewhere, on the desk. */
export function List(props: ComponentProps<"ul">) {
  return <ul {...props} className={joinClassNames(styles.list, props.className)} />;
}

interface ListEntryProps extends Omit<ComponentProps<"button">, "title"> {
  /** One that is too long takes two lines where facts stand below it, else it stays in its one. */
  title: string;
  tooltip?: string;
  /** What else there is to know; the last ones are left out where there is no room. */
  facts?: ReactNode[];
  /** They tell the entries apart, and may take a second row. */
  hasTwoFactRows?: boolean;
  /** A dot, ring or icon that tells the state. */
  mark?: ReactNode;
  /** A small icon or number at the end of the row. */
  end?: ReactNode;
  /** It is what the sheet beside the list shows. */
  isCurrent?: boolean;
  isBusy?: boolean;
  /** Small icon buttons that show under the pointer. */
  actions?: ReactNode;
}

export function ListEntry(props: ListEntryProps) {
  const {
    title,
    tooltip,
    facts,
    hasTwoFactRows,
    mark,
    end,
    isCurrent,
    isBusy,
    actions,
    ...attributes
  } = props;
  const factsId = useId();
  return (
    <li className={styles.row} role={attributes.role && "presentation"}>
      <DesktopMenuButton
        aria-current={isCurrent || undefined}
        aria-busy={isBusy || undefined}
        // A name of its own hides what stands here.
        aria-describedby={attributes["aria-label"] && facts && factsId}
        {...attributes}
      >
        {mark !== undefined && <span className={styles.mark}>{mark}</span>}
        <TwoLines
          title={title}
          tooltip={tooltip}
          isTitleWrapped={facts !== undefined}
          detailId={factsId}
        >
          {facts && (
            <MetaLine hasTwoRows={hasTwoFactRows}>
              {facts.map((fact, place) => (
                <span key={place}>{fact}</span>
              ))}
            </MetaLine>
          )}
        </TwoLines>
        {end && <span className={styles.end}>{end}</span>}
      </DesktopMenuButton>
      {actions && (
        // A list box has nothing but options, whose menu opens with a key.
        <div className={styles.actions} aria-hidden={attributes.role === "option" || undefined}>
          {actions}
        </div>
      )}
    </li>
  );
}
