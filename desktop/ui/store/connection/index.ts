/** The connection to the Orvanta Server, and who is signed in there. */
export { checkRefusal, readAccountUser, type AccountAnswer } from "./account.ts";
export { setConnection } from "./connection-patch.ts";
export { greetServer } from "./greeting.ts";
export {
  askToSignIn,
  noteAccountConnection,
  noteConnection,
  showServerLost,
} from "./server-access.ts";
export { useServerImage, useSignedInUser } from "./server-image.ts";
export { useServerReturn } from "./server-return.ts";
export { storeSignIn } from "./store-sign-in.ts";
