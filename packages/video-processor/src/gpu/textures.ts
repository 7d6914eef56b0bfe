/**
 * Makes, sizes, clears and releases the WebGL objects that drawing uses. A layer is a framebuffer
 * with its texture as the colour attachment: what is drawn into the first can then be read from
 * the second. The functions keep no state of their own but change the context's bindings, so
 * callers bind what they need afterwards.
 */
export type RenderLayer = { framebuffer: WebGLFramebuffer; texture: WebGLTexture };

/** Leaves the texture bound. */
export function createTexture(gl: WebGLRenderingContext, filter: GLint): WebGLTexture {
  const texture = gl.createTexture() as WebGLTexture | null;
  if (!texture) throw new Error('texture was not created');
  gl.bindTexture(gl.TEXTURE_2D, texture);
  // WebGL 1 samples a texture whose sides are not powers of two, such as 1280 by 720, as black
  // unless it clamps at the edges and has a filter without mipmaps.
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_S, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_WRAP_T, gl.CLAMP_TO_EDGE);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, filter);
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, filter);
  return texture;
}

export const createLinearTexture = (gl: WebGLRenderingContext): WebGLTexture => createTexture(gl, gl.LINEAR);

/** Gives the texture new, empty storage. */
export function allocateTexture(gl: WebGLRenderingContext, texture: WebGLTexture, width: number, height: number): void {
  gl.bindTexture(gl.TEXTURE_2D, texture);
  gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, width, height, 0, gl.RGBA, gl.UNSIGNED_BYTE, null);
}

/** A texture that can be drawn into. Leaves both parts bound. */
export function createFramebufferTexture(gl: WebGLRenderingContext, width: number, height: number): RenderLayer {
  const texture = createLinearTexture(gl);
  allocateTexture(gl, texture, width, height);
  const framebuffer = gl.createFramebuffer() as WebGLFramebuffer | null;
  if (!framebuffer) throw new Error('framebuffer was not created');
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0);
  return { framebuffer, texture };
}

/**
 * Leaves the canvas as the drawing target, whatever was bound before.
 */
export function clearFramebuffer(gl: WebGLRenderingContext, framebuffer: WebGLFramebuffer): void {
  gl.bindFramebuffer(gl.FRAMEBUFFER, framebuffer);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT);
  gl.bindFramebuffer(gl.FRAMEBUFFER, null);
}

/** A browser keeps only some sixteen contexts alive, and a dropped one counts until the garbage is collected. */
export function releaseContext(gl: WebGLRenderingContext): void {
  // Does nothing where the extension is missing.
  gl.getExtension('WEBGL_lose_context')?.loseContext();
}
