/** The connection to the Orvanta Server, and who is signed in there. */
export { setConnection } from "./connection-patch.ts";
export {
  createLoginRequiredOutput,
  createServerLostOutput,
  noteConnection,
} from "./server-access.ts";
export { useServerImage, useSignedInUser } from "./server-image.ts";
export { useServerReturn } from "./server-return.ts";
