/** Links by which the owner of a project lets others in. */
import { randomUUID } from "node:crypto";
import { ApiFailure, type Endpoint, type EndpointRequest } from "../endpoint.ts";
import { readProject, saveProject } from "../projects/store.ts";
import { readOwnKey } from "./account.ts";

/**
 * The token is not in the record: it is the key in `state.invitations`, and whoever has the link
 * has it. The two optional times mark an invitation as used or withdrawn.
 */
export interface Invitation {
  workflowId: string;
  role: string;
  expiresAt: string;
  acceptedAt?: string;
  revokedAt?: string;
}

const LIFETIME_DAYS = 7;

/** The answer is the link. */
export const createInvitation: Endpoint<{ url: string }> = async ({ request, params, state }) => {
  const { role = "runner", days = LIFETIME_DAYS } = (await request.json()) as {
    role?: string;
    days?: number;
  };
  const { id } = readProject(state, params.workflowId!);
  const token = randomUUID();
  // Days may be a fraction: 0.5 gives twelve hours, and the default of 7 gives 604,800,000 ms.
  const expiresAt = new Date(Date.now() + days * 24 * 60 * 60_000).toISOString();
  state.invitations.set(token, { workflowId: id, role, expiresAt });
  return { url: `${new URL(request.url).origin}/invite/${token}` };
};

export const revokeInvitation: Endpoint = (request) => {
  const invitation = findInvitation(request);
  // Changes the stored record itself. It stays in the map, so a later attempt to accept it gets
  // 410 and not 404.
  invitation.revokedAt = new Date().toISOString();
  return { invitation };
};

/**
 * Used, revoked and expired invitations are answered as well; the times in the record tell which
 * it is.
 */
export const readInvitation: Endpoint = (request) => {
  const invitation = findInvitation(request);
  const { id, name } = readProject(request.state, invitation.workflowId);
  return { invitation, project: { id, name } };
};

export const acceptInvitation: Endpoint = (request) => {
  const { state } = request;
  const { userId } = readOwnKey(request);
  const invitation = findInvitation(request);
  // Comes first, so a used invitation gets 409 even if it has also expired since.
  if (invitation.acceptedAt) throw new ApiFailure(409, "The invitation has been used.");
  if (invitation.revokedAt || Date.parse(invitation.expiresAt) <= Date.now()) {
    throw new ApiFailure(410, "The invitation is no longer good.");
  }
  const project = readProject(state, invitation.workflowId);
  saveProject(state, { ...project, members: [...(project.members ?? []), userId] });
  // Set only after the project is saved, so a failed save leaves the invitation open for another
  // try.
  invitation.acceptedAt = new Date().toISOString();
  return { invitation };
};

function findInvitation({ params, state }: EndpointRequest): Invitation {
  const invitation = state.invitations.get(params.token!);
  if (!invitation) throw new ApiFailure(404, "Invitation not found.");
  return invitation;
}
