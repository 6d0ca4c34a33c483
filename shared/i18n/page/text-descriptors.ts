/*
 * Picks checked title and content descriptors out of an untyped value, with undefined when neither
 * is usable.
 */
import { isRecord } from "../../json/index.ts";
import { isOrvantaI18nDescriptor, type OrvantaI18nDescriptor } from "../index.ts";

interface OrvantaI18nTextDescriptors {
  title?: OrvantaI18nDescriptor;
  content?: OrvantaI18nDescriptor;
}

/** What to show in place of an output item's own title and content. */
export function readOrvantaI18nTextDescriptors(
  item: unknown,
): OrvantaI18nTextDescriptors | undefined {
  if (!isRecord(item)) return undefined;
  const inMetadata = isRecord(item.metadata) ? item.metadata.orvantaI18n : undefined;
  // One record is taken whole: even an empty one on the item hides the metadata, with no fallback
  // per field.
  const texts = isRecord(item.orvantaI18n) ? item.orvantaI18n : inMetadata;
  if (!isRecord(texts)) return undefined;
  const title = isOrvantaI18nDescriptor(texts.title) ? texts.title : undefined;
  const content = isOrvantaI18nDescriptor(texts.content) ? texts.content : undefined;
  // One valid descriptor is enough; the other stays undefined.
  return title || content ? { title, content } : undefined;
}
