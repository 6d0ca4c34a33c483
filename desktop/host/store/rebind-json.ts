import { isRecord, looksLikeJson, tryParseJson, type JsonValue } from "@orvanta/shared/json";
import { isFileReference } from "./file-references.ts";

/**
 * Moves the managed files that a JSON value refers to from one workflow to another, also those in texts
 * that hold JSON. Such texts lose their blanks; they are written anew only when a reference in them
 * changes, because numbers and members that JavaScript can't hold would be lost. A value in which nothing
 * changes is answered itself.
 */
export function rebindManagedFileWorkflowIdsInJson(
  value: JsonValue,
  previousId: string,
  nextId: string,
): JsonValue {
  let moved = 0;

  const rebind = (current: JsonValue): JsonValue => {
    if (typeof current === "string") return looksLikeJson(current) ? rebindText(current) : current;
    if (Array.isArray(current)) {
      const elements = current.map(rebind);
      return elements.some((element, index) => element !== current[index]) ? elements : current;
    }
    if (!isRecord(current)) return current;

    const members = Object.entries(current).map(([key, member]) => [key, rebind(member)] as const);
    const hasChanged = members.some(([key, member]) => member !== current[key]);
    const record = hasChanged ? Object.fromEntries(members) : current;
    if (!isFileReference(record) || record.workflowId !== previousId) return record;
    moved += 1;
    return { ...record, workflowId: nextId };
  };

  const rebindText = (text: string): string => {
    const content = tryParseJson(text);
    if (content === undefined) return text;
    const movedBefore = moved;
    const rebound = rebind(content as JsonValue);
    return moved > movedBefore ? JSON.stringify(rebound) : removeBlanksOutsideStrings(text);
  };

  return rebind(value);
}

function removeBlanksOutsideStrings(json: string): string {
  let isInString = false;
  return json.replace(/\\.|"|\s+/g, (token) => {
    if (token === '"') isInString = !isInString;
    return isInString || token === '"' ? token : "";
  });
}
