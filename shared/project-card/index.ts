export {
  DEFAULT_PROJECT_CARD_ICON_COLOR,
  isProjectCardIconName,
  normalizeProjectCardColor as normalizeProjectCardBackgroundColor,
  normalizeProjectCardColor as normalizeProjectCardIconColor,
  normalizeProjectCardIconName,
  normalizeProjectCardIconUrl,
  normalizeProjectCardMetadata,
  PROJECT_CARD_ICON_NAMES,
  ProjectCardMetadataMigrationError,
  validateProjectCardMetadata,
  type ProjectCardMetadata,
} from "./card.ts";
export {
  generateProjectCardColorPair,
  getProjectCardColorContrastRatio,
  hslToHex,
  MIN_PROJECT_CARD_ICON_CONTRAST,
  type ProjectCardColorPair,
} from "./colors.ts";
export {
  readBestEffortProjectCardMetadata,
  readProjectCardMetadataFromPackageJson,
  writeProjectCardMetadataToPackageJson,
} from "./package-json.ts";
