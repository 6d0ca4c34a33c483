import { isRecord, readNumber, readTrimmedString } from "@orvanta/shared/json";

interface AudioOutput {
  src: string;
  name: string;
  mimeType?: string;
  size?: number;
  durationMs?: number;
  format?: string;
}

const EMBEDDED_AUDIO = /^data:audio\/[a-z\d.+-]+;base64,[a-z\d+/=\s]+$/i;

/** A sound that can be played; nothing where its source could be something else. */
export function readAudioOutputContent(content: unknown): AudioOutput | undefined {
  if (!isRecord(content)) return undefined;
  const src = readTrimmedString(content.src);
  if (!src || !isSafeAudioSrc(src)) return undefined;
  return {
    src,
    name: readTrimmedString(content.name) ?? "audio",
    mimeType: readTrimmedString(content.mimeType),
    size: readNumber(content.size),
    durationMs: readNumber(content.durationMs),
    format: readTrimmedString(content.format),
  };
}

function isSafeAudioSrc(src: string): boolean {
  return EMBEDDED_AUDIO.test(src) || /^https?:$/.test(URL.parse(src)?.protocol ?? "");
}
