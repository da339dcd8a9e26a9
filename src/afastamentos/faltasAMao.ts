/*
 * Finds the absences entered by hand on days about to be excused, words what will happen to them,
 * and deletes them when the excusing absences are given. The rows that lerFaltasAMao returns are
 * what tirarFaltasAMao expects, and the notice and the removal ask the same permission question,
 * so a user who can't correct the clock gets the same request to the DP from both.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { gravarEmLote } from '@/data/gravacao/lote'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { emLista } from '@/data/texto/basico'
import { entreOsDias } from '@/escalas/conferir/historicoDaEscala'
import { corrigeOPonto } from '@/ponto/frequencia/acessoDaFrequencia'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { lerAtorAtual } from '@/sessao/atual'
import { faltasDosDias } from './diasQueFaltou'
import type { Ocorrencia } from './tipos'

export const AJUSTES = 'frequencia_ajustes'

/**
 * Needs at least one day: the singular branch reads dias[0] unchecked, so both exported callers
 * leave early on an empty list.
 */
const dizer = (dias: readonly Dia[], uma: string, varias: string): string =>
  dias.length > 1
    ? `As faltas de ${emLista(dias.map(diaBr))}, lançadas à mão, ${varias}.`
    : `A falta de ${diaBr(dias[0])}, lançada à mão, ${uma}.`

const podeTirar = (): boolean => {
  const ator = lerAtorAtual()
  return !!ator && corrigeOPonto(ator)
}

const pecaAoDp = (dias: readonly Dia[]): string =>
  dizer(dias, 'continua a descontar: peça ao DP que a tire', 'continuam a descontar: peça ao DP que as tire')

/** O que acontece às faltas destes dias quando eles se abonarem; nulo sem nenhuma. */
export function avisoDasFaltasAMao(dias: readonly Dia[]): string | null {
  if (!dias.length) return null
  return podeTirar() ? dizer(dias, 'sai ao registrar', 'saem ao registrar') : pecaAoDp(dias)
}

/** As lançadas à mão nestes dias, que vêm em ordem: valem mais do que a ausência que os abona. */
export async function lerFaltasAMao(funcionarioId: string, dias: readonly Dia[]): Promise<AjusteDeFrequencia[]> {
  const [de = '', ate = de] = [dias[0], dias.at(-1)]
  if (!de) return []
  const dela = onde('funcionarioId', '==', funcionarioId)
  const ajustes = await lerUmaVez<AjusteDeFrequencia>(AJUSTES, dela, ...entreOsDias(de, ate))
  // The range read also brings days between those asked for; with no absences passed, this narrows
  // the rows to hand-entered faltas on the exact days.
  const { aMao } = faltasDosDias({ ausencias: [], ajustes }, dias)
  return ajustes.filter(({ data }) => aMao.includes(data))
}

/** O dia que estas ausências abonaram deixa de ser falta. Devolve a frase do que se fez; vazia se não havia nenhuma. */
export async function tirarFaltasAMao(
  faltas: readonly AjusteDeFrequencia[],
  ausencias: readonly Pick<Ocorrencia, 'id' | 'data' | 'dataFim' | 'abonouFaltas'>[],
): Promise<string> {
  const dias = faltas.map(({ data }) => data).sort()
  if (!dias.length) return ''
  if (!podeTirar()) return pecaAoDp(dias)
  const abonam = ausencias.flatMap(({ id, data, dataFim, abonouFaltas = [] }) => {
    // Without dataFim the comparison with '' fails and just the absence's own date counts; from
    // 2026-03-10 to 2026-03-12 it takes faltas on the 10th, 11th and 12th.
    const dela = dias.filter(dia => dia === data || (dia > data && dia <= (dataFim ?? '')))
    // The new value replaces the stored list, so days excused earlier are merged in, without
    // repeats.
    const abonou = [...new Set([...abonouFaltas, ...dela])]
    return dela.length ? { name: AUSENCIAS, id, data: { abonouFaltas: abonou }, atualizar: true } : []
  })
  const saem = faltas.map(({ id }) => ({ name: AJUSTES, id, data: {}, apagar: true }))
  // Deletions and marks share one batch, and a rejected batch becomes the request to the DP
  // instead of an error for the caller.
  return gravarEmLote([...saem, ...abonam]).then(
    () => dizer(dias, 'saiu', 'saíram'),
    () => pecaAoDp(dias),
  )
}
