/** Where a user talks with a project. */
export { ConversationInputTab } from "./conversation-input-tab.tsx";
