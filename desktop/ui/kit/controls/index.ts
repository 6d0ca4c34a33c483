/** What can be pressed, chosen or filled in. */
import "./double-click.ts";

export { Button, type ButtonProps } from "./button.tsx";
export { Checkbox, Radio } from "./choice.tsx";
export { BesideField, Field, useFieldAttributes } from "./field.tsx";
export {
  DesktopBackButton,
  DesktopIconButton,
  type DesktopIconButtonProps,
} from "./icon-button.tsx";
export { InlineToggle, SegmentedControl } from "./segmented.tsx";
export { Select } from "./select.tsx";
export { Slider } from "./slider.tsx";
export { submitOnEnter } from "./submit-on-enter.ts";
export { DesktopSwitch } from "./switch.tsx";
export { Input, LongTextArea, NumberInput, SearchField, TextArea } from "./text-input.tsx";
export { useSettled } from "./use-settled.ts";
export { useToldError } from "./use-told-error.ts";
