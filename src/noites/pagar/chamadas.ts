import { noServidor } from '@nuvem/cliente/funcoes'

const DOIS_MINUTOS = { prazoMs: 120_000 }

export const acaoDasDiarias = noServidor<typeof import('./servidor/acaoDasDiarias.funcao')>(
  'acaoDasDiarias',
  DOIS_MINUTOS,
)
export const gerarRemessaDeDiarias = noServidor<typeof import('./servidor/gerarRemessaDeDiarias.funcao')>(
  'gerarRemessaDeDiarias',
  DOIS_MINUTOS,
)
