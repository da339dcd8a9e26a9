import { agruparPor } from '@/data/empresa/agruparPor'
import type { AjusteDeFrequencia, SituacaoLancada } from '@/ponto/tipos'
import { ausenciasDaEscalaPorDia, diasAusentes, type FeriasConferidas } from '../conferir/ausencias'
import { type Ausencia, temFaixaDeHorario } from '../jornada/ausenciasPorDia'
import { motivoDaAusencia } from '../jornada/motivosDeAusencia'
import type { Turno } from '../tipos'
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

const COMO_AUSENCIA: Partial<Record<SituacaoLancada, Pick<Ausencia, 'status' | 'motivo' | 'folga'>>> = {
  falta: { status: 'Falta' },
  atestado: { status: 'Atestado' },
  abono: { status: 'Abono' },
  folga: { status: 'Atestado', motivo: 'folga', folga: true },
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

/** Quem foi remanejado tem no destino o seu posto, e folga dele. */
const cobreOutroLugar = ({ origem, remanejoId }: Pick<Turno, 'origem' | 'remanejoId'>): boolean =>
  origem === 'avulso' && !remanejoId

/** As que tiram a pessoa deste turno: a folga é do posto dela, e quem nesse dia se chama para outro lugar vem. */
export const ausenciasNoTurno = <A extends Pick<Ausencia, 'folga'>>(ausencias: readonly A[], turno: Turno) =>
  cobreOutroLugar(turno) ? ausencias.filter(({ folga }) => !folga) : ausencias

/** Por que a pessoa de um turno não vem a ele; nada, se vem. */
export function leitorDasAusencias(ocorrencias: readonly Ausencia[], ferias: readonly FeriasConferidas[] = []) {
  const noSeuPosto = rotulosDeAusencia(ocorrencias, ferias)
  const semFolgas = ocorrencias.filter(({ folga }) => !folga)
  const deQuemCobre = semFolgas.length < ocorrencias.length ? rotulosDeAusencia(semFolgas, ferias) : noSeuPosto
  return (turno: Pick<Turno, 'funcionarioId' | 'data' | 'origem' | 'remanejoId'>): string | undefined =>
    (cobreOutroLugar(turno) ? deQuemCobre : noSeuPosto).get(chaveDoDia(turno.funcionarioId, turno.data))
}
