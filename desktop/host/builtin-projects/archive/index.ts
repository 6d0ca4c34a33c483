/** The archives in which built-in projects arrive. */
export { validateDownloadedBuiltinProject } from "./identity.ts";
export { unpackBuiltinProjectArchive } from "./unpack.ts";
