import { motivoDaAusencia } from '@/afastamentos/motivos'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { AjusteDeFrequencia, SituacaoLancada } from '@/ponto/tipos'
import { ausenciasDaEscalaPorDia, diasAusentes, type FeriasConferidas } from '../conferir/ausencias'
import { type Ausencia, temFaixaDeHorario } from '../jornada/ausenciasPorDia'
import { chaveDoDia } from './celulas'

/** A ausência que vale em cada pessoa e dia: a última lançada. A de parte do dia não tira ninguém do posto. */
export function ausenciaDeCadaDia(ocorrencias: readonly Ausencia[]): Map<string, Ausencia> {
  const inteiras = ocorrencias.filter(ausencia => ausencia.funcionarioId && !temFaixaDeHorario(ausencia))
  const doDia = new Map<string, Ausencia>()
  for (const [funcionarioId, dela] of agruparPor(inteiras, ausencia => ausencia.funcionarioId)) {
    const porId = new Map(dela.map(ausencia => [ausencia.id, ausencia]))
    const comODiaPuro = dela.map(ausencia => ({ ...ausencia, data: String(ausencia.data).slice(0, 10) }))
    for (const [dia, ausencias] of ausenciasDaEscalaPorDia(comODiaPuro))
      doDia.set(chaveDoDia(funcionarioId, dia), porId.get(ausencias.at(-1)!.id)!)
  }
  return doDia
}

function rotuloDaAusencia({ motivo, status, aprovacao }: Ausencia): string {
  const rotulo = motivo ? motivoDaAusencia(motivo).rotulo : status || 'ausente'
  return aprovacao === 'pendente' ? `${rotulo} — a aprovar` : rotulo
}

const COMO_AUSENCIA: Partial<Record<SituacaoLancada, Pick<Ausencia, 'status' | 'motivo'>>> = {
  falta: { status: 'Falta' },
  atestado: { status: 'Atestado' },
  abono: { status: 'Abono' },
  folga: { status: 'Atestado', motivo: 'folga' },
}

/** Os dias que o DP lançou sem trabalho, em Frequência ou na pré-folha: o posto fica tão vazio como com qualquer ausência. */
export const ausenciasDaFrequencia = (ajustes: readonly AjusteDeFrequencia[]): Ausencia[] =>
  ajustes.flatMap(({ id, funcionarioId, data, status }) => {
    const ausencia = COMO_AUSENCIA[status]
    return ausencia ? { id, funcionarioId, data, ...ausencia } : []
  })

/** Por que cada pessoa não vem em cada dia, sob `chaveDoDia`. */
export function rotulosDeAusencia(
  ocorrencias: readonly Ausencia[],
  ferias: readonly FeriasConferidas[] = [],
): Map<string, string> {
  const rotulos = new Map<string, string>()
  for (const [funcionarioId, dela] of agruparPor(ferias, periodo => periodo.funcionarioId))
    for (const dia of diasAusentes(funcionarioId, dela, [])) rotulos.set(chaveDoDia(funcionarioId, dia), 'Férias')
  for (const [chave, ausencia] of ausenciaDeCadaDia(ocorrencias)) rotulos.set(chave, rotuloDaAusencia(ausencia))
  return rotulos
}
