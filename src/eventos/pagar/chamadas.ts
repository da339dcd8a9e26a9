import { noServidor } from '@nuvem/cliente/funcoes'
import type { PreviaDoRecibo } from './servidor/gerarRemessaDeDiarias.funcao'

const DOIS_MINUTOS = { prazoMs: 120_000 }

export const acaoDasDiarias = noServidor<typeof import('./servidor/acaoDasDiarias.funcao')>(
  'acaoDasDiarias',
  DOIS_MINUTOS,
)
export const gerarRemessaDeDiarias = noServidor<typeof import('./servidor/gerarRemessaDeDiarias.funcao')>(
  'gerarRemessaDeDiarias',
  DOIS_MINUTOS,
)
export const pagarDiariasPorFora = noServidor<typeof import('./servidor/pagarDiariasPorFora.funcao')>(
  'pagarDiariasPorFora',
  DOIS_MINUTOS,
)

export async function preverRecibo(presencaIds: string[]): Promise<PreviaDoRecibo> {
  const resposta = await gerarRemessaDeDiarias({ acao: 'prever', presencaIds })
  return 'previa' in resposta ? resposta.previa : null
}
