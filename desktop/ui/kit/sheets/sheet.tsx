import type { ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./sheet.module.css";

/** What the user works on: a `PanelHeader`, and below it what fills the rest. */
export function Sheet(props: ComponentProps<"section">) {
  return <section {...props} className={joinClassNames(styles.sheet, props.className)} />;
}

/** Scrolls below the bar. */
export function SheetBody(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.body, props.className)} />;
}

/** In the middle of a sheet, as wide as a text that is read. */
export function Column(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.column, props.className)} />;
}

/** Takes input on a sheet. No card lies in another. */
export function Card(props: ComponentProps<"div">) {
  return <div {...props} className={joinClassNames(styles.card, props.className)} />;
}

/** Code, JSON and logs. */
export function Well(props: ComponentProps<"pre">) {
  return <pre {...props} className={joinClassNames(styles.well, props.className)} />;
}

/** Names and values: `dt` and `dd`. */
export function Facts(props: ComponentProps<"dl">) {
  return <dl {...props} className={joinClassNames(styles.facts, props.className)} />;
}
