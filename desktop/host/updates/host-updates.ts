import type { DesktopShell } from "../../shell/index.ts";
import type { DesktopConfig } from "../configuration/index.ts";
import type { DesktopBuildInfo } from "../runtime-paths/index.ts";
import type { UpdateController } from "./controller.ts";
import type { UpdateSettings } from "./create-controller.ts";
import type { DesktopUpdateState } from "./types.ts";

const AUTO_CHECK_DELAY_MS = 2500;

/** What updates need of the application that they replace. */
export interface UpdateHost {
  readonly options: {
    shell: Pick<DesktopShell, "directories" | "prepareReplacement">;
    buildInfo: DesktopBuildInfo;
    config: DesktopConfig;
    isPackaged: boolean;
    appPath: string;
    userDataDirectory: string;
    updates?: UpdateSettings;
  };
  /** Tells the page. */
  send(event: "onDesktopUpdateStateChanged", payload: DesktopUpdateState): void;
  readonly quitRequest: { make(lastStep: () => void): void };
}

/** The updates of the application. No start waits for them: they are loaded when a page asks. */
export class HostUpdates {
  readonly #host: UpdateHost;
  #controller: Promise<UpdateController> | undefined;
  #autoCheck: NodeJS.Timeout | undefined;

  constructor(host: UpdateHost) {
    this.#host = host;
  }

  getController(): Promise<UpdateController> {
    return (this.#controller ??= this.#createController());
  }

  /** The one check that happens by itself. */
  startAutoCheck(): void {
    this.#autoCheck = setTimeout(() => {
      this.getController()
        .then((controller) => controller.checkForUpdates("startup"))
        .catch((error: unknown) => console.warn("[desktop-updates] startup failed.", error));
    }, AUTO_CHECK_DELAY_MS);
  }

  stop(): void {
    clearTimeout(this.#autoCheck);
  }

  async #createController(): Promise<UpdateController> {
    const { createUpdateController } = await import("./create-controller.ts");
    const host = this.#host;
    const { shell, buildInfo, config, isPackaged, appPath, userDataDirectory } = host.options;
    const surroundings = {
      version: buildInfo.desktopVersion,
      isPackaged,
      channel: config.releaseChannel,
      appPath,
      userDataDirectory,
      homeDirectory: shell.directories.home,
      install: (packageFile: string) => this.#install(packageFile),
      onChange: (state: DesktopUpdateState) => host.send("onDesktopUpdateStateChanged", state),
    };
    return createUpdateController(surroundings, host.options.updates);
  }

  /** Settles when the user has been asked to quit; the package takes the application's place after that. */
  async #install(packageFile: string): Promise<void> {
    const { installReadiness } = (await this.getController()).getState();
    const { appPath: application = process.execPath } = installReadiness;
    const { shell } = this.#host.options;
    this.#host.quitRequest.make(await shell.prepareReplacement({ application, packageFile }));
  }
}
