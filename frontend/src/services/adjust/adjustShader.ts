/*
 * Holds the WebGL2 shaders that draw an adjusted picture, and turns slider values into their
 * uniforms. The scaling is done here in `adjustUniforms`, so the shader receives ready offsets,
 * factors and exponents. The keys it returns must be the uniform names in `FRAGMENT_SHADER`, since
 * the renderer looks up locations by them.
 */
import { type AdjustKey, type AdjustValues, normalizeAdjustValues } from '@shared/media/adjust/adjustValues';

// Edited copies are named after their slider values and shared between computers. A change to what these
// values draw needs a new version in `adjustRecipeId`.

/** One triangle that covers the viewport, with the picture's top row at the top. */
export const VERTEX_SHADER = `#version 300 es
out vec2 v_position;

void main() {
  vec2 corner = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2);
  v_position = vec2(corner.x, 1.0 - corner.y);
  gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0);
}`;

/**
 * The order of the steps in `main` shapes the result: each works on what the one before left.
 * Exposure multiplies linear light, the rest work on sRGB values. `limit` keeps colours within 0
 * to 1, so that `pow` gets no negative base. White balance restores the luma it had before
 * tinting, with a floor against dividing by zero on black. Alpha is multiplied in last, because
 * the steps expect straight colour.
 */
export const FRAGMENT_SHADER = `#version 300 es
precision highp float;

uniform sampler2D u_image;
uniform float u_exposure;
uniform float u_blackPoint;
uniform float u_shadows;
uniform float u_highlights;
uniform float u_brightness;
uniform float u_contrast;
uniform vec3 u_whiteBalance;
uniform float u_saturation;
uniform float u_vibrance;
uniform float u_vignette;
uniform bool u_premultiply;

in vec2 v_position;
out vec4 color;

vec3 limit(vec3 c) { return clamp(c, 0.0, 1.0); }
float luma(vec3 c) { return dot(c, vec3(0.2126, 0.7152, 0.0722)); }

vec3 toLinear(vec3 c) { return mix(c / 12.92, pow((c + 0.055) / 1.055, vec3(2.4)), step(0.04045, c)); }
vec3 toSrgb(vec3 c) { return mix(c * 12.92, 1.055 * pow(c, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c)); }

vec3 expose(vec3 c) { return limit(toSrgb(toLinear(c) * exp2(u_exposure))); }

vec3 moveBlackPoint(vec3 c) {
  float b = u_blackPoint;
  return b >= 0.0 ? max(c - b, 0.0) / (1.0 - b) : c * (1.0 + b) - b;
}

vec3 shapeTones(vec3 c) {
  float l = luma(c);
  c = limit(c + u_shadows * (1.0 - smoothstep(0.0, 0.5, l)) + u_highlights * smoothstep(0.5, 1.0, l));
  return limit((pow(c, vec3(u_brightness)) - 0.5) * u_contrast + 0.5);
}

vec3 balanceWhite(vec3 c) {
  vec3 tinted = c * u_whiteBalance;
  return limit(tinted * luma(c) / max(luma(tinted), 0.00001));
}

vec3 saturateColor(vec3 c) {
  float l = luma(c);
  c = l + (c - l) * u_saturation;
  float chroma = max(c.r, max(c.g, c.b)) - min(c.r, min(c.g, c.b));
  return limit(l + (c - l) * (1.0 + u_vibrance * (1.0 - chroma)));
}

vec3 darkenCorners(vec3 c) {
  float fromCentre = distance(v_position, vec2(0.5)) * sqrt(2.0);
  return c * (1.0 - u_vignette * smoothstep(0.35, 1.0, fromCentre));
}

void main() {
  vec4 texel = texture(u_image, v_position);
  vec3 c = darkenCorners(saturateColor(balanceWhite(shapeTones(moveBlackPoint(expose(texel.rgb))))));
  color = vec4(u_premultiply ? c * texel.a : c, texel.a);
}`;

export function adjustUniforms(values: AdjustValues): Record<string, number | [number, number, number]> {
  const normalized = normalizeAdjustValues(values);
  // A slider that is not set counts as 0, which gives offsets of 0 and factors and exponents of 1.
  const amount = (key: AdjustKey) => (normalized[key] ?? 0) / 100;

  // Powers of two make opposite slider positions undo each other: contrast 100 gives a factor of
  // about 1.74, and -100 gives 0.57, its reciprocal. Brightness has a minus because a smaller
  // exponent is brighter: at 100 it is about 0.66, which lifts 0.5 to 0.63.
  return {
    u_exposure: 1.5 * amount('exposure'),
    u_blackPoint: 0.15 * amount('blackPoint'),
    u_shadows: 0.25 * amount('shadows'),
    u_highlights: 0.25 * amount('highlights'),
    u_brightness: 2 ** (-0.6 * amount('brightness')),
    u_contrast: 2 ** (0.8 * amount('contrast')),
    u_whiteBalance: [1 + 0.2 * amount('warmth'), 1 - 0.15 * amount('tint'), 1 - 0.2 * amount('warmth')],
    u_saturation: 1 + amount('saturation'),
    u_vibrance: 0.8 * amount('vibrance'),
    u_vignette: 0.8 * amount('vignette'),
  };
}
