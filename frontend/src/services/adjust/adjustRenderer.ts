import type { AdjustValues } from '@shared/media/adjust/adjustValues';
import { createRendererLogger } from '@/utils/logger';
import {
  type AdjustCanvas,
  type AdjustContextOptions,
  openAdjustContext,
  releaseContext,
} from './adjustContext';
import { adjustUniforms, FRAGMENT_SHADER, VERTEX_SHADER } from './adjustShader';

export interface AdjustRenderer {
  /** Fills the canvas with the adjusted picture. False once disposed, or when the context was lost. */
  render(picture: TexImageSource, values: AdjustValues): boolean;
  dispose(): void;
}

interface AdjustRendererOptions extends AdjustContextOptions {
  /** Fails rather than draw on a buffer that the GPU silently made smaller than the canvas. */
  requireFullSize?: boolean;
}

const logger = createRendererLogger('Adjust');

function attachShader(
  gl: WebGL2RenderingContext,
  program: WebGLProgram,
  type: GLenum,
  source: string,
): boolean {
  const shader = gl.createShader(type);
  if (!shader) return false;

  gl.shaderSource(shader, source);
  gl.compileShader(shader);

  const compiled = gl.getShaderParameter(shader, gl.COMPILE_STATUS) === true;
  if (compiled) gl.attachShader(program, shader);
  else logger.warn('Adjust shader did not compile', gl.getShaderInfoLog(shader));

  // An attached shader lives on for as long as its program.
  gl.deleteShader(shader);
  return compiled;
}

function buildProgram(gl: WebGL2RenderingContext): WebGLProgram | null {
  const program = gl.createProgram();

  if (
    attachShader(gl, program, gl.VERTEX_SHADER, VERTEX_SHADER) &&
    attachShader(gl, program, gl.FRAGMENT_SHADER, FRAGMENT_SHADER)
  ) {
    gl.linkProgram(program);
    if (gl.getProgramParameter(program, gl.LINK_STATUS)) return program;

    logger.warn('Adjust shader did not link');
  }

  gl.deleteProgram(program);
  return null;
}

function createPictureTexture(gl: WebGL2RenderingContext): WebGLTexture {
  const texture = gl.createTexture();

  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.LINEAR);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  return texture;
}

/** The one pass behind the editor's preview, a baked photo and each frame of an edited video. Null without WebGL2. */
export function createAdjustRenderer(
  canvas: AdjustCanvas,
  options: AdjustRendererOptions = {},
): AdjustRenderer | null {
  const gl = openAdjustContext(canvas, options);
  if (!gl) return null;

  // A canvas of the page keeps its context: a lost one could not serve the next renderer on that element.
  const release = () => canvas instanceof OffscreenCanvas && releaseContext(gl);

  if (
    options.requireFullSize &&
    (gl.drawingBufferWidth < canvas.width || gl.drawingBufferHeight < canvas.height)
  ) {
    release();
    throw new Error('adjust-drawing-buffer-too-small');
  }

  const program = buildProgram(gl);
  if (!program) {
    release();
    return null;
  }

  const texture = createPictureTexture(gl);
  const locations = new Map(
    Object.keys(adjustUniforms({})).map((name) => [name, gl.getUniformLocation(program, name)]),
  );
  let isDisposed = false;

  gl.useProgram(program);
  gl.uniform1i(gl.getUniformLocation(program, 'u_premultiply'), Number(options.premultipliedAlpha === true));

  const hasContext = () => {
    if (gl.isContextLost())
      logger.once('adjust-context-lost', 'warn', 'Adjust drawing context was lost; nothing drawn');
    return !gl.isContextLost();
  };

  return {
    render(picture, values) {
      if (isDisposed || !hasContext()) return false;

      for (const [name, value] of Object.entries(adjustUniforms(values))) {
        const location = locations.get(name) ?? null;
        if (typeof value === 'number') gl.uniform1f(location, value);
        else gl.uniform3fv(location, value);
      }

      gl.viewport(0, 0, gl.drawingBufferWidth, gl.drawingBufferHeight);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, picture);
      gl.drawArrays(gl.TRIANGLES, 0, 3);
      return hasContext();
    },

    dispose() {
      if (isDisposed) return;
      isDisposed = true;

      gl.deleteTexture(texture);
      gl.deleteProgram(program);
      release();
    },
  };
}
