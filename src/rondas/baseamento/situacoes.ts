import type { TrechoDaJanela } from './minutosDasJanelas'

export type SituacaoDoTrecho = TrechoDaJanela['situacao']

/** Como cada parte de uma janela se chama e se pinta, na tela e no papel. */
export const SITUACOES: Readonly<Record<SituacaoDoTrecho, { nome: string; cor: string; frase: string }>> = {
  'no-ponto': { nome: 'No ponto', cor: '#047857', frase: 'no ponto' },
  fora: { nome: 'Fora do ponto', cor: '#dc2626', frase: 'fora do ponto' },
  'sem-sinal': { nome: 'Sem sinal', cor: '#94a3b8', frase: 'sem sinal de GPS' },
  descoberto: { nome: 'Descoberto', cor: '#1e293b', frase: 'sem baseamento aberto' },
}
