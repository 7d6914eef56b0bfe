/** The same camera for the processor alone: it needs no more frames, and the original keeps its own settings. */
export async function cloneTrackAt30Fps(track: MediaStreamTrack): Promise<MediaStreamTrack> {
  const clone = track.clone();
  try {
    await clone.applyConstraints({ ...track.getConstraints(), frameRate: 30 });
    return clone;
  } catch (error) {
    clone.stop();
    throw error;
  }
}
