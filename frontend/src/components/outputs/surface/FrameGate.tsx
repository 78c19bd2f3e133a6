import { backgroundKeyOf, findBackgroundNode } from '@shared/frames/backgroundNode';
import type { OutputFrame } from '@shared/frames/outputFrame';
import { useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { joinsBarrier, useSurface } from '@/hooks/outputs/surfaceContext';
import { barrierCoordinator } from '@/services/outputs/barrier/BarrierCoordinator';
import { GateSwitch } from '@/services/outputs/surface/GateSwitch';
import { assignGateLayers, EMPTY_GATE, withoutOutgoing } from '@/services/outputs/surface/gateLayers';
import { LAYER_NAMES, type LayerName, otherLayer } from '@/services/outputs/surface/layerNames';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { OutputStage } from '../content/OutputStage';
import './frameGate.css';

const outputs = () => useUnifiedStore.getState().outputs;
const backgroundOf = (frame: OutputFrame | null) => backgroundKeyOf(findBackgroundNode(frame?.nodes));

/**
 * Swaps one frame for the next without a gap. The staged frame is drawn in the hidden one of two layers,
 * and when the barrier flips, the gate turns to that layer.
 */
export function FrameGate() {
  const surface = useSurface();
  const { role, layerSync } = surface;
  const participates = joinsBarrier(surface);
  const visible = useUnifiedStore((state) => state.outputs.frames[role]);
  const staged = useUnifiedStore((state) => state.outputs.staged[role]);
  const isGivenUpOn = useUnifiedStore((state) => participates && state.outputs.deadOutputs.has(role));

  const [heldLayers, setHeldLayers] = useState(EMPTY_GATE);
  const layers = assignGateLayers(heldLayers, visible, staged);
  if (layers !== heldLayers) setHeldLayers(layers);

  const gateRef = useRef<HTMLDivElement>(null);
  const switchRef = useRef<GateSwitch>(null);

  useLayoutEffect(() => {
    if (!gateRef.current) return;

    const gateSwitch = new GateSwitch(gateRef.current, layerSync, () => {
      setHeldLayers(withoutOutgoing);
      outputs().clearTransitionPlan(role);
    });
    switchRef.current = gateSwitch;
    return () => gateSwitch.cancel();
  }, [role, layerSync]);

  useLayoutEffect(() => {
    if (!participates) return;

    outputs().registerLocalOutput(role);
    return () => {
      outputs().unregisterLocalOutput(role);
      barrierCoordinator.checkAndExecuteFlip();
    };
  }, [participates, role]);

  const turnTo = useEffectEvent((front: LayerName) => {
    if (!layers[front]) return;

    const { durationMs, waitForBackgroundReady } = useTransitionsStore.getState();
    const background = backgroundOf(layers[front]);
    const waits =
      waitForBackgroundReady && background !== '' && background !== backgroundOf(layers[otherLayer(front)]);

    switchRef.current?.turnTo(front, {
      durationMs: role === 'CONFIDENCE' ? 0 : durationMs,
      afterBackgroundOf: waits ? outputs().flipGeneration : undefined,
    });
  });
  useLayoutEffect(() => turnTo(layers.front), [layers.front]);

  // A new frame goes into the layer that may still be fading out, where it must not be seen yet.
  useLayoutEffect(() => {
    if (staged) switchRef.current?.finish();
  }, [staged]);

  // A new callback for every staging, even of the same picture: each cycle needs its own signal.
  const signalReady = useMemo(() => {
    if (!participates || !staged) return undefined;
    return () =>
      layerSync.waitForBgPrepared(() => barrierCoordinator.handleReadySignal(role, staged.frameId));
  }, [participates, staged, role, layerSync]);

  // The others no longer wait for this output, so it tells them by the slide that it shows when it paints again.
  const signalRecovery = useMemo(() => {
    if (!isGivenUpOn) return undefined;
    return () => {
      barrierCoordinator.handleRecovery(role);
      return () => {};
    };
  }, [isGivenUpOn, role]);

  return (
    <div ref={gateRef} className="frame-gate" data-output-type={role} data-flip-layer="A">
      {LAYER_NAMES.map((name) => {
        const isFront = name === layers.front;

        return (
          <div
            key={name}
            data-layer={name}
            data-is-front={isFront}
            data-frame-id={layers[name]?.frameId ?? 'none'}
          >
            <OutputStage
              frame={layers[name]}
              isFront={isFront}
              isNewest={staged ? !isFront : isFront}
              onReady={isFront ? signalRecovery : signalReady}
            />
          </div>
        );
      })}
    </div>
  );
}
