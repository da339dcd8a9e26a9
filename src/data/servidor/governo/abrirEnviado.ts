import { recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Certificado } from './certificado'

const PRAZO_MS = 45_000

/** É o arquivo que diz quantas voltas dá a cifra da senha: um que peça milhões pararia quem espera pelo servidor. */
export async function abrirEnviado(
  { trabalhos, ator }: Pick<Contexto, 'trabalhos' | 'ator'>,
  enviado: Parameters<typeof import('./abrirA1.trabalho')['default']['executar']>[0],
): Promise<Certificado> {
  const sinal = AbortSignal.timeout(PRAZO_MS)
  try {
    const opcoes = { ambiente: ator.orgId, sinal }
    return await trabalhos.fazer<typeof import('./abrirA1.trabalho')>('abrirA1', enviado, opcoes)
  } catch (erro) {
    throw sinal.aborted ? recusa('Este certificado não abriu a tempo. Exporte-o de novo, e tente outra vez.') : erro
  }
}
