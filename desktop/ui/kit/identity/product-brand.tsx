/*
 * Draws the icon and the name as one group; a class from the caller is joined to the group's own
 * instead of replacing it.
 */
import type { ComponentProps } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./product-brand.module.css";

export const ORVANTA_ICON_SRC = "./brand/orvanta-icon.svg";

/** The application's own sign and name. */
export function ProductBrand(props: ComponentProps<"div">) {
  return (
    <div role="group" {...props} className={joinClassNames(styles.brand, props.className)}>
      <img src={ORVANTA_ICON_SRC} alt="" draggable={false} />
      Orvanta
    </div>
  );
}
