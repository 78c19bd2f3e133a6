export type AdjustCanvas = HTMLCanvasElement | OffscreenCanvas;

export type AdjustContextOptions = Pick<
  WebGLContextAttributes,
  'preserveDrawingBuffer' | 'premultipliedAlpha'
>;

export function openAdjustContext(
  canvas: AdjustCanvas,
  { preserveDrawingBuffer = false, premultipliedAlpha = false }: AdjustContextOptions = {},
): WebGL2RenderingContext | null {
  const settings = { alpha: true, antialias: false, depth: false, stencil: false };
  const surface: {
    getContext(id: 'webgl2', settings: WebGLContextAttributes): WebGL2RenderingContext | null;
  } = canvas;

  return surface.getContext('webgl2', { ...settings, preserveDrawingBuffer, premultipliedAlpha });
}

/** A page may hold only a few contexts, and waiting for the collector can cost it one that is in use. */
export function releaseContext(gl: WebGL2RenderingContext): void {
  gl.getExtension('WEBGL_lose_context')?.loseContext();
}
