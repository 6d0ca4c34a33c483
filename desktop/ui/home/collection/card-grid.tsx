import {
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type CSSProperties,
  type ReactNode,
  type RefObject,
} from "react";
import { isWindowNarrow } from "../../kit/panels/index.ts";
import styles from "./collection.module.css";

/** In pixels, as the style sheet has them. */
const CARD = { width: 260, height: 128, gap: 12 };

interface CardGridProps<Item> {
  items: Item[];
  renderCard(item: Item): ReactNode;
  /** Called once, when the grid has its height. */
  onReady(): void;
}

/**
 * As many cards beside one another as there is room for. There may be thousands of them: they stand in
 * stretches as high as the window, each of which is drawn only while the user is near it.
 */
export function CardGrid<Item>({ items, renderCard, onReady }: CardGridProps<Item>) {
  const grid = useRef<HTMLDivElement>(null);
  const columnCount = useColumnCount(grid);
  const isReady = columnCount > 0;
  const tellReady = useEffectEvent(onReady);
  useLayoutEffect(() => {
    if (isReady) tellReady();
  }, [isReady]);

  const rowCount = Math.ceil(innerHeight / (CARD.height + CARD.gap));
  const stretches: Item[][] = [];
  for (let start = 0; isReady && start < items.length; start += rowCount * columnCount) {
    stretches.push(items.slice(start, start + rowCount * columnCount));
  }
  return (
    <div ref={grid} className={styles.grid} style={{ "--columns": columnCount } as CSSProperties}>
      {stretches.map((stretch, place) => (
        <Stretch
          key={place}
          isFirst={place === 0}
          height={Math.ceil(stretch.length / columnCount) * (CARD.height + CARD.gap) - CARD.gap}
          renderCards={() => stretch.map(renderCard)}
        />
      ))}
    </div>
  );
}

function useColumnCount(grid: RefObject<HTMLElement | null>): number {
  const [count, setCount] = useState(0);
  useLayoutEffect(() => {
    const element = grid.current!;
    const measure = () => {
      // Below the sidebar, the cards stand one below the other, too.
      const fitting = Math.floor((element.clientWidth + CARD.gap) / (CARD.width + CARD.gap));
      setCount(isWindowNarrow() ? 1 : Math.max(1, fitting));
    };
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  }, [grid]);
  return count;
}

interface StretchProps {
  /** Is in sight from the first moment. */
  isFirst: boolean;
  /** So much room it takes until it is drawn. */
  height: number;
  renderCards(): ReactNode;
}

function Stretch({ isFirst, height, renderCards }: StretchProps) {
  const stretch = useRef<HTMLDivElement>(null);
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    const element = stretch.current!;
    const note = (changes: IntersectionObserverEntry[]) => {
      // Whoever works with the keyboard goes on from the card where they are.
      setIsNear(changes.at(-1)!.isIntersecting || element.contains(document.activeElement));
    };
    // More than the Tab key or a turn of the wheel crosses at once.
    const observer = new IntersectionObserver(note, { scrollMargin: "1000px" });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  const isDrawn = isFirst || isNear;
  return (
    <div ref={stretch} className={styles.stretch} style={isDrawn ? undefined : { height }}>
      {isDrawn && renderCards()}
    </div>
  );
}
