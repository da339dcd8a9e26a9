import { X509Certificate } from 'node:crypto'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Certificado } from '@/data/servidor/governo/certificado'
import { DOC_MDP, type DocMdp, docMdpValido } from '../docMdp'

/** No cofre da plataforma: um certificado só, para os documentos de todos os ambientes. */
export const LACRE_NO_COFRE = 'lacre'

/** O que a plataforma escolheu para os documentos de todos os ambientes; só o servidor lê e grava. */
export const AJUSTES_DO_LACRE = 'plataforma_ajustes/lacre'

/** O nome de quem o tem; depois dos dois pontos vem o número do documento dele. */
export const nomeNoCertificado = (pem: string | Buffer | Uint8Array): string =>
  /^CN=(.*)$/m.exec(new X509Certificate(pem).subject)?.[1]?.split(':')[0]?.trim() ?? ''

export const lerDocMdp = async ({ banco }: Pick<Meios, 'banco'>): Promise<DocMdp> =>
  docMdpValido((await banco.ler<{ docMdp: DocMdp }>(AJUSTES_DO_LACRE))?.docMdp)

/** Nulo sem certificado que valha: o documento conclui sem o lacre. */
export async function lacreDaPlataforma(meios: Pick<Meios, 'banco' | 'cofre'>) {
  const [certificado, docMdp] = await Promise.all([meios.cofre.ler<Certificado>('', LACRE_NO_COFRE), lerDocMdp(meios)])
  return certificado && Date.parse(certificado.validoAte) > Date.now()
    ? { ...certificado, docMdp: DOC_MDP[docMdp].nivel }
    : null
}
