/** Text of any length, as it was written. */
export { LongText, TextBlocks } from "./long-text.tsx";
