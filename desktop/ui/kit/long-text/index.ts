/** Text of any length, as it was written. */
export { LongText } from "./long-text.tsx";
