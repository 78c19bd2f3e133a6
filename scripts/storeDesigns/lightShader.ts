/** Slow folds of warm light with motes drifting up through them. Every motion ends a loop where it began it. */
const FRAGMENT = `
precision highp float;
uniform float share;
uniform vec2 size;
const float TURN = 6.2831853;

float random(float seed) { return fract(sin(seed * 127.1) * 43758.5453); }

void main() {
  vec2 place = gl_FragCoord.xy / size;
  vec2 point = (place - 0.5) * vec2(size.x / size.y, 1.0) * 1.5;
  float angle = share * TURN;

  for (float fold = 1.0; fold < 5.0; fold++) {
    point.x += 0.55 / fold * sin(fold * 1.3 * point.y + angle + fold * 2.1);
    point.y += 0.45 / fold * cos(fold * 1.1 * point.x - angle + fold * 1.3);
  }
  float light = 0.5 + 0.5 * sin(point.x + point.y);
  float ember = pow(0.5 + 0.5 * sin(point.x * 1.4 - point.y * 0.8 + 1.0), 3.0);

  vec3 colour = mix(vec3(0.085, 0.03, 0.07), vec3(0.34, 0.09, 0.13), light);
  colour = mix(colour, vec3(0.72, 0.33, 0.14), ember * 0.62);
  colour *= 1.0 - 0.5 * length(place - 0.5);

  for (float mote = 0.0; mote < 26.0; mote++) {
    float x = random(mote) + 0.02 * sin(angle + mote);
    float y = fract(random(mote + 40.0) + share);
    float radius = 0.006 + 0.03 * pow(random(mote + 80.0), 3.0);
    float distance = length((place - vec2(x, y)) * vec2(size.x / size.y, 1.0));
    float shine = smoothstep(radius, radius * 0.35, distance) * sin(y * 3.14159);
    colour += vec3(1.0, 0.66, 0.38) * shine * (0.10 + 0.16 * random(mote + 120.0)) * 0.75;
  }

  // Still grain, without which the smooth colours would show as steps.
  float grain = fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453);
  gl_FragColor = vec4(colour + (grain - 0.5) / 110.0, 1.0);
}`;

/** Run in a page with one canvas, it defines \`drawLight(share)\`, which answers that moment of the loop as a JPEG. */
export const LIGHT_SHADER = `{
  const canvas = document.querySelector('canvas');
  const gl = canvas.getContext('webgl', { preserveDrawingBuffer: true });
  const program = gl.createProgram();
  const add = (type, source) => {
    const shader = gl.createShader(type);
    gl.shaderSource(shader, source);
    gl.compileShader(shader);
    gl.attachShader(program, shader);
  };
  add(gl.VERTEX_SHADER, 'attribute vec2 corner; void main() { gl_Position = vec4(corner, 0.0, 1.0); }');
  add(gl.FRAGMENT_SHADER, ${JSON.stringify(FRAGMENT)});
  gl.linkProgram(program);
  gl.useProgram(program);

  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
  gl.enableVertexAttribArray(0);
  gl.vertexAttribPointer(0, 2, gl.FLOAT, false, 0, 0);
  gl.uniform2f(gl.getUniformLocation(program, 'size'), canvas.width, canvas.height);

  globalThis.drawLight = (share) => {
    gl.uniform1f(gl.getUniformLocation(program, 'share'), share);
    gl.drawArrays(gl.TRIANGLES, 0, 3);
    return canvas.toDataURL('image/jpeg', 0.95);
  };
}`;
