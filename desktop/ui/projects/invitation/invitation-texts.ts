/*
 * Maps an invitation's state, role and errors to message keys and texts.
 * getProjectInvitationAvailability reduces the dates to one state, which serves as the key into
 * the badge and reason tables.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { formatDesktopDateTime } from "../../kit/dates/index.ts";
import type { ProjectInvitation } from "../../server/index.ts";

export type ProjectInvitationAvailability = "ready" | "accepted" | "revoked" | "expired";

export const ROLE_LABELS = {
  manager: "invitationRoleManager",
  runner: "invitationRoleRunner",
  viewer: "invitationRoleViewer",
} as const;

export const STATUS_BADGES = {
  ready: { label: "inviteStatusPending", variant: "accent" },
  accepted: { label: "inviteStatusAccepted", variant: "success" },
  revoked: { label: "inviteStatusRevoked", variant: "error" },
  expired: { label: "inviteStatusExpired", variant: "warning" },
} as const;

/** Why an invitation can't be accepted. */
export const UNAVAILABLE_REASONS = {
  accepted: "inviteUnavailableUsed",
  revoked: "inviteUnavailableRevoked",
  expired: "inviteUnavailableExpired",
} as const;

export function getProjectInvitationAvailability(
  { acceptedAt, revokedAt, expiresAt }: ProjectInvitation,
  now = Date.now(),
): ProjectInvitationAvailability {
  // Acceptance outranks revocation, and both outrank expiry: an invitation accepted and later
  // revoked counts as accepted.
  if (acceptedAt) return "accepted";
  if (revokedAt) return "revoked";
  // The moment of expiry itself is already too late. An unreadable date parses to NaN, for which
  // the comparison is false, so it counts as expired.
  return Date.parse(expiresAt) > now ? "ready" : "expired";
}

export function formatInvitationExpiry({ expiresAt }: ProjectInvitation): string {
  return formatDesktopDateTime(expiresAt) ?? translateDesktop("inviteServerSpecifiedTime");
}

const ACCEPT_ERRORS = {
  404: "inviteAcceptErrorNotFound",
  409: "inviteAcceptErrorConflict",
  410: "inviteAcceptErrorGone",
} as const;

/**
 * A code in the table uses its own text and ignores the server's message; other codes show that
 * message, or a general text if it is empty.
 */
export function formatInvitationAcceptError(code: number, message: string): string {
  const key = ACCEPT_ERRORS[code as keyof typeof ACCEPT_ERRORS];
  return key ? translateDesktop(key) : message || translateDesktop("inviteAcceptFailed");
}
