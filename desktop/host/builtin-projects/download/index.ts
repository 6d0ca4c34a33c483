/** Brings an archive here, at the pace that the user allows. */
export { ActiveBuiltinProjectDownload } from "./active-download.ts";
export { BuiltinProjectDownloadCancelledError } from "./controller.ts";
export { downloadBuiltinResourceToFile } from "./to-file.ts";
