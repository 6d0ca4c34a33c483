/** Everything that opens above the page. Only the topmost hears the keyboard. */
export { DesktopConfirmDialogHost } from "./confirm-dialog.tsx";
export type { FloatingPlace } from "./floating.ts";
export {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogNews,
  DialogTitle,
} from "./dialog.tsx";
export { Menu, MenuButton, MenuHeader, MenuItem, MenuSeparator, type MenuPoint } from "./menu.tsx";
export { Popover } from "./popover.tsx";
export { TooltipHost } from "./tooltip-host.tsx";
