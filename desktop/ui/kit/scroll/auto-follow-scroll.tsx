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
  #lastOffset = 0;
  #frame = 0;
  #observers: { disconnect(): void }[] = [];

  /** The pane's `ref`. */
  readonly scrollRef = (pane: HTMLElement | null): void => {
    if (pane === this.#pane) return;
    cancelAnimationFrame(this.#frame);
    for (const observer of this.#observers.splice(0)) observer.disconnect();
    this.#pane = pane;
    if (!pane) return;
    this.#lastOffset = pane.scrollTop;
    this.resetAutoFollow();

    const follow = () => this.#scrollToEnd();
    const changes = new MutationObserver(follow);
    changes.observe(pane, { childList: true, characterData: true, subtree: true });
    // What stands beside the pane may take room from it, and what is drawn late grows, without any change within.
    const room = new ResizeObserver(follow);
    for (const element of [pane, ...pane.children]) room.observe(element);
    this.#observers = [changes, room];
  };

  /** The pane's `onScroll`. */
  readonly handleScroll = (): void => {
    if (!this.#pane) return;
    const { scrollTop, scrollHeight, clientHeight } = this.#pane;
    if (scrollHeight - scrollTop - clientHeight <= AT_END_PX) this.#setFollowing(true);
    else if (scrollTop < this.#lastOffset - 1) this.#setFollowing(false);
    this.#lastOffset = scrollTop;
  };

  /** For whoever places the pane themselves. */
  readonly pauseAutoFollow = (): void => {
    this.#setFollowing(false);
    cancelAnimationFrame(this.#frame);
    this.#lastOffset = this.#pane?.scrollTop ?? 0;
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
      this.#lastOffset = this.#pane.scrollTop;
    });
  }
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
