/*
 * Draws a spinner icon that takes the caller's icon props and joins their class to its own.
 */
import { LoaderCircle, type LucideProps } from "lucide-react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./ring.module.css";

/** Something is at work. */
export function Ring({ className, ...props }: LucideProps) {
  return <LoaderCircle {...props} className={joinClassNames(styles.ring, className)} />;
}
