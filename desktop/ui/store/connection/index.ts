/** The connection to the Orvanta Server, who is signed in there, and the two places where a user works. */
export { setConnection } from "./connection-patch.ts";
export {
  createLocalListsPatch,
  createServerListPatch,
  readLocalLists,
  refreshLocalProjects,
  refreshServerProjects,
} from "./project-lists.ts";
export { revalidateConnection } from "./revalidate.ts";
export {
  createLoginRequiredOutput,
  createServerLostOutput,
  noteConnection,
} from "./server-access.ts";
export { useServerImage, useSignedInUser } from "./server-image.ts";
export { useServerReturn } from "./server-return.ts";
export {
  completePasswordLogin,
  completeRemoteLogin,
  logoutRemoteAccount,
  type RemoteLoginResult,
} from "./sign-in.ts";
export { startConnection } from "./start-connection.ts";
export { connectWorkspaceForAction, selectWorkspace, setActiveWorkspaceId } from "./workspaces.ts";
