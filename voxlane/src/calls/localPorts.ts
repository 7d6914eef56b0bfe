type LocalCandidates = { getLocalCandidates?: () => RTCIceCandidate[] };

/** The UDP ports on which media arrive. Not every browser tells them. */
export function readLocalPorts(connection: RTCPeerConnection | undefined): number[] {
  const ports = (connection?.getReceivers() ?? []).flatMap(({ transport }) => {
    const { iceTransport } = transport ?? {};
    const candidates = (iceTransport as LocalCandidates | undefined)?.getLocalCandidates?.() ?? [];
    return candidates.flatMap(({ protocol, port }) => (protocol === 'udp' && port ? [port] : []));
  });
  return [...new Set(ports)];
}
