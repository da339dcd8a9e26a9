import { ehDiaIso } from '@/data/calendario/dias'
import { instanteDoDia, paraMs } from '@/data/calendario/fuso'
import type { AjusteDeFrequencia, Batida, Ponto } from '@/ponto/tipos'
import { ANTES_DA_ENTRADA_MS, DEPOIS_DA_ENTRADA_MS } from '../agenda/entradaDoTurno'
import { fimDoTurno, horasDoTurno, inicioDoTurno, MS_POR_HORA } from '../agenda/turno'
import { type Registros, separados } from '../batidas/registrosDoPonto'
import { ehEntrada } from '../batidas/tiposDeBatida'
import { agruparTurnos, instanteDaBatida, postoDaBatida } from '../batidas/turnosDeBatidas'
import { periodoNaData } from '../jornada/escalaZerada'
import { MINUTOS_DO_DIA } from '../jornada/horas'
import type { Lotacao, Turno } from '../tipos'

export type TipoDeProva =
  /** Bateu a entrada, neste posto. */
  | 'entrada'
  /** Só bateu o almoço ou a saída, neste posto. */
  | 'outra-batida'
  /** Começou uma ronda mostrando o rosto. */
  | 'ronda'
  /** O DP disse que veio nesse dia. */
  | 'dp'
  /** O dia está num lote de presenças. */
  | 'lote'
  /** "Marcar presente", na agenda. */
  | 'marcada'

export interface Prova {
  prova: TipoDeProva
  /** A que horas, se ela o diz. */
  ms: number | null
}

export type BatidaNoPosto = Batida & Pick<Ponto, 'postoId' | 'cobertura'>

export interface RondaComecada {
  funcionarioId: string
  iniciadaEm: string
  autenticacao?: string | null
  postoId?: string | null
}

/** De uma pessoa. As batidas vêm da véspera: a saída de um turno da noite não prova que se veio ao da manhã. */
export interface RegistrosDePresenca {
  batidas?: readonly BatidaNoPosto[]
  rondas?: readonly RondaComecada[]
  ajustes?: readonly Pick<AjusteDeFrequencia, 'funcionarioId' | 'data' | 'status'>[]
  lotacoes?: readonly Lotacao[]
}

type DeTodos = { [Campo in keyof RegistrosDePresenca]: Registros<NonNullable<RegistrosDePresenca[Campo]>[number]> }

/** Os de cada pessoa, para quem pergunta por muitas. */
export function presencasPorPessoa({ batidas = [], rondas = [], ajustes = [], lotacoes = [] }: DeTodos) {
  const [daBatida, daRonda] = [separados(batidas), separados(rondas)]
  const [doAjuste, daLotacao] = [separados(ajustes), separados(lotacoes)]
  return (funcionarioId: string): RegistrosDePresenca => ({
    batidas: daBatida.get(funcionarioId),
    rondas: daRonda.get(funcionarioId),
    ajustes: doAjuste.get(funcionarioId),
    lotacoes: daLotacao.get(funcionarioId),
  })
}

/** Quem sai mais tarde do que devia ainda sai deste turno. */
const DEPOIS_DA_SAIDA_MS = 4 * MS_POR_HORA
/** De um turno de que só se sabe a entrada. */
const SEM_SAIDA_MS = 12 * MS_POR_HORA
/** A entrada que abriu o turno a que uma batida pertence, e a saída que o fecha, não estão mais longe. */
const UM_TURNO_MS = 25 * MS_POR_HORA

type TurnoAProvar = Pick<Turno, 'postoId' | 'data' | 'horario' | 'presencaManual'> & Partial<Pick<Turno, 'estado'>>

function horasDe(turno: TurnoAProvar) {
  const inicio = inicioDoTurno(turno)
  if (inicio === null) {
    // Sem se saber a que horas é, serve o dia inteiro.
    const [de, ate] = [instanteDoDia(turno.data), instanteDoDia(turno.data, MINUTOS_DO_DIA)]
    return { chegaDe: de, chegaAte: ate, inicio: de, saiAte: ate }
  }
  const fim = horasDoTurno(turno.horario).saida ? fimDoTurno(turno) : inicio + SEM_SAIDA_MS
  return {
    chegaDe: inicio - ANTES_DA_ENTRADA_MS,
    chegaAte: inicio + DEPOIS_DA_ENTRADA_MS,
    inicio,
    saiAte: fim + DEPOIS_DA_SAIDA_MS,
  }
}

/** O que há a provar que a pessoa veio a este turno, da prova mais forte à mais fraca. O que cada uma vale, diz `QUEM_ACEITA`. */
export function provasDePresenca(turno: TurnoAProvar, registros: RegistrosDePresenca): Prova[] {
  const { postoId, data, presencaManual, estado } = turno
  if (!ehDiaIso(data)) return []
  const { batidas = [], rondas = [], ajustes = [], lotacoes = [] } = registros
  const { chegaDe, chegaAte, inicio, saiAte } = horasDe(turno)
  const aqui = (onde: string | null | undefined) => (onde || postoId) === postoId
  const primeira = (prova: TipoDeProva, horas: readonly (number | null)[], de: number, ate: number): Prova[] => {
    const dentro = horas.filter(ms => ms !== null && ms >= de && ms <= ate) as number[]
    return dentro.length ? [{ prova, ms: Math.min(...dentro) }] : []
  }

  const emVolta = batidas.filter(batida => {
    const ms = instanteDaBatida(batida)
    return !batida.desconsiderada && ms >= inicio - UM_TURNO_MS && ms <= saiAte + UM_TURNO_MS
  })
  const entradas = emVolta.filter(batida => ehEntrada(batida.tipo) && aqui(postoDaBatida(batida)))
  const semEntrada = agruparTurnos(emVolta).flatMap(({ marks }) => (ehEntrada(marks[0]!.tipo) ? [] : marks))
  const outras = semEntrada.filter(batida => aqui(postoDaBatida(batida)))
  const comORosto = rondas.filter(ronda => ronda.autenticacao === 'facial' && aqui(ronda.postoId))
  const ajuste = ajustes.find(um => um.data === data)
  // O que se disse só daquele dia vale mais do que a presença dada em lote.
  const emLote = !ajuste && lotacoes.some(({ registroExterno }) => periodoNaData(registroExterno, data))
  return [
    ...primeira('entrada', entradas.map(instanteDaBatida), chegaDe, chegaAte),
    ...primeira('outra-batida', outras.map(instanteDaBatida), inicio + 1, saiAte),
    ...primeira(
      'ronda',
      comORosto.map(({ iniciadaEm }) => paraMs(iniciadaEm)),
      chegaDe,
      chegaAte,
    ),
    ...(ajuste?.status === 'presente' || ajuste?.status === 'atraso' ? [{ prova: 'dp' as const, ms: null }] : []),
    ...(emLote ? [{ prova: 'lote' as const, ms: null }] : []),
    // A falta que depois se lança desdiz a marca.
    ...(presencaManual && estado !== 'recusado' ? [{ prova: 'marcada' as const, ms: paraMs(presencaManual) }] : []),
  ]
}

export type Leitor = 'folha' | 'alarme' | 'agenda' | 'diaria' | 'cliente'

/** "avisa": sozinha não chega, e quem decide tem de a ler antes. */
export const QUEM_ACEITA: Readonly<Record<Leitor, Readonly<Record<TipoDeProva, 'vale' | 'avisa' | 'nao'>>>> = {
  folha: { entrada: 'vale', 'outra-batida': 'vale', ronda: 'avisa', dp: 'vale', lote: 'vale', marcada: 'nao' },
  alarme: { entrada: 'vale', 'outra-batida': 'vale', ronda: 'vale', dp: 'vale', lote: 'vale', marcada: 'vale' },
  agenda: { entrada: 'vale', 'outra-batida': 'avisa', ronda: 'vale', dp: 'vale', lote: 'vale', marcada: 'vale' },
  diaria: { entrada: 'vale', 'outra-batida': 'vale', ronda: 'vale', dp: 'vale', lote: 'nao', marcada: 'vale' },
  // Só a entrada cobre um turno.
  cliente: { entrada: 'vale', 'outra-batida': 'avisa', ronda: 'avisa', dp: 'avisa', lote: 'avisa', marcada: 'avisa' },
}

/** As que bastam a este leitor. */
export const provasQueValem = (leitor: Leitor, provas: readonly Prova[]): Prova[] =>
  provas.filter(({ prova }) => QUEM_ACEITA[leitor][prova] === 'vale')
