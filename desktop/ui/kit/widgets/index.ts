/** The small pieces that every view is made of. */
export { Alert } from "./alert.tsx";
export { useAutoFollowScroll } from "./auto-follow-scroll.ts";
export { Button } from "./button.tsx";
export { DesktopConfirmDialogHost } from "./confirm.tsx";
export { Dialog } from "./dialog.tsx";
export { HistoryList } from "./history-list.tsx";
export { submitOnEnter } from "./submit-on-enter.ts";
