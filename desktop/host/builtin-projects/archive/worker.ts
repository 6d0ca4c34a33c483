/** A thread of its own: unpacking file by file is several times as fast so, and holds up nobody. */
import { workerData } from "node:worker_threads";
import { extract } from "tar";
import { validateBuiltinProjectArchive } from "./listing.ts";

const { archivePath, folder } = workerData as { archivePath: string; folder: string };

validateBuiltinProjectArchive(archivePath);
extract({
  file: archivePath,
  cwd: folder,
  sync: true,
  strict: true,
  preserveOwner: false,
  maxReadSize: 1024 ** 2,
});
