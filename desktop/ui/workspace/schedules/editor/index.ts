/** Where a schedule is made and changed. */
export { ScheduleEditorDialog } from "./schedule-editor-dialog.tsx";
