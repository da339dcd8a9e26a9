import { X509Certificate } from 'node:crypto'
import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import type { Certificado } from '@/esocial/servidor/governo/certificado'

/** No cofre da plataforma: um certificado só, para os documentos de todos os ambientes. */
export const LACRE_NO_COFRE = 'lacre'

/** O nome de quem o tem; depois dos dois pontos vem o número do documento dele. */
export const nomeNoCertificado = (pem: string | Buffer | Uint8Array): string =>
  /^CN=(.*)$/m.exec(new X509Certificate(pem).subject)?.[1]?.split(':')[0]?.trim() ?? ''

/** Nulo sem certificado que valha: o documento conclui sem o lacre. */
export async function lacreDaPlataforma({ cofre }: Pick<Casa, 'cofre'>): Promise<Certificado | null> {
  const certificado = await cofre.ler<Certificado>('', LACRE_NO_COFRE)
  return certificado && Date.parse(certificado.validoAte) > Date.now() ? certificado : null
}
