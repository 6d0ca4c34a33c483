import { path, type Cancellable, type Exchange } from "../exchange.ts";

/** A link by which the server makes somebody a member of a project. */
export interface ProjectInvitation {
  workflowId: string;
  role: "manager" | "runner" | "viewer";
  expiresAt: string;
  acceptedAt?: string;
  revokedAt?: string;
}

export const invitationEndpoints = {
  /** 404 means that the link is no good. */
  lookupInvitation: (
    token: string,
    { signal }: Cancellable = {},
  ): Exchange<{ invitation: ProjectInvitation; project: { id: string; name: string } }> => ({
    path: path`/api/invitations/${token}`,
    skipAuth: true,
    signal,
  }),
  acceptInvitation: (
    token: string,
    { signal }: Cancellable = {},
  ): Exchange<{ invitation: ProjectInvitation }> => ({
    path: path`/api/invitations/${token}/accept`,
    method: "POST",
    signal,
  }),
};
