import { ImagePool } from './imagePool';
import { createShaderProgram } from './shaderProgram';
import { allocateTexture, createTexture, releaseContext } from './textures';

// Two numbers of the position, two of the place in the texture. Row 0 of the source lies at the bottom, where reading
// begins, so the bytes come out in the source's own order.
const VERTICES = new Float32Array([-1, 1, 0, 1, 1, 1, 1, 1, -1, -1, 0, 0, 1, -1, 1, 0]);

const VERTEX_SHADER_SOURCE = `precision mediump float;
attribute vec2 a_position;
attribute vec2 a_texCoord;
varying vec2 v_texCoord;
void main() {
  v_texCoord = a_texCoord;
  gl_Position = vec4(a_position, 0.0, 1.0);
}`;

const FRAGMENT_SHADER_SOURCE = `precision mediump float;
uniform sampler2D u_image;
varying vec2 v_texCoord;
void main() {
  gl_FragColor = texture2D(u_image, v_texCoord);
}`;

export type ReturnedFrameBuffers = {
  resizedBuffer: ArrayBuffer;
  resizedWidth: number;
  resizedHeight: number;
  imageBuffer?: ArrayBuffer;
  imageWidth?: number;
  imageHeight?: number;
};

type Resources = {
  gl: WebGLRenderingContext;
  program: WebGLProgram;
  vertexBuffer: WebGLBuffer;
  sourceTexture: WebGLTexture;
  targetTexture: WebGLTexture;
  framebuffer: WebGLFramebuffer;
};

/** Scales pictures on the graphics card and reads their pixels back, into buffers that may leave and come back. */
export class GpuResizer {
  private readonly pool = new ImagePool();
  private resources: Resources | undefined = createResources();

  /** The image is the pool's: it is overwritten by the next one of this size, unless its buffer was sent away. */
  resize(source: TexImageSource, width: number, height: number): ImageData {
    const resources = this.upload(source);
    return this.render(resources, width, height);
  }

  /** Uploads the source once for both sizes. */
  resizeDual({
    source,
    fullWidth,
    fullHeight,
    resizedWidth,
    resizedHeight,
  }: {
    source: TexImageSource;
    fullWidth: number;
    fullHeight: number;
    resizedWidth: number;
    resizedHeight: number;
  }): { full: ImageData; resized: ImageData } {
    const resources = this.upload(source);
    const full = this.render(resources, fullWidth, fullHeight);
    return { full, resized: this.render(resources, resizedWidth, resizedHeight) };
  }

  returnBuffers(buffers: ReturnedFrameBuffers): void {
    this.pool.giveBack(buffers.resizedBuffer, buffers.resizedWidth, buffers.resizedHeight);
    const { imageBuffer, imageWidth, imageHeight } = buffers;
    if (imageWidth && imageHeight) this.pool.giveBack(imageBuffer, imageWidth, imageHeight);
  }

  close(): void {
    const { resources } = this;
    if (!resources) return;
    this.resources = undefined;
    this.pool.clear();
    const { gl } = resources;
    gl.deleteBuffer(resources.vertexBuffer);
    gl.deleteProgram(resources.program);
    gl.deleteTexture(resources.sourceTexture);
    gl.deleteTexture(resources.targetTexture);
    gl.deleteFramebuffer(resources.framebuffer);
    releaseContext(gl);
  }

  private upload(source: TexImageSource): Resources {
    const { resources } = this;
    if (!resources || resources.gl.isContextLost()) throw new Error('context is not defined');
    const { gl, sourceTexture, framebuffer } = resources;
    gl.bindTexture(gl.TEXTURE_2D, sourceTexture);
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, source);
    gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
    return resources;
  }

  private render({ gl, sourceTexture, targetTexture }: Resources, width: number, height: number): ImageData {
    allocateTexture(gl, targetTexture, width, height);
    gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, targetTexture, 0);
    gl.bindTexture(gl.TEXTURE_2D, sourceTexture);
    gl.viewport(0, 0, width, height);
    gl.drawArrays(gl.TRIANGLE_STRIP, 0, 4);
    const image = this.pool.take(width, height);
    gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, image.data);
    return image;
  }
}

function createResources(): Resources {
  // All drawing goes to a framebuffer of its own size, so the canvas may be small.
  const gl = new OffscreenCanvas(160, 90).getContext('webgl', { premultipliedAlpha: false });
  if (!gl) throw new Error('context is not defined');

  const program = createShaderProgram(gl, {
    vertexShaderSource: VERTEX_SHADER_SOURCE,
    fragmentShaderSource: FRAGMENT_SHADER_SOURCE,
  });
  gl.useProgram(program);
  const vertexBuffer = gl.createBuffer();
  gl.bindBuffer(gl.ARRAY_BUFFER, vertexBuffer);
  gl.bufferData(gl.ARRAY_BUFFER, VERTICES, gl.STATIC_DRAW);
  for (const [index, name] of ['a_position', 'a_texCoord'].entries()) {
    const attribute = gl.getAttribLocation(program, name);
    gl.enableVertexAttribArray(attribute);
    gl.vertexAttribPointer(attribute, 2, gl.FLOAT, false, 16, index * 8);
  }

  gl.pixelStorei(gl.UNPACK_COLORSPACE_CONVERSION_WEBGL, gl.NONE);
  const framebuffer = gl.createFramebuffer() as WebGLFramebuffer | null;
  if (!framebuffer) throw new Error('Framebuffer not initialized');
  return {
    gl,
    program,
    vertexBuffer,
    sourceTexture: createTexture(gl, gl.NEAREST),
    targetTexture: createTexture(gl, gl.NEAREST),
    framebuffer,
  };
}
