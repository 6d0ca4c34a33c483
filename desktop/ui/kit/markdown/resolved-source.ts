import { useEffect, useState, type RefObject } from "react";
import type { MarkdownProps } from "./late-markdown.tsx";

/** "As written" is also what nobody resolves. */
type ResolvedSource = "as written" | "loading" | "failed" | { src: string };

/** So near to what the user sees, an image is looked for. */
const NEAR = "360px";

/** What an image shows, as whoever shows the text knows it. It is asked when the image comes near. */
export function useResolvedSource(
  source: string,
  resolve: MarkdownProps["resolveImageSrc"],
  anchor: RefObject<HTMLElement | null>,
): ResolvedSource {
  const [answer, setAnswer] = useState<{ source: string; resolved: ResolvedSource }>();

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
    // Another resolver looks for an image that is already there.
    if (anchor.current) observer.observe(anchor.current);
    else void look();
    return () => {
      isWanted = false;
      observer.disconnect();
      setAnswer(undefined);
    };
  }, [source, resolve, anchor]);

  if (!resolve) return "as written";
  return answer?.source === source ? answer.resolved : "loading";
}
