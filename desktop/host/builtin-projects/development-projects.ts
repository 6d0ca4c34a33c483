/** Built-in projects of somebody who works on them: each is run from its folder of sources. */
import { readFile } from "node:fs/promises";
import path from "node:path";
import { isRecord } from "@orvanta/shared/json";
import { registerBuiltinProjectFolder } from "../local-projects/index.ts";
import {
  BUILTIN_IDS,
  BUILTIN_PROJECTS,
  registrationOptions,
  type BuiltinProjectCatalogEntry,
} from "./catalog.ts";
import { describeFailure } from "./failures.ts";
import {
  createSourceState,
  type BuiltinProjectSource,
  type PreparedInstall,
} from "./project-source.ts";
import type { PublishedStates } from "./published-states.ts";
import { readDependency } from "./release-index.ts";
import type { BuiltinProjectDependency, BuiltinProjectId, BuiltinProjectState } from "./types.ts";
import { isStableBuiltinVersion } from "./versions.ts";

interface DevelopmentMetadata {
  version: string;
  dependencies: BuiltinProjectDependency[];
}

export class DevelopmentProjects implements BuiltinProjectSource {
  readonly #sourceRoot: string;
  readonly #states: PublishedStates;
  /**
   * The last valid reading of each `package.json`. An entry is missing until its folder has been
   * read successfully once.
   */
  readonly #metadata = new Map<BuiltinProjectId, DevelopmentMetadata>();

  constructor(sourceRoot: string, states: PublishedStates) {
    this.#sourceRoot = sourceRoot;
    this.#states = states;
  }

  async initialize(): Promise<void> {
    for (const entry of BUILTIN_PROJECTS) {
      // Caught for each entry, so that one broken folder is published as a failure while the
      // others are still registered.
      try {
        await this.#register(entry);
      } catch (error) {
        const failure = describeFailure(error, "builtinSourceLoadFailedDetails");
        this.#states.publishState(this.createProjectState(entry, failure));
      }
    }
  }

  createProjectState(
    entry: BuiltinProjectCatalogEntry,
    fields: Pick<BuiltinProjectState, "status"> & Partial<BuiltinProjectState>,
  ): BuiltinProjectState {
    return createSourceState(entry, "development", this.#metadata.get(entry.id), fields);
  }

  async compute(entry: BuiltinProjectCatalogEntry): Promise<BuiltinProjectState> {
    // The version comes from memory, not from the disk. "0.0.0" stands in while no valid
    // `package.json` has been read.
    const installedVersion = this.#metadata.get(entry.id)?.version ?? "0.0.0";
    return this.createProjectState(entry, { status: "available", installedVersion, progress: 100 });
  }

  async refresh(): Promise<void> {} // The folders are read whenever they are used.

  async prepareInstall(entry: BuiltinProjectCatalogEntry): Promise<PreparedInstall> {
    // Read afresh, so a dependency that was just added to `package.json` counts for this install.
    // A broken file is rejected here, before `install` can be called.
    const { dependencies } = await this.#readDevelopmentProjectMetadata(entry.id);
    return { dependencies, install: () => this.#register(entry) };
  }

  async readUsableVersion(entry: BuiltinProjectCatalogEntry): Promise<string | undefined> {
    // Asks the states instead of `compute`, which answers "available" for whatever entry it is
    // given.
    const { status, installedVersion } = await this.#states.readBuiltinProjectState(entry);
    return status === "available" ? installedVersion : undefined;
  }

  /** Registers the folder again, with what it says now. */
  async #register(entry: BuiltinProjectCatalogEntry): Promise<BuiltinProjectState> {
    // Has to come first: `compute` below takes the version from what this stores, and a broken
    // `package.json` stops here before the registry is touched.
    await this.#readDevelopmentProjectMetadata(entry.id);
    const folder = this.#bundledSourcePath(entry.id);
    const { project } = await registerBuiltinProjectFolder(folder, registrationOptions(entry));
    // The name that the registry gives back replaces the one from the catalog.
    return this.#states.publishState({ ...(await this.compute(entry)), name: project.name });
  }

  findDownload(): undefined {}

  /** Nobody's sources are deleted. */
  async remove(entry: BuiltinProjectCatalogEntry): Promise<boolean> {
    // The folder is registered again and its state published, so the project remains usable.
    // `false` says that nothing was removed.
    await this.#register(entry);
    return false;
  }

  async findRoot({ id }: BuiltinProjectCatalogEntry): Promise<string> {
    // Gives the path without looking whether the folder exists. In this mode
    // `resolveBuiltinProjectRuntimeEnv` therefore never reaches its "not installed" error.
    return this.#bundledSourcePath(id);
  }

  #bundledSourcePath(id: BuiltinProjectId): string {
    // For the id "codex" this is the folder `build-in-codex` under the source root.
    return path.join(this.#sourceRoot, `build-in-${id}`);
  }

  async #readDevelopmentProjectMetadata(id: BuiltinProjectId): Promise<DevelopmentMetadata> {
    const file = path.join(this.#bundledSourcePath(id), "package.json");
    const packageJson: unknown = JSON.parse(await readFile(file, "utf8"));
    // JSON that is not an object, such as a list or `null`, gives an undefined version and so goes
    // to the check below instead of failing on the destructuring.
    const { version, orvanta } = isRecord(packageJson) ? packageJson : {};
    if (!isStableBuiltinVersion(version)) {
      throw new Error(`Built-in project ${id} has an invalid package version.`);
    }
    const release = isRecord(orvanta) ? orvanta.builtinRelease : undefined;
    // The list must be there, but it may be empty: a project without dependencies has to say so.
    if (!isRecord(release) || !Array.isArray(release.dependencies)) {
      throw new Error(`Built-in project ${id} has no release dependency metadata.`);
    }
    const dependencies = release.dependencies.map((dependency) => {
      // One entry that cannot be read rejects the whole file, so an install never goes ahead with
      // part of its dependencies.
      const found = readDependency(dependency, BUILTIN_IDS);
      if (found) return found;
      throw new Error(`Built-in project ${id} has invalid release dependency metadata.`);
    });
    const metadata = { version, dependencies };
    // Stored only after every check has passed. A failed reading leaves the earlier version and
    // dependencies in place.
    this.#metadata.set(id, metadata);
    return metadata;
  }
}
