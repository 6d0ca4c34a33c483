/** The released versions of Orvanta. */
export {
  buildOrvantaCoreReleaseDocsUrl,
  buildReleaseDocsUrl,
  normalizeReleaseVersion,
} from "./release-docs.ts";
