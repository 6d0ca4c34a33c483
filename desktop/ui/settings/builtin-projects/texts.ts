/** What the panel says of a built-in project. */
import {
  readOrvantaI18nDescriptor,
  translateDesktop,
  translateOrvantaI18nDescriptor,
  type MessageKey,
} from "@orvanta/shared/i18n";
import type { BuiltinProjectState } from "../../../host/bridge/index.ts";

/**
 * One project has a translated name; the others keep the name that the host gives.
 */
export function builtinProjectDisplayName({ id, name }: BuiltinProjectState): string {
  return id === "developer-assistant" ? translateDesktop("developerAssistantLabel") : name;
}

/** The host names projects as they are called in its catalog; here they are named as in the list. */
export function renameProjects(failure: unknown, projects: BuiltinProjectState[]): unknown {
  // A failure that carries no descriptor is handed back untouched, so callers can pass whatever
  // was thrown.
  const descriptor = readOrvantaI18nDescriptor(failure);
  const values = Object.entries(descriptor?.values ?? {}).map(([key, value]) => {
    // Values are matched by the project's whole name, whatever their key. Those that match no
    // project, such as a version or a number, stay as they are.
    const project = projects.find(({ name }) => name === value);
    return [key, project ? builtinProjectDisplayName(project) : value];
  });
  return descriptor ? { ...descriptor, values: Object.fromEntries(values) } : failure;
}

/** The names of the projects that one needs; nothing when it stands alone. */
export function builtinDependenciesLabel(
  { dependencies }: BuiltinProjectState,
  projects: BuiltinProjectState[],
): string | undefined {
  if (dependencies.length === 0) return undefined;
  const names = dependencies.map((id) => {
    // An id that isn't in the list is shown as it stands, so a dependency is never silently
    // dropped.
    const project = projects.find((other) => other.id === id);
    return project ? builtinProjectDisplayName(project) : id;
  });
  return translateDesktop("builtinDependencies", {
    dependencies: names.join(translateDesktop("listSeparator")),
  });
}

/**
 * The descriptor goes first; the host's plain error, or else the general text, goes along as the
 * fallback.
 */
export function builtinProjectErrorLabel({ errorI18n, error }: BuiltinProjectState): string {
  return translateOrvantaI18nDescriptor(errorI18n, error ?? translateDesktop("installationFailed"));
}

export function builtinStatusLabel(project: BuiltinProjectState): string {
  const { status, source, version, installedVersion } = project;
  // The installed version wins over the one on offer: with installedVersion "1.2.0" and version
  // "1.3.0" the label tells 1.2.0. Only where none is known does version stand in.
  const installed = { version: installedVersion ?? version };
  switch (status) {
    case "available":
      return source === "development"
        ? translateDesktop("devSourceLoaded", { version })
        : translateDesktop("installedVersion", installed);
    case "available_offline":
      return translateDesktop("installedVersionOffline", installed);
    case "update_available":
      // Names both versions where the old one is known, otherwise just the new one.
      return installedVersion
        ? translateDesktop("updateAvailableFrom", { installedVersion, version })
        : translateDesktop("updateAvailable", { version });
    case "failed":
      return builtinProjectErrorLabel(project);
    case "not_installed":
      return builtinNotInstalledLabel(project);
    default:
      // Only the statuses in WORK_LABELS are left here. A new status without a case or an entry
      // there is caught by the type check.
      return translateDesktop(WORK_LABELS[status]);
  }
}

/** With the version that could be installed, where it is known. */
export function builtinNotInstalledLabel({ version }: BuiltinProjectState): string {
  // "0.0.0" counts as no known version. The message is then filled with an empty text, and
  // trimming removes the blank that this can leave at its end.
  return translateDesktop("notInstalled", { version: version === "0.0.0" ? "" : version }).trim();
}

const WORK_LABELS = {
  checking: "checkingBuiltinUpdates",
  downloading: "downloadingStatus",
  paused: "downloadPausedStatus",
  installing: "installingStatus",
} as const satisfies Partial<Record<BuiltinProjectState["status"], MessageKey<"desktop">>>;

/** On the button of a project that is being installed; `name` says more to those who can't see it. */
export function builtinBusyStage({ status, progress }: BuiltinProjectState): {
  label: string;
  name: string;
} {
  // Any other status can get here while an install request is pending, and then takes the general
  // installing text.
  const isNamed = status === "checking" || status === "installing";
  const label = translateDesktop(isNamed ? WORK_LABELS[status] : "builtinInstalling");
  // Checking has no share to tell, so a progress left in the state is ignored and both texts are
  // the same.
  if (progress === undefined || status === "checking") return { label, name: label };
  const name = translateDesktop("installingStatusProgress", { progress: clampProgress(progress) });
  return { label, name };
}

/**
 * Rounds first, then limits: 99.6 gives 100, 140 gives 100, -3 gives 0, and a missing value gives
 * 0.
 */
export function clampProgress(progress = 0): number {
  return Math.min(100, Math.max(0, Math.round(progress)));
}
