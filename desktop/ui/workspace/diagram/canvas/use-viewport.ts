import {
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  type PointerEvent as ReactPointerEvent,
  type RefObject,
} from "react";
import { followPointer } from "../../../kit/panels/index.ts";
import {
  createInitialDiagramViewport,
  fitDiagram,
  MARGIN,
  scrollDiagram,
  zoomDiagramAt,
  zoomDiagramBy,
} from "./viewport.ts";

const WHEEL_OUT = 0.88;
const WHEEL_IN = 1.12;
/** A wheel turns by more than this at a time. A trackpad tells of many small moves, each a part of a step. */
const WHEEL_STEP_PX = 50;

export type DiagramView = ReturnType<typeof useDiagramViewport>;

/**
 * Where the user has moved the graph to. It is fitted to the canvas when it comes and when its size
 * changes; nothing that a run does moves it.
 */
export function useDiagramViewport(
  canvasRef: RefObject<HTMLElement | null>,
  { width, height }: { width: number; height: number },
) {
  const [viewport, setViewport] = useState(createInitialDiagramViewport);
  const [isPanning, setPanning] = useState(false);
  const endPan = useRef<() => void>(undefined);
  useEffect(() => () => endPan.current?.(), []);

  const fitView = useCallback(() => {
    setViewport(fitDiagram(readSize(canvasRef.current!), { width, height }));
  }, [canvasRef, width, height]);
  useLayoutEffect(fitView, [fitView]);

  useEffect(() => {
    const canvas = canvasRef.current!;
    function turnWheel(event: WheelEvent): void {
      if (!event.ctrlKey && !event.metaKey) {
        const [turn, size] = [readTurn(event), readSize(canvas)];
        setViewport((current) => scrollDiagram(current, turn, size, { width, height }));
        return;
      }
      event.preventDefault();
      const { left, top } = canvas.getBoundingClientRect();
      const point = { x: event.clientX - left, y: event.clientY - top };
      const step = event.deltaY > 0 ? WHEEL_OUT : WHEEL_IN;
      const factor = step ** Math.min(1, Math.abs(event.deltaY) / WHEEL_STEP_PX);
      setViewport((current) => zoomDiagramAt(current, factor, point));
    }
    // React listens passively, and then the browser would zoom the whole page as well.
    canvas.addEventListener("wheel", turnWheel, { passive: false });
    return () => canvas.removeEventListener("wheel", turnWheel);
  }, [canvasRef, width, height]);

  /** Only a press on the canvas itself: one on a node chooses that. */
  function startPan(event: ReactPointerEvent): void {
    if (event.button !== 0 || (event.target as Element).closest("button, [role=group]")) return;
    setPanning(true);
    let moved = { x: 0, y: 0 };
    endPan.current = followPointer(event, {
      onMove(x, y) {
        // The user may zoom on the way.
        const [stepX, stepY] = [x - moved.x, y - moved.y];
        moved = { x, y };
        setViewport((current) => ({ ...current, x: current.x + stepX, y: current.y + stepY }));
      },
      onEnd: () => setPanning(false),
    });
  }

  /** Moves the graph until all of a node can be seen. */
  const showNode = useCallback(
    ({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement) => {
      const { clientWidth, clientHeight } = canvasRef.current!;
      setViewport(({ x, y, scale }) => ({
        x: x + measureHidden(x + offsetLeft * scale, offsetWidth * scale, clientWidth),
        y: y + measureHidden(y + offsetTop * scale, offsetHeight * scale, clientHeight),
        scale,
      }));
    },
    [canvasRef],
  );

  /** The keyboard may come to a node outside the canvas. */
  function showFocus({ target }: { target: Element }): void {
    const isNode = target instanceof HTMLElement && target.matches("[data-kind]:focus-visible");
    if (isNode) showNode(target);
  }

  return {
    viewport,
    isPanning,
    fitView,
    startPan,
    showNode,
    showFocus,
    zoomBy(step: number) {
      const size = readSize(canvasRef.current!);
      setViewport((current) => zoomDiagramBy(current, step, size, { width, height }));
    },
    reset: () => setViewport(createInitialDiagramViewport()),
  };
}

function readSize({ clientWidth, clientHeight }: HTMLElement) {
  return { width: clientWidth, height: clientHeight };
}

/** With Shift, a wheel turns sideways. Some systems say so by themselves. */
function readTurn({ deltaX, deltaY, shiftKey }: WheelEvent): { x: number; y: number } {
  return shiftKey && deltaX === 0 ? { x: deltaY, y: 0 } : { x: deltaX, y: deltaY };
}

/** How far something must be moved to lie inside the canvas. */
function measureHidden(start: number, length: number, room: number): number {
  if (start < 0) return MARGIN - start;
  return Math.min(0, room - MARGIN - (start + length));
}
