/** Signing in and out, and the connection at the start and when the server is back. */
export { revalidateConnection } from "./revalidate.ts";
export {
  completePasswordLogin,
  completeRemoteLogin,
  leaveSignIn,
  logoutRemoteAccount,
  type RemoteLoginResult,
} from "./sign-in.ts";
export { startConnection } from "./start-connection.ts";
