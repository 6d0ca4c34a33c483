/** The questions of a run: the open one, and those that were answered. */
export {
  PendingUserInputOutputCard,
  type UserInputActions,
} from "./pending-user-input-output-card.tsx";
export { UserInputResolvedPanel } from "./user-input-resolved-panel.tsx";
