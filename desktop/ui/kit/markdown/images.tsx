import { ImageIcon, ImageOff } from "lucide-react";
import {
  createContext,
  use,
  useEffect,
  useMemo,
  useRef,
  useState,
  type MouseEvent,
  type ReactNode,
  type RefObject,
} from "react";
import { useTranslation } from "react-i18next";
import { ImagePreviewDialog } from "../pictures/index.ts";
import { Ring } from "../states/ring.tsx";
import { readEmbeddedImage, readRemoteImage } from "./addresses.ts";
import styles from "./images.module.css";
import type { MarkdownProps } from "./late-markdown.tsx";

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
      {children}
      {shown && <ImagePreviewDialog {...shown} onClose={() => show(undefined)} />}
    </ImagesContext>
  );
}

interface MarkdownImageProps {
  /** As the text has it. */
  source: string;
  alt: string;
}

export function MarkdownImage({ source, alt }: MarkdownImageProps) {
  const { t } = useTranslation();
  const { resolveImageSrc, imageLoadingMode, requested, request, show } = use(ImagesContext)!;
  const anchor = useRef<HTMLElement>(null);
  const title = alt.trim() || "Generated image";
  const isRequested = requested.has(source);
  const mayResolve = source !== "" && (isRequested || imageLoadingMode !== "manual");
  const resolved = useResolvedSource(source, mayResolve ? resolveImageSrc : undefined, anchor);

  const embedded = readEmbeddedImage(source);
  const remote = readRemoteImage(source);
  // An address tells its server of the reader, and whatever a model has written into it.
  const asksFirst = imageLoadingMode === "manual" || (remote && resolved === "as written");
  if (source && asksFirst && !isRequested) {
    const name = t("markdownImageLoad", { name: title });
    return (
      <button
        type="button"
        className={styles.request}
        title={name}
        aria-label={name}
        onClick={(event) => {
          event.preventDefault(); // The image may stand in a link.
          request(source);
        }}
      >
        <ImageIcon />
        <strong>{title}</strong>
        <span>{t("markdownImageClickToLoad")}</span>
        {remote && <span>{new URL(remote).host}</span>}
      </button>
    );
  }
  if (resolved === "loading" || resolved === "failed") {
    const isFailed = resolved === "failed";
    return (
      <span
        ref={anchor}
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
  const src = typeof resolved === "object" ? resolved.src : (embedded ?? remote);
  if (!src) return <img alt={alt} />;

  function onClick(event: MouseEvent): void {
    if (event.currentTarget.closest("a")) return; // The link leads on.
    show({ title, alt, src: src! });
  }
  const name = t("attachmentPreview", { name: title });
  return (
    <button type="button" className={styles.image} title={name} aria-label={name} onClick={onClick}>
      <img src={src} alt={alt} loading="lazy" />
    </button>
  );
}

type Resolved = "as written" | "loading" | "failed" | { src: string };

/** So near to what the user sees, an image is looked for. */
const NEAR = "360px";

function useResolvedSource(
  source: string,
  resolve: MarkdownProps["resolveImageSrc"],
  anchor: RefObject<HTMLElement | null>,
): Resolved {
  const [answer, setAnswer] = useState<{ source: string; resolved: Resolved }>();

  useEffect(() => {
    if (!resolve) return undefined;
    let isWanted = true;
    async function look(): Promise<void> {
      const address = await resolve!(source).catch(() => null);
      if (!isWanted) return;
      const resolved = address === null ? "failed" : address ? { src: address } : "as written";
      setAnswer({ source, resolved });
    }
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        void look();
      },
      { rootMargin: NEAR, scrollMargin: NEAR } as IntersectionObserverInit,
    );
    observer.observe(anchor.current!);
    return () => {
      isWanted = false;
      observer.disconnect();
      setAnswer(undefined);
    };
  }, [source, resolve, anchor]);

  if (!resolve) return "as written";
  return answer?.source === source ? answer.resolved : "loading";
}
