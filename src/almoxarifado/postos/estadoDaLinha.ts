/*
 * Classifies one post line by how its shortage stands and turns that into the text a paper shows.
 * The state is decided first; the short text uses fixed words for two states and leaves the other
 * three to textoDaFalta, while the long text joins the counts itself and drops the pieces that
 * don't apply.
 */
import type { Dia } from '@/data/calendario/dias'
import { type FaltasDaLinha, faltaDaLinha, textoDaFalta } from '../conferir/patrimonioFaltas'
import type { LinhaDaCobertura } from './patrimonioPosto'

/** Uma linha do posto com o que se prometeu sobre o que falta nela. */
export type LinhaCruzada = LinhaDaCobertura & FaltasDaLinha

export type EstadoDaLinha = 'fora-do-previsto' | 'completo' | 'vencido' | 'sem-justificativa' | 'justificado'

export function estadoDaLinha(linha: LinhaCruzada): EstadoDaLinha {
  // Written as a negated comparison so that NaN is caught here along with zero and negatives.
  if (!(linha.previsto > 0)) return 'fora-do-previsto'
  if (!faltaDaLinha(linha)) return 'completo'
  // Overdue outranks unexplained: with vencidos 1 and semJustificativa 1 the line is 'vencido'.
  if (linha.vencidos > 0) return 'vencido'
  return linha.semJustificativa > 0 ? 'sem-justificativa' : 'justificado'
}

/** O que o papel diz de uma linha. */
export function textoDoEstado(linha: LinhaCruzada, hoje: Dia): string {
  const estado = estadoDaLinha(linha)
  if (estado === 'fora-do-previsto') return 'fora do previsto'
  return estado === 'completo' ? 'completo' : textoDaFalta(linha, hoje)
}

/**
 * An empty reason falls back too, not just null.
 */
export const motivoDosParados = ({ motivoIndisponivel }: LinhaDaCobertura): string =>
  motivoIndisponivel || 'fora de uso'

/** "Rádio HT 2/4 · 1 com prazo VENCIDO · 1 sem justificativa · 1 na assistência". */
export function textoDoPrevisto(linha: LinhaCruzada, hoje: Dia): string {
  const { categoria, previsto, real, vencidos, justificados, semJustificativa } = linha
  const { comAEquipe, foraDoLugar, indisponivel } = linha
  // The real/previsto pair already shows the gap, so a leading "faltam 2 · " is cut; without a
  // separator after the number the text stays whole.
  const falta = textoDaFalta(linha, hoje).replace(/^faltam \d+ · /, '')
  const soExplicado = falta && !vencidos && justificados > 0 && !semJustificativa
  return [
    `${categoria} ${real}/${previsto || '—'}`,
    !previsto && 'fora do previsto',
    falta && falta + (soExplicado ? ' (não é "tem")' : ''),
    comAEquipe > 0 && `${comAEquipe} com a equipe`,
    foraDoLugar > 0 && `${foraDoLugar} fora do lugar (deveria ficar no posto)`,
    indisponivel > 0 && `${indisponivel} ${motivoDosParados(linha)}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
