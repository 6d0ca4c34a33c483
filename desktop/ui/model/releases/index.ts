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
  type InstalledReleaseNotes,
} from "./release-notes.ts";
