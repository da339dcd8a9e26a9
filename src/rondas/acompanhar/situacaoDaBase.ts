/*
 * Turns the computed situation of a base point into a tone and a sentence for whoever follows it.
 * The named situations are answered first; what is left has no usable position, and the last two
 * returns tell why.
 */
import type { Tom } from '@/data/ui/avisos/Selo'
import { type SituacaoNoPonto, soPosicaoImprecisa } from '../baseamento/pontoBase'
import { POSICAO_IMPRECISA } from '../fazer/noticiasDoAparelho'

/** Onde está quem faz um ponto base, dito a quem o acompanha. */
export function dizerSituacaoDaBase(agora: SituacaoNoPonto): { tom: Tom; texto: string } {
  const { situacao, pontoAtual, minutosFora, minutosSemSinal } = agora
  if (situacao === 'no-ponto') return { tom: 'ok', texto: `No ponto: ${pontoAtual?.nome ?? ''}` }
  if (situacao === 'a-caminho') return { tom: 'atencao', texto: `Saiu do ponto há ${minutosFora} min` }
  if (situacao === 'fora') return { tom: 'grave', texto: `Fora do ponto há ${minutosFora} min` }
  if (situacao === 'livre') return { tom: 'neutro', texto: 'Fora das janelas de horário' }
  // Has to come before the final return, which would otherwise report an imprecise position as a
  // silent phone, in the grave tone.
  if (soPosicaoImprecisa(agora)) return { tom: 'atencao', texto: POSICAO_IMPRECISA }
  // Only null means that no position ever came; 0 is a real count and reads "há 0 min".
  return {
    tom: 'grave',
    texto: minutosSemSinal === null ? 'Sem nenhuma posição ainda' : `Sem notícia do celular há ${minutosSemSinal} min`,
  }
}
