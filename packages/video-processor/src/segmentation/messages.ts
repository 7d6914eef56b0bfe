import type { SegmentationRequest } from '../records';

export type SegmentationSettings = { modelKey?: string; processSizeKey: '192x256'; numThreads?: number };

export type SegmentationCommand =
  | { type: 'create'; debug: boolean; modelPath: string; wasmPath: string; settings: SegmentationSettings }
  | ({ type: 'frame' } & SegmentationRequest)
  | { type: 'params'; params: Partial<SegmentationSettings> };

export type SegmentationReply =
  { type: 'ready'; supportsResizedOnlyFrames: boolean } | SegmentationResult | { type: 'error'; error: unknown };

/** The request's own buffers, on their way back, and the mask. */
export type SegmentationResult = {
  type: 'frame';
  /** RGBA bytes: the alpha is the probability of a person times 255. */
  segmentationBuffer: ArrayBuffer;
  segmentationWidth: number;
  segmentationHeight: number;
} & Omit<SegmentationRequest, 'previousSegmentationBuffer'>;
