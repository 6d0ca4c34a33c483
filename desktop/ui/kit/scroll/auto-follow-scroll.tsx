import { useState, type ReactNode } from "react";
import { joinClassNames } from "../theme/index.ts";
import styles from "./auto-follow-scroll.module.css";

/** So near to its end, a pane is at it. */
const AT_END_PX = 2;

/**
 * Keeps a pane at its end while its content grows, until the user scrolls up, and again when they are back.
 * However much changes, it scrolls once a frame.
 */
export function useAutoFollowScroll(): AutoFollowScroll {
  const [follower] = useState(() => new AutoFollowScroll());
  return follower;
}

class AutoFollowScroll {
  #pane: HTMLElement | null = null;
  #isFollowing = true;
  /** The edges of what the pane showed last, from the start of its content. */
  #lastSeen = { top: 0, bottom: 0 };
  #frame = 0;
  #observers: { disconnect(): void }[] = [];

  /** The pane's `ref`. */
  readonly scrollRef = (pane: HTMLElement | null): void => {
    if (pane === this.#pane) return;
    cancelAnimationFrame(this.#frame);
    for (const observer of this.#observers.splice(0)) observer.disconnect();
    this.#pane = pane;
    if (!pane) return;
    this.#lastSeen = readEdges(pane);
    this.resetAutoFollow();

    const follow = () => this.#scrollToEnd();
    const changes = new MutationObserver((records) => {
      // When something goes, the pane may move up to its new end, and more may come before the browser tells. To look
      // at every change would cost a layout each.
      const hasLess = records.some(({ removedNodes }) => removedNodes.length > 0);
      if (hasLess && isAtEnd(pane)) this.#lastSeen = readEdges(pane);
      follow();
    });
    changes.observe(pane, { childList: true, characterData: true, subtree: true });
    // What stands beside the pane may take room from it, and what is drawn late grows, without any change within.
    const room = new ResizeObserver(() => {
      // Content that turns out smaller than it was taken for moves the pane up, and more may come before it tells.
      this.#lastSeen = readEdges(pane);
      follow();
    });
    for (const element of [pane, ...pane.children]) room.observe(element);
    this.#observers = [changes, room];
  };

  /** The pane's `onScroll`. */
  readonly handleScroll = (): void => {
    if (!this.#pane) return;
    const { top, bottom } = readEdges(this.#pane);
    // A pane that gets or loses room at its end moves one edge, and the user both.
    const hasMovedUp = top < this.#lastSeen.top - 1 && bottom < this.#lastSeen.bottom - 1;
    if (isAtEnd(this.#pane)) this.#setFollowing(true);
    else if (hasMovedUp) this.#setFollowing(false);
    this.#lastSeen = { top, bottom };
  };

  /** For whoever places the pane themselves. */
  readonly pauseAutoFollow = (): void => {
    this.#setFollowing(false);
    cancelAnimationFrame(this.#frame);
    if (this.#pane) this.#lastSeen = readEdges(this.#pane);
  };

  /** Shows the end again, of another content for example. */
  readonly resetAutoFollow = (): void => {
    this.#setFollowing(true);
    this.#scrollToEnd();
  };

  /**
   * The browser moves a pane up when what stands above shrinks, so that what is in sight stays. At the end, that
   * would look as if the user had scrolled.
   */
  #setFollowing(isFollowing: boolean): void {
    this.#isFollowing = isFollowing;
    if (this.#pane) this.#pane.style.overflowAnchor = isFollowing ? "none" : "";
  }

  #scrollToEnd(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => {
      if (!this.#pane || !this.#isFollowing) return;
      this.#pane.scrollTop = this.#pane.scrollHeight;
      this.#lastSeen = readEdges(this.#pane);
    });
  }
}

function isAtEnd(pane: HTMLElement): boolean {
  return pane.scrollHeight - readEdges(pane).bottom <= AT_END_PX;
}

function readEdges({ scrollTop: top, clientHeight }: HTMLElement) {
  return { top, bottom: top + clientHeight };
}

interface AutoFollowScrollShellProps {
  className?: string;
  children: ReactNode;
}

export function AutoFollowScrollShell({ className, children }: AutoFollowScrollShellProps) {
  const { scrollRef, handleScroll } = useAutoFollowScroll();
  return (
    <div
      ref={scrollRef}
      data-slot="rwi-auto-follow-scroll"
      className={joinClassNames(styles.pane, className)}
      onScroll={handleScroll}
    >
      {children}
    </div>
  );
}
