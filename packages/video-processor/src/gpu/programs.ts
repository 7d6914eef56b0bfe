import { ShaderProgram } from './shaderProgram';

const PRECISION = 'precision highp float;\n';

/** Draws the canvas's rectangle and tells the fragment stage where in a texture it is. */
const VERTEX_SHADER_SOURCE = `${PRECISION}
attribute vec3 aVertexCoord;
attribute vec2 aTextureCoord;
varying vec2 vTextureCoord;
void main() {
  vTextureCoord = aTextureCoord;
  gl_Position = vec4(aVertexCoord, 1.0);
}`;

/** For the blur stages, which find their place in the texture by the pixel they draw. */
const POSITION_VERTEX_SHADER_SOURCE = `${PRECISION}
attribute vec3 position;
void main() {
  gl_Position = vec4(position, 1.0);
}`;

const BLUR_HEAD = `${PRECISION}
uniform vec3 iResolution;
uniform float flip;
uniform vec2 direction;
vec2 place() {
  vec2 uv = gl_FragCoord.xy / iResolution.xy;
  return flip > 0.5 ? vec2(uv.x, 1.0 - uv.y) : uv;
}`;

// Seven linear samples, each between two pixels, weigh thirteen pixels as a Gaussian does.
const BLUR_TAPS = [
  [0, 0.1964825501511404],
  [1.411764705882353, 0.2969069646728344],
  [3.2941176470588234, 0.09447039785044732],
  [5.176470588235294, 0.010381362401148057],
] as const;

/** One statement for each sample of the blur. */
function forEachTap(statement: (offset: string, weight: number) => string): string {
  return BLUR_TAPS.flatMap(([distance, weight]) =>
    (distance === 0 ? ['uv'] : [`uv + ${distance} * reach`, `uv - ${distance} * reach`]).map((offset) =>
      statement(offset, weight),
    ),
  ).join('\n  ');
}

/** Makes the mask's soft edge narrower: all below the lower bound is background, all above the upper one person. */
export class AlphaCutterProgram extends ShaderProgram<
  { uAlphaTexture: 'sampler'; uLowerBound: 'float'; uUpperBound: 'float' },
  'aVertexCoord' | 'aTextureCoord'
> {
  constructor(gl: WebGLRenderingContext) {
    super(gl, {
      vertexShaderSource: VERTEX_SHADER_SOURCE,
      fragmentShaderSource: `${PRECISION}
uniform sampler2D uAlphaTexture;
uniform float uLowerBound;
uniform float uUpperBound;
varying vec2 vTextureCoord;
void main() {
  vec4 mask = texture2D(uAlphaTexture, vTextureCoord);
  gl_FragColor = vec4(mask.rgb, clamp((mask.a - uLowerBound) / (uUpperBound - uLowerBound), 0.0, 1.0));
}`,
      uniforms: { uAlphaTexture: 'sampler', uLowerBound: 'float', uUpperBound: 'float' },
      attributes: ['aVertexCoord', 'aTextureCoord'],
    });
  }
}

/** Blurs along `direction`, given in pixels. */
export class FastBlurProgram extends ShaderProgram<
  { texture: 'sampler'; iResolution: 'vector3'; flip: 'flag'; direction: 'vector2' },
  'position'
> {
  constructor(gl: WebGLRenderingContext) {
    super(gl, {
      vertexShaderSource: POSITION_VERTEX_SHADER_SOURCE,
      fragmentShaderSource: `${BLUR_HEAD}
uniform sampler2D texture;
void main() {
  vec2 uv = place();
  vec2 reach = direction / iResolution.xy;
  vec4 sum = vec4(0.0);
  ${forEachTap((offset, weight) => `sum += ${weight} * texture2D(texture, ${offset});`)}
  gl_FragColor = sum;
}`,
      uniforms: { texture: 'sampler', iResolution: 'vector3', flip: 'flag', direction: 'vector2' },
      attributes: ['position'],
    });
  }
}

/** Blurs the scene without the person, who would otherwise leave a halo of skin and clothes. */
export class MaskedBlurProgram extends ShaderProgram<
  {
    uTextureOriginal: 'sampler';
    uTextureMask: 'sampler';
    iResolution: 'vector3';
    flip: 'flag';
    direction: 'vector2';
  },
  'position'
> {
  constructor(gl: WebGLRenderingContext) {
    super(gl, {
      vertexShaderSource: POSITION_VERTEX_SHADER_SOURCE,
      fragmentShaderSource: `${BLUR_HEAD}
uniform sampler2D uTextureOriginal;
uniform sampler2D uTextureMask;
vec4 sum = vec4(0.0);
float total = 0.0;
void take(vec2 uv, float weight) {
  float share = weight * (1.0 - texture2D(uTextureMask, uv).a);
  sum += share * texture2D(uTextureOriginal, uv);
  total += share;
}
void main() {
  vec2 uv = place();
  vec2 reach = direction / iResolution.xy;
  ${forEachTap((offset, weight) => `take(${offset}, ${weight});`)}
  gl_FragColor = total > 0.0 ? sum / total : vec4(0.0);
}`,
      uniforms: {
        uTextureOriginal: 'sampler',
        uTextureMask: 'sampler',
        iResolution: 'vector3',
        flip: 'flag',
        direction: 'vector2',
      },
      attributes: ['position'],
    });
  }
}

/** Lays the camera's picture over the background, as opaque as the mask says. */
export class BackgroundComposerProgram extends ShaderProgram<
  { uCameraFrameTexture: 'sampler'; uBackgroundTexture: 'sampler'; uAlphaTexture: 'sampler' },
  'aVertexCoord' | 'aTextureCoord'
> {
  constructor(gl: WebGLRenderingContext) {
    super(gl, {
      vertexShaderSource: VERTEX_SHADER_SOURCE,
      fragmentShaderSource: `${PRECISION}
uniform sampler2D uCameraFrameTexture;
uniform sampler2D uBackgroundTexture;
uniform sampler2D uAlphaTexture;
varying vec2 vTextureCoord;
void main() {
  gl_FragColor = mix(
    texture2D(uBackgroundTexture, vTextureCoord),
    texture2D(uCameraFrameTexture, vTextureCoord),
    texture2D(uAlphaTexture, vTextureCoord).a
  );
}`,
      uniforms: { uCameraFrameTexture: 'sampler', uBackgroundTexture: 'sampler', uAlphaTexture: 'sampler' },
      attributes: ['aVertexCoord', 'aTextureCoord'],
    });
  }
}
