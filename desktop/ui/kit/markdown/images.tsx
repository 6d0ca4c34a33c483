import { ImageIcon, ImageOff } from "lucide-react";
import {
  createContext,
  use,
  useMemo,
  useRef,
  useState,
  type MouseEvent,
  type ReactNode,
  type Ref,
} from "react";
import { useTranslation } from "react-i18next";
import { ImagePreviewDialog } from "../pictures/index.ts";
import { Ring } from "../ring/index.ts";
import { readEmbeddedImage, readRemoteImage } from "./addresses.ts";
import styles from "./images.module.css";
import type { MarkdownProps } from "./late-markdown.tsx";
import { useResolvedSource } from "./resolved-source.ts";

interface Picture {
  title: string;
  alt: string;
  src: string;
}

interface ImagesContextValue extends Omit<MarkdownProps, "content"> {
  /** The addresses that the user has clicked. They stay while the text grows. */
  requested: ReadonlySet<string>;
  request(source: string): void;
  show(picture: Picture): void;
}

const ImagesContext = createContext<ImagesContextValue | null>(null);

/** Holds what the images of one text have in common. */
export function MarkdownImages(props: Omit<MarkdownProps, "content"> & { children: ReactNode }) {
  const { resolveImageSrc, imageLoadingMode, children } = props;
  const [requested, setRequested] = useState<ReadonlySet<string>>(new Set());
  const [shown, show] = useState<Picture>();
  const images = useMemo(
    () => ({
      resolveImageSrc,
      imageLoadingMode,
      requested,
      request: (source: string) => setRequested((known) => new Set(known).add(source)),
      show,
    }),
    [resolveImageSrc, imageLoadingMode, requested],
  );
  return (
    <ImagesContext value={images}>
      {/* The dialog is no entry of whatever the text stands in. */}
      <div>
        {children}
        {shown && <ImagePreviewDialog {...shown} onClose={() => show(undefined)} />}
      </div>
    </ImagesContext>
  );
}

interface MarkdownImageProps {
  /** As the text has it. */
  source: string;
  alt: string;
}

export function MarkdownImage({ source, alt }: MarkdownImageProps) {
  const { resolveImageSrc, imageLoadingMode, requested, request, show } = use(ImagesContext)!;
  const anchor = useRef<HTMLElement>(null);
  const isRequested = requested.has(source);
  const mayResolve = source !== "" && (isRequested || imageLoadingMode !== "manual");
  const resolved = useResolvedSource(source, mayResolve ? resolveImageSrc : undefined, anchor);

  const title = alt.trim() || "Generated image";
  const remote = readRemoteImage(source);
  // An address tells its server of the reader, and whatever a model has written into it.
  const asksFirst = imageLoadingMode === "manual" || (remote && resolved === "as written");
  if (source && asksFirst && !isRequested) {
    const host = remote && new URL(remote).host;
    return <ImageRequest title={title} host={host} onRequest={() => request(source)} />;
  }
  if (resolved === "loading" || resolved === "failed") {
    return <MissingImage ref={anchor} title={title} isFailed={resolved === "failed"} />;
  }
  const src = typeof resolved === "object" ? resolved.src : (readEmbeddedImage(source) ?? remote);
  if (!src) return <img alt={alt} />;
  return <ShownImage title={title} src={src} alt={alt} onShow={() => show({ title, src, alt })} />;
}

interface ImageRequestProps {
  title: string;
  /** Who will know that somebody reads this. */
  host?: string;
  onRequest(): void;
}

function ImageRequest({ title, host, onRequest }: ImageRequestProps) {
  const { t } = useTranslation();
  const name = t("markdownImageLoad", { name: title });
  function onClick(event: MouseEvent): void {
    event.preventDefault(); // It may stand in a link.
    onRequest();
  }
  return (
    <button
      type="button"
      className={styles.request}
      title={name}
      aria-label={name}
      onClick={onClick}
    >
      <ImageIcon />
      <strong>{title}</strong>
      <span>{t("markdownImageClickToLoad")}</span>
      {host && <span>{host}</span>}
    </button>
  );
}

interface MissingImageProps {
  ref: Ref<HTMLElement>;
  title: string;
  isFailed: boolean;
}

function MissingImage({ ref, title, isFailed }: MissingImageProps) {
  const { t } = useTranslation();
  return (
    <span
      ref={ref}
      role="status"
      className={styles.placeholder}
      data-tone={isFailed ? "danger" : undefined}
      aria-label={t(isFailed ? "markdownImageUnavailableName" : "markdownImageLoadingName", {
        name: title,
      })}
    >
      {isFailed ? <ImageOff /> : <Ring />}
      {t(isFailed ? "markdownImageUnavailable" : "markdownImageLoading")}
    </span>
  );
}

function ShownImage({ title, src, alt, onShow }: Picture & { onShow(): void }) {
  const { t } = useTranslation();
  const name = t("attachmentPreview", { name: title });
  function onClick(event: MouseEvent): void {
    // In a link, it is the link that is pressed.
    if (!event.currentTarget.closest("a")) onShow();
  }
  return (
    <button type="button" className={styles.image} title={name} aria-label={name} onClick={onClick}>
      <img src={src} alt={alt} loading="lazy" />
    </button>
  );
}
