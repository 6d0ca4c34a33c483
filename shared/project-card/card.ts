import { isRecord } from "@orvanta/shared/json";
import {
  getWorkflowProjectTypeDefinition,
  type WorkflowProjectType,
} from "@orvanta/shared/project-types";

/** Names that a card can hold; "sparkles" is an older one that is read as "workflow". */
export const PROJECT_CARD_ICON_NAMES = [
  "workflow",
  "message-circle",
  "bot",
  "sparkles",
  "code",
  "git-branch",
  "boxes",
  "zap",
  "database",
  "file-text",
  "cpu",
  "brain",
] as const;

type ProjectCardIconName = (typeof PROJECT_CARD_ICON_NAMES)[number];

export const DEFAULT_PROJECT_CARD_ICON_COLOR = "#ffffff";

/** The badge that stands for a project wherever it is named. */
export interface ProjectCardMetadata {
  icon: Exclude<ProjectCardIconName, "sparkles">;
  /** An http or https address of an image that is shown in place of the icon. */
  iconUrl?: string;
  /** "#" and six lower-case hexadecimal digits, as the background colour. */
  iconColor: string;
  iconBackgroundColor: string;
}

export function isProjectCardIconName(value: unknown): value is ProjectCardIconName {
  return (PROJECT_CARD_ICON_NAMES as readonly unknown[]).includes(value);
}

export function normalizeProjectCardIconName(
  value: unknown,
): ProjectCardMetadata["icon"] | undefined {
  if (!isProjectCardIconName(value)) return undefined;
  return value === "sparkles" ? "workflow" : value;
}

export function normalizeProjectCardIconUrl(value: unknown): string | undefined {
  const url = typeof value === "string" ? URL.parse(value.trim()) : null;
  return url && ["http:", "https:"].includes(url.protocol) ? url.href : undefined;
}

export function normalizeProjectCardColor(value: unknown): string | undefined {
  const color = typeof value === "string" ? value.trim() : "";
  return /^#[0-9a-f]{6}$/i.test(color) ? color.toLowerCase() : undefined;
}

/** Reads whatever a project holds; what cannot be used takes the default of the project's type. */
export function normalizeProjectCardMetadata(
  value: unknown,
  projectType: WorkflowProjectType,
): ProjectCardMetadata {
  const card = isRecord(value) ? value : {};
  const defaults = getWorkflowProjectTypeDefinition(projectType);
  return createCard({
    icon: normalizeProjectCardIconName(card.icon) ?? defaults.defaultIcon,
    iconUrl: normalizeProjectCardIconUrl(card.iconUrl),
    iconColor: normalizeProjectCardColor(card.iconColor) ?? DEFAULT_PROJECT_CARD_ICON_COLOR,
    iconBackgroundColor:
      normalizeProjectCardColor(card.iconBackgroundColor) ?? defaults.defaultIconBackgroundColor,
  });
}

/** Checks a card that a user saves. */
export function validateProjectCardMetadata(value: unknown): ProjectCardMetadata {
  if (!isRecord(value)) throw new Error("Project card metadata must be an object.");
  if (Object.hasOwn(value, "kind")) throw new ProjectCardMetadataMigrationError();

  const icon = normalizeProjectCardIconName(value.icon);
  if (!icon) throw new Error("Project card icon is invalid.");

  const iconUrl = normalizeProjectCardIconUrl(value.iconUrl);
  if (!iconUrl && typeof value.iconUrl === "string" && value.iconUrl.trim() !== "") {
    throw new Error("Project icon URL must use http:// or https://.");
  }
  const { iconColor: givenColor = DEFAULT_PROJECT_CARD_ICON_COLOR } = value;
  const iconColor = normalizeProjectCardColor(givenColor);
  if (!iconColor) throw new Error("Project icon color must be a #RRGGBB value.");

  const iconBackgroundColor = normalizeProjectCardColor(value.iconBackgroundColor);
  if (!iconBackgroundColor) {
    throw new Error("Project icon background color must be a #RRGGBB value.");
  }
  return createCard({ icon, iconUrl, iconColor, iconBackgroundColor });
}

/** The members in the order of `package.json`, and no address where there is none. */
function createCard({
  icon,
  iconUrl,
  iconColor,
  iconBackgroundColor,
}: ProjectCardMetadata): ProjectCardMetadata {
  return { icon, iconColor, iconBackgroundColor, ...(iconUrl && { iconUrl }) };
}

/** A card of an older project, which told the project's type in a field `kind`. */
export class ProjectCardMetadataMigrationError extends Error {
  override readonly name = "ProjectCardMetadataMigrationError";

  constructor() {
    super(
      "orvanta.projectCard.kind was removed. Declare executor.projectType for executable projects " +
        'or orvanta.projectType: "kanban" for Kanban projects instead.',
    );
  }
}
