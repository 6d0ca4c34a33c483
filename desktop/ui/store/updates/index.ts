/** The updates of the application, which the host carries out. */
export { switchReleaseChannel } from "./release-channel.ts";
export {
  followDesktopUpdates,
  runUpdateAction,
  useDesktopUpdates,
  type DesktopUpdates,
  type UpdateAction,
} from "./updates.ts";
