import { trabalho } from '@nuvem/servidor/trabalhos/trabalho'

export interface ParaConferirNaLista {
  lista: Uint8Array<ArrayBuffer>
  certificado: Uint8Array<ArrayBuffer>
  emissor: Uint8Array<ArrayBuffer>
}

/** A lista de uma autoridade pode ter milhões de letras. "Não serve": não é dela, ou já passou do prazo. */
export default trabalho(
  async ({ lista, certificado, emissor }: ParaConferirNaLista): Promise<'vale' | 'revogado' | 'não serve'> => {
    const { Certificate, CertificateRevocationList } = await import('pkijs')
    const { lerAsn1 } = await import('./lerAsn1')
    try {
      const lida = new CertificateRevocationList({ schema: lerAsn1(lista) })
      const dela = await lida.verify({ issuerCertificate: Certificate.fromBER(emissor) })
      if (!dela || (lida.nextUpdate && lida.nextUpdate.value.getTime() < Date.now())) return 'não serve'
      return lida.isCertificateRevoked(Certificate.fromBER(certificado)) ? 'revogado' : 'vale'
    } catch {
      return 'não serve'
    }
  },
)
