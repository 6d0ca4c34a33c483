/** The released versions of Orvanta. */
export {
  buildDesktopReleaseDocsUrl,
  buildOrvantaCoreReleaseDocsUrl,
  buildReleaseDocsUrl,
  normalizeReleaseVersion,
} from "./release-docs.ts";
export {
  resolveInstalledDesktopReleaseNotes,
  selectDesktopReleaseNotes,
  stripReleaseNotesSectionHeadings,
} from "./release-notes.ts";
