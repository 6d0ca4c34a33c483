/** The account of whoever asks. */
import {
  issueKey,
  readKey,
  readProfile,
  type AccountKey,
  type AccountProfile,
} from "../accounts.ts";
import { ApiFailure, type Endpoint, type EndpointRequest } from "../endpoint.ts";

/**
 * No list of accounts is consulted: an address that was never seen signs in with the shared
 * password, and readProfile derives its name from the address.
 */
export const loginWithPassword: Endpoint = async ({ request, state }) => {
  const { email, password } = (await request.json()) as { email: string; password: string };
  if (password !== state.password) throw new ApiFailure(401, "Wrong email or password.");
  // The address becomes the user id as it stands, so trimming and lower case make different
  // spellings of it one account.
  const { id, secret, expiresAt, userId } = issueKey(state, email.trim().toLowerCase());
  const user = readProfile(state, userId);
  return { authenticated: true, accessToken: secret, expiresAt, user, apiKey: { id } };
};

export const readMe: Endpoint = ({ request, state }) => {
  const { id, userId, expiresAt } = readOwnKey({ request, state });
  const profile = readProfile(state, userId);
  const { email, displayName } = profile;
  return { principal: { userId, email, displayName, apiKeyId: id, expiresAt }, profile };
};

export const updateMe: Endpoint = async ({ request, state }) => {
  const { userId } = readOwnKey({ request, state });
  const changes = (await request.json()) as Pick<AccountProfile, "email" | "displayName">;
  // New values go over the stored ones, so an avatar survives a change of name. The entry stays
  // under the user id even when the email in it changes.
  state.profiles.set(userId, { ...state.profiles.get(userId), ...changes });
  return readProfile(state, userId);
};

export const uploadAvatar: Endpoint = async ({ request, state }) => {
  const type = request.headers.get("content-type");
  if (!type?.startsWith("image/")) throw new ApiFailure(415, "An avatar must be an image.");
  const { userId } = readOwnKey({ request, state });
  // The name is the same for each upload of an account, so a new avatar takes the place of the old
  // one and only the version in its address differs.
  const avatarUrl = await keepImage({ request, state }, `avatar-${userId}`);
  state.profiles.set(userId, { ...state.profiles.get(userId), avatarUrl });
  return { avatarUrl };
};

export const revokeKey: Endpoint = ({ params, state }) => {
  // Keys are not stored, so giving one up means remembering its id, which readKey looks for once
  // the signature fits.
  state.revokedKeys.add(params.keyId!);
  return {};
};

export const showImage: Endpoint = ({ params, state }) => {
  const image = state.images.get(params.name!);
  if (!image) throw new ApiFailure(404, "There is no such image.");
  return new Response(image);
};

/** Answers where the image of the request is from now on. */
export async function keepImage(
  { request, state }: Pick<EndpointRequest, "request" | "state">,
  name: string,
): Promise<string> {
  // The blob carries the content type of the request, from which showImage's response gets its
  // own.
  state.images.set(name, await request.blob());
  // A browser keeps what it has seen at an address.
  return new URL(`/images/${encodeURIComponent(name)}?version=${Date.now()}`, request.url).href;
}

/** For endpoints that only ask with a key are let in to. */
export function readOwnKey({
  request,
  state,
}: Pick<EndpointRequest, "request" | "state">): AccountKey {
  // Without a good key this is undefined despite the type, and callers that destructure it throw.
  return readKey(state, request)!;
}
