import { isNodeVisible } from '@shared/presets/node';
import { outputCanvasBackground } from '@shared/presets/style/canvasBackground';
import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { type CaptureRequest, isOvenCanvasSide } from '@shared/thumbnails/capture';
import { Component, type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { PresetNodeRenderer } from '@/components/drawing/PresetNodeRenderer';
import { bake, reportRenderFailure } from '@/services/thumbnails/oven/bake';
import { videoPosterUrlOf } from '@/stores/playback/renditions';

function refusalOf({ presetData, width, height }: CaptureRequest): string | undefined {
  if (!Array.isArray(presetData?.nodes)) return 'invalid presetData shape';
  return isOvenCanvasSide(width) && isOvenCanvasSide(height) ? undefined : 'invalid canvas size';
}

/** The renderer puts black in place of a poster that fails. A capture must notice, and refuse. */
function PosterProbes({ nodes }: CaptureRequest['presetData']) {
  return nodes.map((node) => {
    const url = node.type === 'video' && isNodeVisible(node) && videoPosterUrlOf(node);
    return url ? <img key={node.id} hidden alt="" src={toLoadableUrl(url)} /> : null;
  });
}

function Stage({ request, onOver }: { request: CaptureRequest; onOver(request: CaptureRequest): void }) {
  const { requestId, presetData, content, width, height } = request;
  const isClip = request.mode === 'clip';
  const stage = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!stage.current) return;

    const controller = new AbortController();
    const stopListening = window.appAPI.oven.onRenderAbort((abort) => {
      if (abort.requestId === request.requestId) onOver(request);
    });
    void bake(stage.current, request, controller.signal);

    return () => {
      stopListening();
      controller.abort();
    };
  }, [request, onOver]);

  return (
    <div
      ref={stage}
      data-oven-request-id={requestId}
      className="relative overflow-hidden forced-color-adjust-none"
      style={{ width, height, background: outputCanvasBackground(presetData.canvasBackground) }}
    >
      {presetData.nodes.length > 0 && (
        <PresetNodeRenderer
          nodes={presetData.nodes}
          content={content}
          canvasSize={{ width, height }}
          videoMode={isClip ? 'preview' : 'thumbnail'}
          emitNodeIds={isClip}
          skipVideoRegistration
        />
      )}
      {!isClip && <PosterProbes nodes={presetData.nodes} />}
    </div>
  );
}

/** A document that cannot be drawn fails its own request, and leaves the page standing for the next. */
class StageBoundary extends Component<{ requestId: string; children: ReactNode }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown): void {
    reportRenderFailure(this.props.requestId, error);
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}

/** The page of the hidden window in which pictures and clips are made, by the renderer that draws the outputs. */
export function OvenRoot() {
  const [request, setRequest] = useState<CaptureRequest>();
  // An idle oven shows nothing, so that no video or moving texture keeps the processor busy.
  const clearStage = useCallback(
    (over: CaptureRequest) => setRequest((current) => (current === over ? undefined : current)),
    [],
  );

  useEffect(() => {
    const { oven } = window.appAPI;
    // The workspace's font size and colours must not reach a design.
    delete document.documentElement.dataset.theme;

    const stopListening = oven.onRenderRequest((next) => {
      const refusal = refusalOf(next);
      if (refusal) reportRenderFailure(next.requestId, new Error(refusal));
      else setRequest(next);
    });
    oven.reportPageReady();
    return stopListening;
  }, []);

  return (
    <div
      data-oven-empty={request ? undefined : true}
      className="fixed inset-0 overflow-hidden"
      style={{ background: '#000000' }}
    >
      {request && (
        <StageBoundary key={request.requestId} requestId={request.requestId}>
          <Stage request={request} onOver={clearStage} />
        </StageBoundary>
      )}
    </div>
  );
}
