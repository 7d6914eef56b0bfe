/*
 * Puts a person, found by a segmentation mask, in front of a blurred scene or a replacement
 * picture, using WebGL. A draw uploads the pictures into lasting textures, smooths and sharpens
 * the mask if that is switched on, blurs the scene unless a replacement is given, and composes the
 * result onto the canvas. The steps in between draw into pairs of canvas-sized layers, reading one
 * while writing the other. Programs, buffers and textures are made once in the constructor and
 * shared by all draws until close.
 */
import { AlphaCutterProgram, BackgroundComposerProgram, FastBlurProgram, MaskedBlurProgram } from './programs';
import {
  allocateTexture,
  clearFramebuffer,
  createFramebufferTexture,
  createLinearTexture,
  releaseContext,
  type RenderLayer,
} from './textures';

/** Four corners: three numbers of the position, two of the place in the texture. */
const VERTICES = new Float32Array([1, 1, 0, 1, 1, 1, -1, 0, 1, 0, -1, -1, 0, 0, 0, -1, 1, 0, 0, 1]);
/**
 * Two triangles that share the diagonal from corner 1 (bottom right) to corner 3 (top left), so
 * the four corners cover the whole target.
 */
const INDICES = new Uint16Array([0, 1, 3, 1, 2, 3]);
/**
 * Has to stay even: blur hands back the second layer, which the odd-numbered passes write. Of 8
 * passes the last is number 7, so the second layer holds the finished picture.
 */
const BLUR_PASSES = 8;

/** A picture whose pixels lie in memory, or one that is still with the camera or the video. */
export type FramePicture = ImageData | VideoFrame;

export type FramePictures = {
  /** The camera's picture. */
  image: FramePicture;
  /** The same in small, to be blurred. */
  resizedImage: ImageData;
  /** Its alpha says how likely a pixel belongs to the person. */
  segmentationMask: ImageData;
  /** What replaces the scene behind the person; without it the scene is blurred. */
  background?: FramePicture;
};

type Textures = Record<keyof FramePictures, WebGLTexture>;
type LayerPair = [RenderLayer, RenderLayer];

/** Draws the person over a blurred or another background. Each pass reads what the one before it has drawn. */
export class SegmentationRenderer {
  readonly parameters = {
    blurStrength: 0.8,
    fixSegmentation: true,
    fixSegmentationBlurStrength: 0.25,
    fixSegmentationIterations: 8,
    alphaCutterLowerBound: 0.4,
    alphaCutterUpperBound: 0.6,
  };
  private readonly context: WebGLRenderingContext;
  private readonly pBlurFastWithMask: MaskedBlurProgram;
  private readonly pBackgroundComposer: BackgroundComposerProgram;
  private readonly pBlurFast: FastBlurProgram;
  private readonly pAlphaCutter: AlphaCutterProgram;
  private readonly positionBuffer: WebGLBuffer;
  private readonly indexBuffer: WebGLBuffer;
  private readonly layers: RenderLayer[] = [];
  /**
   * Two separate pairs, because the mended mask lies in a layer of segmentationFix and is read
   * again by the blur and the composer. Blurring in the same pair would overwrite it.
   */
  private readonly fbs: { blur: LayerPair; segmentationFix: LayerPair };
  private readonly textures: Textures;

  constructor(private readonly $canvas: OffscreenCanvas | HTMLCanvasElement) {
    const context = $canvas.getContext('webgl');
    if (!context) throw new Error('getting ctx failed');
    this.context = context;
    // Comes first because it gives a size to a canvas without one, and the layers below are made
    // in that size. No layers exist yet, so its loop does nothing here.
    this.onresize();

    this.pBlurFastWithMask = new MaskedBlurProgram(context);
    this.pBackgroundComposer = new BackgroundComposerProgram(context);
    this.pBlurFast = new FastBlurProgram(context);
    this.pAlphaCutter = new AlphaCutterProgram(context);

    const buffers = [context.createBuffer(), context.createBuffer()] as (WebGLBuffer | null)[];
    const [positionBuffer, indexBuffer] = buffers;
    if (!positionBuffer || !indexBuffer) throw new Error('create buffer error');
    this.positionBuffer = positionBuffer;
    this.indexBuffer = indexBuffer;
    context.bindBuffer(context.ARRAY_BUFFER, positionBuffer);
    context.bufferData(context.ARRAY_BUFFER, VERTICES, context.STATIC_DRAW);
    context.bindBuffer(context.ELEMENT_ARRAY_BUFFER, indexBuffer);
    context.bufferData(context.ELEMENT_ARRAY_BUFFER, INDICES, context.STATIC_DRAW);

    this.fbs = { blur: this.createTextureLayers(), segmentationFix: this.createTextureLayers() };
    this.textures = {
      background: createLinearTexture(context),
      image: createLinearTexture(context),
      resizedImage: createLinearTexture(context),
      segmentationMask: createLinearTexture(context),
    };
  }

  /** Fits everything to the canvas's size. A canvas without one gets the size it is shown at. */
  onresize(): void {
    const { context, $canvas } = this;
    if ('clientWidth' in $canvas) {
      $canvas.width ||= $canvas.clientWidth;
      $canvas.height ||= $canvas.clientHeight;
    }
    context.viewport(0, 0, $canvas.width, $canvas.height);
    // The layers follow the canvas, since the passes draw with a viewport of its size. A texture
    // with new storage stays attached to its framebuffer, so neither has to be made again.
    for (const { framebuffer, texture } of this.layers) {
      clearFramebuffer(context, framebuffer);
      allocateTexture(context, texture, $canvas.width, $canvas.height);
    }
  }

  /** `flipY` turns the uploaded pictures, which begin at the top, the way textures are read. */
  draw({
    flipY = true,
    blurStrength = this.parameters.blurStrength,
    ...pictures
  }: FramePictures & { flipY?: boolean; blurStrength?: number }): void {
    const { context, $canvas } = this;
    // On a lost context WebGL calls do nothing and throw nothing, so without this check the caller
    // would take an undrawn canvas for a result.
    if (context.isContextLost()) throw new Error('The graphics context is lost');
    context.bindFramebuffer(context.FRAMEBUFFER, null);
    context.clearColor(0, 0, 0, 0);
    context.clear(context.COLOR_BUFFER_BIT);
    context.viewport(0, 0, $canvas.width, $canvas.height);
    // Each pass must replace what its target holds, alpha included, not mix with it.
    context.disable(context.BLEND);
    if (flipY) context.pixelStorei(context.UNPACK_FLIP_Y_WEBGL, true);

    const textures = this.loadTextures(pictures);
    const mask = this.parameters.fixSegmentation ? this.fixMask(textures.segmentationMask) : undefined;
    // A replacement picture wins over the blur. With neither, as at a blurStrength of 0, the
    // camera's picture serves as its own background.
    let background = textures.image;
    if (pictures.background) background = textures.background;
    else if (blurStrength > 0) background = this.blur(mask, textures, blurStrength);

    const { pBackgroundComposer } = this;
    pBackgroundComposer.bind();
    this.setGeometry(pBackgroundComposer.attributes.aVertexCoord, pBackgroundComposer.attributes.aTextureCoord);
    this.bindTexture(0, mask ?? textures.segmentationMask);
    this.bindTexture(1, background);
    this.bindTexture(2, textures.image);
    pBackgroundComposer.uniforms.uAlphaTexture(0);
    pBackgroundComposer.uniforms.uBackgroundTexture(1);
    pBackgroundComposer.uniforms.uCameraFrameTexture(2);
    this.drawInto(null);
  }

  /**
   * Frees the programs, buffers, layers and textures and gives up the context last, since deleting
   * needs one that still works. The renderer can't draw after this.
   */
  close(): void {
    const { context } = this;
    context.bindBuffer(context.ARRAY_BUFFER, null);
    context.deleteBuffer(this.positionBuffer);
    context.deleteBuffer(this.indexBuffer);
    context.useProgram(null);
    for (const program of [this.pBackgroundComposer, this.pBlurFast, this.pBlurFastWithMask, this.pAlphaCutter])
      program.destroy();
    for (const { framebuffer, texture } of this.layers) {
      context.deleteFramebuffer(framebuffer);
      context.deleteTexture(texture);
    }
    for (const texture of Object.values(this.textures)) context.deleteTexture(texture);
    releaseContext(context);
  }

  protected loadTextures({ image, resizedImage, segmentationMask, background }: FramePictures): Textures {
    const { context, textures } = this;
    // A picture that isn't ImageData is uploaded with its colours unconverted. The setting belongs
    // to the whole context, so the default is restored even if the upload throws, and the pictures
    // after it are uploaded with that.
    const isVideoFrame = !(image instanceof ImageData);
    if (isVideoFrame) context.pixelStorei(context.UNPACK_COLORSPACE_CONVERSION_WEBGL, context.NONE);
    try {
      this.upload(textures.image, image);
    } finally {
      if (isVideoFrame) context.pixelStorei(context.UNPACK_COLORSPACE_CONVERSION_WEBGL, context.BROWSER_DEFAULT_WEBGL);
    }
    // One of the two is enough: the small copy feeds the blur, and draw skips the blur when there
    // is a background. The other texture keeps its former content, which this draw doesn't read.
    if (background) this.upload(textures.background, background);
    else this.upload(textures.resizedImage, resizedImage);
    this.upload(textures.segmentationMask, segmentationMask);
    return textures;
  }

  /** Smooths the mask's steps, which are as large as the model's pixels, and then makes its edge narrow again. */
  private fixMask(rawMask: WebGLTexture): WebGLTexture {
    const { pBlurFast, pAlphaCutter, parameters } = this;
    const layers = this.fbs.segmentationFix;
    const passes = parameters.fixSegmentationIterations;
    this.startBlur(pBlurFast);
    pBlurFast.uniforms.texture(0);
    this.bindTexture(0, rawMask);
    // With 8 passes of strength 0.25 the reaches are 1.75, 1.5, 1.25 and so on down to 0. The
    // blurred mask stays bound in unit 0, where the alpha cutter reads it.
    this.drawBlurPasses(pBlurFast, { layers, passes, strength: parameters.fixSegmentationBlurStrength, unit: 0 });

    pAlphaCutter.bind();
    this.setGeometry(pAlphaCutter.attributes.aVertexCoord, pAlphaCutter.attributes.aTextureCoord);
    pAlphaCutter.uniforms.uLowerBound(parameters.alphaCutterLowerBound);
    pAlphaCutter.uniforms.uUpperBound(parameters.alphaCutterUpperBound);
    pAlphaCutter.uniforms.uAlphaTexture(0);
    // The layer that the last pass didn't write, as a texture can't be read while it is drawn
    // into. After 8 passes the result lies in layer 1, so the target is layer 0; after 7 it would
    // be the other way round.
    const target = layers[passes % 2 === 0 ? 0 : 1];
    this.drawInto(target);
    return target.texture;
  }

  private blur(mask: WebGLTexture | undefined, textures: Textures, blurStrength: number): WebGLTexture {
    const { pBlurFastWithMask } = this;
    const layers = this.fbs.blur;
    this.startBlur(pBlurFastWithMask);
    pBlurFastWithMask.uniforms.uTextureMask(0);
    pBlurFastWithMask.uniforms.uTextureOriginal(1);
    this.bindTexture(0, mask ?? textures.segmentationMask);
    this.bindTexture(1, textures.resizedImage);
    // The passes go through unit 1, so the mask in unit 0 stays in place for all of them. The
    // first reads the small picture, each later one the layer drawn before it.
    this.drawBlurPasses(pBlurFastWithMask, { layers, passes: BLUR_PASSES, strength: blurStrength, unit: 1 });
    return layers[1].texture;
  }

  private startBlur(program: FastBlurProgram | MaskedBlurProgram) {
    program.bind();
    this.setGeometry(program.attributes.position);
    program.uniforms.iResolution(this.$canvas.width, this.$canvas.height, 0);
    program.uniforms.flip(false);
  }

  /** Blurs across and down in turn, each time less far; the last pass only copies. */
  private drawBlurPasses(
    program: FastBlurProgram | MaskedBlurProgram,
    { layers, passes, strength, unit }: { layers: LayerPair; passes: number; strength: number; unit: number },
  ) {
    for (let pass = 0; pass < passes; pass += 1) {
      // With 8 passes of strength 0.8 this gives 5.6 across, 4.8 down, 4 across and, in the end,
      // 0.
      const reach = (passes - pass - 1) * strength;
      const isAcross = pass % 2 === 0;
      program.uniforms.direction(isAcross ? reach : 0, isAcross ? 0 : reach);
      const target = layers[isAcross ? 0 : 1];
      this.drawInto(target);
      this.bindTexture(unit, target.texture);
    }
  }

  private setGeometry(position: GLint, texture?: GLint) {
    const { context } = this;
    context.bindBuffer(context.ARRAY_BUFFER, this.positionBuffer);
    context.enableVertexAttribArray(position);
    // A corner takes 20 bytes, five floats of 4 each: the position starts at byte 0, the place in
    // the texture at byte 12.
    context.vertexAttribPointer(position, 3, context.FLOAT, false, 20, 0);
    if (texture === undefined) return;
    context.enableVertexAttribArray(texture);
    context.vertexAttribPointer(texture, 2, context.FLOAT, false, 20, 12);
  }

  private drawGeometry() {
    const { context } = this;
    context.bindBuffer(context.ELEMENT_ARRAY_BUFFER, this.indexBuffer);
    context.drawElements(context.TRIANGLES, INDICES.length, context.UNSIGNED_SHORT, 0);
  }

  /** Without a layer, into the canvas. */
  private drawInto(layer: RenderLayer | null) {
    this.context.bindFramebuffer(this.context.FRAMEBUFFER, layer?.framebuffer ?? null);
    this.drawGeometry();
  }

  private bindTexture(unit: number, texture: WebGLTexture) {
    this.context.activeTexture(this.context.TEXTURE0 + unit);
    this.context.bindTexture(this.context.TEXTURE_2D, texture);
  }

  private upload(texture: WebGLTexture, picture: FramePicture) {
    const { context } = this;
    this.bindTexture(0, texture);
    context.texImage2D(context.TEXTURE_2D, 0, context.RGBA, context.RGBA, context.UNSIGNED_BYTE, picture);
  }

  /**
   * Also adds the pair to the list through which onresize and close reach every layer.
   */
  private createTextureLayers(): LayerPair {
    const { context, $canvas } = this;
    const createLayer = () => createFramebufferTexture(context, $canvas.width, $canvas.height);
    const pair: LayerPair = [createLayer(), createLayer()];
    this.layers.push(...pair);
    return pair;
  }
}
