/*
 * Turns whatever an update step threw into an error text with a key, by matching the failure's
 * wording against an ordered list of patterns.
 */
import { readRequestFailure } from "@orvanta/shared/http-request";
import type { DesktopReleaseChannel } from "../configuration/index.ts";
import { failure } from "./messages.ts";

/** What is wrong with an update by what its failure says; the first that fits decides. */
const FAILURES = [
  [/Cannot update while running on a read-only volume/, "updateErrorReadOnlyVolume"],
  [/ERR_CERT_|certificate|TLS|SSL/i, "updateErrorCertificate"],
  [/signature|codesign|not signed|improperly signed/i, "updateErrorSignature"],
  [/ENOENT|404|latest\.yml|latest-mac\.yml|blockmap/i, "updateErrorMissingArtifacts"],
] as const;

export function formatUpdateError(error: unknown, channel: DesktopReleaseChannel = "stable") {
  if (!(error instanceof Error) && typeof error !== "string") return failure("updateErrorUnknown");
  const detail = readRequestFailure(error);
  // Order matters: "certificate 404" fits two patterns and is reported as a certificate error,
  // because that one comes first. Text that fits none gets the generic key with its detail.
  const key = FAILURES.find(([pattern]) => pattern.test(detail))?.[1] ?? "updateErrorGeneric";
  const isOfChannel = key === "updateErrorCertificate" || key === "updateErrorMissingArtifacts";
  return failure(key, isOfChannel ? { channel, detail } : { detail });
}
