/*
 * Builds the script that installs window.orvantaDesktop in a page. createPreload turns
 * installDesktopBridge into text and appends its settings as JSON; the shell calls the result with
 * a port. From then on an operation goes through port.call, and its answer passes one of three
 * unwrappers, which return the value or throw the error it stands for. Events go to port.listen.
 */
import type { ShellPagePort } from "../../shell/index.ts";
import type { DesktopBridge } from "./contract.ts";
import { FAILURE_CONVENTIONS, type FailureConvention } from "./failure-conventions.ts";

const SYSTEM_LANGUAGES_ARGUMENT = "--orvanta-system-languages=";

/** Tells the page the languages that the user's system prefers. */
export function createSystemLanguagesArgument(languages: readonly string[]): string {
  // Encoding keeps quotes, spaces and letters beyond ASCII out of the command line;
  // readSystemLanguages undoes both steps in reverse order.
  return SYSTEM_LANGUAGES_ARGUMENT + encodeURIComponent(JSON.stringify(languages));
}

interface PreloadSettings {
  operations: string[];
  events: string[];
  conventions: Record<string, FailureConvention>;
  languagesArgument: string;
  platform: NodeJS.Platform;
}

/**
 * Puts the bridge object into the page.
 *
 * Its source runs in the page before the page's own code, so it uses nothing from outside itself.
 */
function installDesktopBridge(port: ShellPagePort, settings: PreloadSettings): void {
  const isRecord = (value: unknown): value is Record<string, any> =>
    typeof value === "object" && value !== null && !Array.isArray(value);
  const isFilledText = (value: unknown) => typeof value === "string" && value.trim() !== "";

  function readSystemLanguages(): string[] {
    const prefix = settings.languagesArgument;
    const argument = port.startArguments.find((text) => text.startsWith(prefix));
    try {
      // Text that can't be decoded or parsed ends in an empty list, so a bad argument doesn't keep
      // the bridge from being installed.
      const list: unknown = JSON.parse(decodeURIComponent(argument?.slice(prefix.length) ?? ""));
      return Array.isArray(list) ? list.filter(isFilledText) : [];
    } catch {
      return [];
    }
  }

  function hasDescriptor(error: Record<string, any>): boolean {
    const descriptor = error["orvantaI18n"];
    return (
      isRecord(descriptor) &&
      isFilledText(descriptor["namespace"]) &&
      isFilledText(descriptor["key"]) &&
      (descriptor["values"] === undefined || isRecord(descriptor["values"]))
    );
  }

  function createLocalizedError({ message, orvantaI18n }: Record<string, any>): Error {
    // Without a descriptor Object.assign gets undefined, which adds nothing to the error.
    const error = Object.assign(new Error(message), orvantaI18n && { orvantaI18n });
    error.name = "OrvantaLocalizedError";
    return error;
  }

  /** The answer itself, or the failure that it stands for. */
  const unwrap: Record<FailureConvention, (answer: any) => unknown> = {
    localized(answer) {
      // An ordinary answer may be of any shape, so it counts as a failure only if the mark, the
      // message and the descriptor are all there. Anything less is returned to the page as it
      // came.
      const isFailure =
        isRecord(answer) &&
        answer["orvantaI18nIpcFailure"] === true &&
        isRecord(answer["error"]) &&
        typeof answer["error"]["message"] === "string" &&
        hasDescriptor(answer["error"]);
      if (isFailure) throw createLocalizedError(answer["error"]);
      return answer;
    },
    schedule(answer) {
      if (!answer.ok) throw createLocalizedError(answer.error);
      return answer.value;
    },
    kanban(answer) {
      // A missing answer counts as a failure too, and gets the default message and code.
      if (answer?.ok) return answer.value;
      const { message = "Kanban bridge request failed.", code = "KANBAN_BRIDGE_ERROR" } =
        answer?.error ?? {};
      throw Object.assign(new Error(message), { code });
    },
  };

  // On linux, for example, desktopPlatform is null while platform is still "linux".
  const platforms: Record<string, string> = { darwin: "macos", win32: "windows" };
  const bridge: Record<string, unknown> = {
    systemLanguages: readSystemLanguages(),
    desktopPlatform: platforms[settings.platform] ?? null,
    platform: settings.platform,
    moveWindowBy: (x: number, y: number) => port.send("moveWindowBy", [{ x, y }]),
  };
  for (const name of settings.operations) {
    // Chosen once at installation; an operation that has no convention on record is read as
    // "localized".
    const read = unwrap[settings.conventions[name] ?? "localized"];
    bridge[name] = async (...args: unknown[]) => read(await port.call(name, args));
  }
  for (const name of settings.events) {
    bridge[name] = (callback: (payload: unknown) => void) => port.listen(name, callback);
  }
  // The property can't be reassigned and the object is frozen, so page code can't swap an
  // operation later.
  Object.defineProperty(window, "orvantaDesktop", { value: Object.freeze(bridge) });
}

/** The script that gives the page a `DesktopBridge` with these operations and events. */
export function createPreload(names: {
  operations: string[];
  events: string[];
  platform: NodeJS.Platform;
}): string {
  const settings: PreloadSettings = {
    ...names,
    conventions: FAILURE_CONVENTIONS as Record<string, FailureConvention>,
    languagesArgument: SYSTEM_LANGUAGES_ARGUMENT,
  };
  // Only the function's text reaches the page, not the scope of this module. Whatever it needs
  // from here has to travel in the settings and survive JSON.
  return `(port) => (${installDesktopBridge.toString()})(port, ${JSON.stringify(settings)})`;
}

declare global {
  interface Window {
    readonly orvantaDesktop: DesktopBridge;
  }
}
