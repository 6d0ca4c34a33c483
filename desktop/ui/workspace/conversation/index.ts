/** Where a user talks with a project. */
export { ConversationView } from "./conversation-view.tsx";
