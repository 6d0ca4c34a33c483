/*
 * Shows one picture inside a pan and zoom wrapper and keeps no zoom state of its own in React.
 * Each transform of the library goes out through `onZoom`, and the caller's `zoom` comes back to
 * set the upper bound and to decide whether the picture can be moved. Commands take the other way:
 * the caller steps or resets through `zoomRef`, which drives the library directly. Once the image
 * has loaded, its measured bound is reported too.
 */
import { useImperativeHandle, useRef, type Ref } from "react";
import {
  TransformComponent,
  TransformWrapper,
  type ReactZoomPanPinchRef,
} from "react-zoom-pan-pinch";
import styles from "./image-preview-dialog.module.css";
import {
  MIN_SCALE,
  readMaxScale,
  SCALE_STEP,
  stepScale,
  type Zoom,
  type ZoomHandle,
} from "./zoom.ts";

interface ZoomPaneProps {
  source: string;
  alt: string;
  zoomRef: Ref<ZoomHandle>;
  zoom: Zoom;
  /**
   * Scale and bound come from different events, each alone in its call, so the receiver has to
   * merge them into what it holds.
   */
  onZoom(change: Partial<Zoom>): void;
  /** The address leads to no picture. */
  onBroken(): void;
}

/** A picture that is moved with the mouse and zoomed with keys, wheel and fingers. */
export default function ZoomPane(props: ZoomPaneProps) {
  const { source, alt, zoomRef, zoom, onZoom, onBroken } = props;
  const { maxScale } = zoom;
  const pane = useRef<ReactZoomPanPinchRef>(null);
  // At 1 or below the picture is shown whole, so both kinds of panning stay off; at 1.25 they are
  // on.
  const isClose = zoom.scale > 1;

  // `step` closes over `maxScale`, so the handle is made anew when the loaded picture changes it.
  // Otherwise `zoomIn` would still stop at the earlier bound.
  useImperativeHandle(zoomRef, () => {
    function step(direction: 1 | -1): void {
      const { instance, state, zoomToPoint } = pane.current!;
      const { x, y, width, height } = instance.wrapperComponent!.getBoundingClientRect();
      // The scale is read from the library at the moment of the call, not from the last render.
      // From 1, a step in gives 1.25 and a step out 0.8; at 0.5 a step out stays at 0.5.
      const scale = stepScale({ scale: state.scale, maxScale }, direction);
      void zoomToPoint(scale, x + width / 2, y + height / 2, 0);
    }
    return {
      zoomIn: () => step(1),
      zoomOut: () => step(-1),
      reset: () => void pane.current!.resetTransform(0),
    };
  }, [maxScale]);

  return (
    <TransformWrapper
      ref={pane}
      minScale={MIN_SCALE}
      maxScale={maxScale}
      centerOnInit
      centerZoomedOut
      onInit={({ state }) => onZoom({ scale: state.scale })}
      onTransform={(_, { scale }) => onZoom({ scale })}
      // Without a key the wheel would zoom where everywhere else it scrolls.
      wheel={{ step: SCALE_STEP / 90, activationKeys: isZoomKeyHeld }}
      panning={{
        disabled: !isClose,
        velocityDisabled: true,
        allowMiddleClickPan: false,
        allowRightClickPan: false,
      }}
      trackPadPanning={{ disabled: !isClose, velocityDisabled: true }}
      pinch={{ step: 5, allowPanning: true }}
      doubleClick={{ mode: "toggle", step: SCALE_STEP, animationTime: 140 }}
      zoomAnimation={{ animationTime: 120, animationType: "easeOut" }}
    >
      <TransformComponent
        wrapperClass={isClose ? styles.movable : undefined}
        wrapperStyle={WHOLE_STAGE}
      >
        <img
          className={styles.image}
          style={REACHABLE}
          src={source}
          alt={alt}
          draggable={false}
          onLoad={(event) => onZoom({ maxScale: readMaxScale(event.currentTarget) })}
          onError={onBroken}
        />
      </TransformComponent>
    </TransformWrapper>
  );
}

// The library's own style sheet would win over ours.
const WHOLE_STAGE = { width: "100cqw", height: "100cqh" };
/** By the right button, with which the browser saves and copies a picture. */
const REACHABLE = { pointerEvents: "auto" } as const;

/**
 * Either key is enough, and others may be held with it.
 */
function isZoomKeyHeld(keys: string[]): boolean {
  return keys.includes("Meta") || keys.includes("Control");
}
