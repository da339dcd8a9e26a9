/*
 * Counts the lines by situation and turns the counts into the texts of the summary. One pass fills
 * the totals, and the two text functions work only from that result, so figures and phrases agree.
 */
import { pluralizar } from '@/data/texto/basico'
import { progressoDaConciliacao } from '../extratos/progresso'
import type { LinhaNaTela } from './tipos'

export type ContagemDasLinhas = ReturnType<typeof contarLinhasNaTela>

export function contarLinhasNaTela(linhas: readonly Pick<LinhaNaTela, 'situacao' | 'motivoDaEscolha'>[]) {
  const por = { conciliada: 0, ignorada: 0, exata: 0, sugestoes: 0, sem: 0 }
  const motivos = { parecidos: 0, folha: 0, transferencia: 0 }
  for (const { situacao, motivoDaEscolha } of linhas) {
    por[situacao]++
    // Only suggestions have a reason counted, and one without a reason falls under "parecidos"; so
    // the three reasons add up to the suggestions count.
    if (situacao === 'sugestoes') motivos[motivoDaEscolha ?? 'parecidos']++
  }
  const { conciliada: conciliadas, ignorada: ignoradas, ...porCartao } = por
  const total = linhas.length
  // Ignored lines count as done: of 10 lines, with 3 reconciled and 1 ignored, 4 are done and 6
  // are left.
  const feitas = conciliadas + ignoradas
  const faltam = total - feitas
  const progresso = progressoDaConciliacao({ total, pendentes: faltam, ignoradas })
  return { total, faltam, feitas, conciliadas, ignoradas, porCartao, motivos, progresso }
}

export const textoDosMotivos = ({ parecidos, folha, transferencia }: ContagemDasLinhas['motivos']): string =>
  [
    parecidos && pluralizar(parecidos, 'com lançamento parecido', 'com lançamentos parecidos'),
    folha && `${folha} da folha`,
    transferencia && pluralizar(transferencia, 'transferência provável', 'transferências prováveis'),
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * An empty statement is not "all done" and gets no percentage. The breakdown in brackets appears
 * only when some line was ignored.
 */
export function resumoDasLinhas({ total, faltam, feitas, conciliadas, ignoradas, progresso }: ContagemDasLinhas) {
  const s = feitas === 1 ? '' : 's'
  const partes = `${pluralizar(conciliadas, 'conciliada', 'conciliadas')} · ${pluralizar(ignoradas, 'ignorada', 'ignoradas')}`
  return {
    faltam,
    feitas,
    total: pluralizar(total, 'linha', 'linhas'),
    detalheDasFeitas: ignoradas ? `já resolvida${s} (${partes})` : `já conciliada${s}`,
    porcentagem: progresso.conhecido && total ? `${progresso.porcentagem}%` : '',
    tudoFeito: total > 0 && faltam === 0,
  }
}
