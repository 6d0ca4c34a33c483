/** Where the next message is written, below those that wait for their turn. */
export { Composer } from "./composer.tsx";
