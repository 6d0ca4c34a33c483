/** Who has written a message: the project or the user, each with a card that tells more. */
export type { ConversationProjectIdentity, ConversationViewerIdentity } from "./identities.ts";
export { ProjectIdentityBadge } from "./project-identity-badge.tsx";
export { useProjectIdentity } from "./use-identities.ts";
export { ViewerIdentityBadge } from "./viewer-identity-badge.tsx";
