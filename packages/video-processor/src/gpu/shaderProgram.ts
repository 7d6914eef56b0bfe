/** How a uniform is set: one texture unit, one number or flag, or two or three numbers. */
const uniformSetters = {
  sampler: (gl, location) => (unit: number) => gl.uniform1i(location, unit),
  float: (gl, location) => (value: number) => gl.uniform1f(location, value),
  flag: (gl, location) => (value: boolean) => gl.uniform1f(location, value ? 1 : 0),
  vector2: (gl, location) => (x: number, y: number) => gl.uniform2f(location, x, y),
  vector3: (gl, location) => (x: number, y: number, z: number) => gl.uniform3f(location, x, y, z),
} satisfies Record<
  string,
  (gl: WebGLRenderingContext, location: WebGLUniformLocation | null) => (...values: never[]) => void
>;

type UniformKind = keyof typeof uniformSetters;
type Uniforms<Kinds extends Record<string, UniformKind>> = {
  [Name in keyof Kinds]: ReturnType<(typeof uniformSetters)[Kinds[Name]]>;
};

export type ShaderSources = { vertexShaderSource: string; fragmentShaderSource: string };

function compileShader(gl: WebGLRenderingContext, type: GLenum, source: string): WebGLShader {
  const shader = gl.createShader(type);
  if (!shader) throw new Error('Could not create shader');
  gl.shaderSource(shader, source);
  gl.compileShader(shader);
  if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS))
    throw new Error(`Shader compile failed: ${gl.getShaderInfoLog(shader)}`);
  return shader;
}

export function createShaderProgram(
  gl: WebGLRenderingContext,
  { vertexShaderSource, fragmentShaderSource }: ShaderSources,
): WebGLProgram {
  const vertexShader = compileShader(gl, gl.VERTEX_SHADER, vertexShaderSource);
  const fragmentShader = compileShader(gl, gl.FRAGMENT_SHADER, fragmentShaderSource);
  const program = gl.createProgram();
  // The type has it that there always is one; a lost context has none.
  if (!(program as WebGLProgram | null)) throw new Error('Unable to create shader program');
  gl.attachShader(program, vertexShader);
  gl.attachShader(program, fragmentShader);
  gl.linkProgram(program);
  gl.deleteShader(vertexShader);
  gl.deleteShader(fragmentShader);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS))
    throw new Error(`Program link failed: ${gl.getProgramInfoLog(program)}`);
  return program;
}

/** A linked program with a setter for each of its uniforms and the place of each of its attributes. */
export class ShaderProgram<Kinds extends Record<string, UniformKind>, Attribute extends string> {
  readonly program: WebGLProgram;
  readonly uniforms: Uniforms<Kinds>;
  readonly attributes: Record<Attribute, GLint>;

  constructor(
    readonly gl: WebGLRenderingContext,
    sources: ShaderSources & { uniforms: Kinds; attributes: readonly Attribute[] },
  ) {
    const program = createShaderProgram(gl, sources);
    this.program = program;
    this.uniforms = Object.fromEntries(
      Object.entries(sources.uniforms).map(([name, kind]) => [
        name,
        uniformSetters[kind](gl, gl.getUniformLocation(program, name)),
      ]),
    ) as Uniforms<Kinds>;
    this.attributes = Object.fromEntries(
      sources.attributes.map((name) => [name, gl.getAttribLocation(program, name)]),
    ) as Record<Attribute, GLint>;
  }

  /** Makes the program current: uniforms are set on the current program. */
  bind(): void {
    this.gl.useProgram(this.program);
  }

  destroy(): void {
    this.gl.deleteProgram(this.program);
  }
}
