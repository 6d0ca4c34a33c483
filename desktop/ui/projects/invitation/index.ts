/** Joins a project of the server by the link that its manager has sent. */
export { ProjectInvitationDialog } from "./late-invitation-dialog.tsx";
