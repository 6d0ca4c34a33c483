/** How things stand: in a word, a dot, a message, or in place of what could not be shown. */
export { Alert } from "./alert.tsx";
export { Badge, Chip, ChipButton, StatusDot } from "./badge.tsx";
export { EmptyState, FailedState, LoadingState, Skeleton } from "./empty-state.tsx";
export { ProgressBar } from "./progress-bar.tsx";
export { Ring } from "../ring/index.ts";
