/** The views of an open project or folder: which there are, and the one in sight. */
export type { WorkspaceRoomProps } from "./room-props.ts";
export { WorkspaceCentre } from "./workspace-centre.tsx";
export {
  getWorkspaceActivityItems,
  isWorkspaceViewOffered,
  loadWorkspaceRooms,
  readWorkspacePlace,
  resolveWorkspaceView,
} from "./workspace-views.ts";
