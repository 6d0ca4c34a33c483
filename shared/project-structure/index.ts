/** What the command-line tool tells of a project's structure. */
import { isRecord } from "@orvanta/shared/json";

/** Why a project could not be inspected, with the rules that it breaks and where; nothing for any other answer. */
export function readStructureError(structure: unknown): string | undefined {
  const diagnostics = isRecord(structure) ? structure.diagnostics : undefined;
  const error = isRecord(diagnostics) ? diagnostics.error : undefined;
  if (!isRecord(error) || typeof error.message !== "string") return undefined;
  const violations = isRecord(error.metadata) ? error.metadata.violations : undefined;
  const rules = (Array.isArray(violations) ? violations : []).filter(isRecord).map(describeRule);
  return [error.message, ...rules].join("\n");
}

function describeRule({ message, locations }: Record<string, unknown>): string {
  const place: unknown = Array.isArray(locations) ? locations[0] : undefined;
  return isRecord(place) ? `${place.file}:${place.line}: ${message}` : String(message);
}
