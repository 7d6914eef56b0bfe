import { X509Certificate } from 'node:crypto';

import { generate } from 'selfsigned';

export interface ServerCertificate {
  key: string;
  certificate: string;
  /** As TLS libraries write it: "AB:CD:…". */
  fingerprint256: string;
}

/** A new certificate for this computer only. No authority vouches for it, so a client must know its fingerprint. */
export async function createCertificate(): Promise<ServerCertificate> {
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'PeloraDesktop practice server' }], {
    keySize: 2048,
    algorithm: 'sha256',
    extensions: [
      { name: 'basicConstraints', cA: false },
      { name: 'extKeyUsage', serverAuth: true },
      {
        name: 'subjectAltName',
        altNames: [
          { type: 2, value: 'localhost' },
          { type: 7, ip: '127.0.0.1' },
        ],
      },
    ],
  });
  return { key, certificate: cert, fingerprint256: new X509Certificate(cert).fingerprint256 };
}
