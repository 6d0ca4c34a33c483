/*
 * Draws an audio output as a player with a line of facts below it, or as formatted text when the
 * content can't be read as audio. A source that isn't a data: address first gets a button naming
 * its host, because the audio element asks for metadata as soon as it is mounted.
 */
import { Volume2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../kit/controls/index.ts";
import { MetaLine } from "../../../kit/lists/index.ts";
import { Well } from "../../../kit/sheets/index.ts";
import { formatOutputText, readAudioOutputContent } from "../../../model/output/index.ts";
import { formatFileSize } from "../../../model/params/index.ts";
import styles from "./items.module.css";
import { formatTimerDuration } from "./timer-duration.ts";

export function AudioOutputContent({ content }: { content: unknown }) {
  const { t } = useTranslation();
  // Holds the address that was agreed to and not a mere yes: when the content changes to another
  // src, the comparison below fails and the button asks again.
  const [requested, setRequested] = useState<string>();
  const audio = readAudioOutputContent(content);
  if (!audio) return <Well>{formatOutputText(content)}</Well>;

  const { src, name, mimeType, size, durationMs, format } = audio;
  // An address tells its server of the listener, and whatever a model has written into it.
  const asksFirst = !src.startsWith("data:") && requested !== src;
  return (
    <div className={styles.audio}>
      {asksFirst ? (
        <Button title={src} onClick={() => setRequested(src)}>
          <Volume2 />
          {t("markdownImageLoad", { name: new URL(src).host })}
        </Button>
      ) : (
        <audio controls preload="metadata" src={src}>
          {t("audioPlaybackUnsupported")}
        </audio>
      )}
      <MetaLine className={styles.note}>
        <span title={name}>{name}</span>
        {mimeType && <span>{mimeType}</span>}
        {size !== undefined && <span>{formatFileSize(size)}</span>}
        {durationMs !== undefined && <span>{formatTimerDuration(durationMs)}</span>}
        {format && <span>{format}</span>}
      </MetaLine>
    </div>
  );
}
