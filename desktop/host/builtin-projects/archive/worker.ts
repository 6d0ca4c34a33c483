/** A thread of its own: unpacking file by file is several times as fast so, and holds up nobody. */
import { workerData } from "node:worker_threads";
import { isGitPath } from "@orvanta/shared/project-files";
import { UnpackSync } from "tar";
import { assertBuiltinProjectLinksStayInside } from "./links.ts";
import { validateBuiltinProjectArchive } from "./listing.ts";
import { readBuiltinProjectArchive } from "./reading.ts";

const { archivePath, folder } = workerData as { archivePath: string; folder: string };

await validateBuiltinProjectArchive(archivePath);
const unpacker = new UnpackSync({
  cwd: folder,
  strict: true,
  preserveOwner: false,
  filter: (path) => !isGitPath(path),
});
await readBuiltinProjectArchive(archivePath, unpacker);
assertBuiltinProjectLinksStayInside(folder);
