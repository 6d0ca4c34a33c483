/** The card's place in a project's `package.json`: `orvanta.projectCard`, in older projects `orvanta.appCard`. */
import { isRecord } from "@orvanta/shared/json";
import type { WorkflowProjectType } from "@orvanta/shared/project-types";
import {
  normalizeProjectCardMetadata,
  ProjectCardMetadataMigrationError,
  validateProjectCardMetadata,
  type ProjectCardMetadata,
} from "./card.ts";

/** Fails only for a card that still has the removed field `kind`. */
export function readProjectCardMetadataFromPackageJson(
  packageJson: unknown,
  projectType: WorkflowProjectType,
): ProjectCardMetadata {
  const card = readStoredCard(packageJson);
  if (isRecord(card) && Object.hasOwn(card, "kind")) throw new ProjectCardMetadataMigrationError();
  return normalizeProjectCardMetadata(card, projectType);
}

/** For listings: a project never fails on its card. */
export function readBestEffortProjectCardMetadata(
  packageJson: unknown,
  projectType: WorkflowProjectType,
): ProjectCardMetadata {
  return normalizeProjectCardMetadata(readStoredCard(packageJson), projectType);
}

export function writeProjectCardMetadataToPackageJson(
  packageJson: Record<string, unknown>,
  card: unknown,
): Record<string, unknown> {
  const projectCard = validateProjectCardMetadata(card);
  return { ...packageJson, orvanta: { ...readSection(packageJson), projectCard } };
}

function readStoredCard(packageJson: unknown): unknown {
  const { projectCard, appCard } = readSection(packageJson);
  return projectCard ?? appCard;
}

function readSection(packageJson: unknown): Record<string, unknown> {
  return isRecord(packageJson) && isRecord(packageJson.orvanta) ? packageJson.orvanta : {};
}
