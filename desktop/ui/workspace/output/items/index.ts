/** What a run shows, and its timers. */
export { OutputItemsContent } from "./output-items-content.tsx";
export { TimerRecordsContent } from "./timer-records-content.tsx";
