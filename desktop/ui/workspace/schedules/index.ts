/** When a project runs by itself. */
export { Schedules } from "./schedules.tsx";
