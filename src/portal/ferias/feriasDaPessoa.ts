/*
 * Works out what the holiday screen shows from a person's record, holidays and absences, without
 * reading anything and with today passed in. Cancelled holidays leave first; the others feed both
 * the list of booked holidays and the balance of each accrual period. Years from before the system
 * either enter the sums as settled entries or are left out and reported by a date. Dates are
 * compared as ISO text, whose order is the calendar order.
 */
import { feriasDeAntesDoSistema, type QuemTiraFerias } from '@/afastamentos/ferias/deAntesDoSistema'
import { saldosDosAquisitivos } from '@/afastamentos/ferias/lancamento'
import type { Ferias } from '@/afastamentos/tipos'
import { CANCELADA, datasDasFerias, inicioDoAquisitivo } from '@/cadastro/prazos/periodosDasFerias'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'

export interface FeriasMarcadas {
  inicio: Dia
  fim: Dia
  dias: number
  situacao: 'marcada' | 'em_curso' | 'gozada'
  avisoPublicado: boolean
  /** Quando deu ciência do aviso, no papel ou aqui. */
  comunicadoEm?: Dia
}

export interface PeriodoNoPortal {
  inicio: Dia
  fim: Dia
  situacao: 'correndo' | 'disponivel' | 'vence' | 'vencido' | 'usado'
  diasUsados: number
  diasProgramados: number
  /** Nulo até o período completar um ano. */
  diasRestantes: number | null
  limite: Dia
  entenda: { titulo: string; linhas: { rotulo: string; valor: string }[] }
}

export interface FeriasNoPortal {
  programadas: FeriasMarcadas[]
  periodos: PeriodoNoPortal[]
  /**
   * Sum over completed periods only. Null means that none is complete yet, which is different from
   * 0 days left.
   */
  saldoDias: number | null
  /** As de antes deste dia ainda não estão aqui. */
  faltamAsDeAntesDe?: Dia
}

interface Registros {
  ficha: QuemTiraFerias
  ferias: readonly Ferias[]
  faltas: readonly Dia[]
  /** O início das férias cujo aviso já está nos documentos da pessoa. */
  comAviso: ReadonlySet<Dia>
  hoje: Dia
}

/**
 * The edge is included: on 2027-01-01 a limit of 2027-04-01 is exactly 90 days away and gives
 * 'vence', while 2027-04-02 still gives 'disponivel'.
 */
const DIAS_PERTO_DO_LIMITE = 90

const dias = (n: number) => pluralizar(n, 'dia', 'dias')

export function feriasDaPessoa({ ficha, ferias, faltas, comAviso, hoje }: Registros): FeriasNoPortal {
  const { admissao } = ficha
  const valem = ferias.filter(({ status }) => status !== CANCELADA)
  const programadas = valem
    .map(({ inicio, diasGozados, comunicadoEm, ...resto }): FeriasMarcadas => {
      // An empty end counts as absent too, and is then derived from the start and the days taken.
      const fim = resto.fim || datasDasFerias(inicio, diasGozados).fimISO
      return {
        inicio,
        fim,
        dias: diasGozados,
        situacao: inicio > hoje ? 'marcada' : fim < hoje ? 'gozada' : 'em_curso',
        avisoPublicado: comAviso.has(inicio),
        ...(comunicadoEm && { comunicadoEm }),
      }
    })
    .sort((a, b) => (a.inicio < b.inicio ? -1 : 1))

  // acertadas go into the balances only, never into programadas, so the person doesn't see them as
  // booked holidays. semResposta holds the periods whose past is unknown, and the filter below
  // removes them by their start.
  const { acertadas, semResposta } = feriasDeAntesDoSistema(ficha, valem, faltas)
  const conhecidos = saldosDosAquisitivos(admissao, [...valem, ...acertadas], hoje, faltas).filter(
    ({ periodo }) => !semResposta.some(({ aquisitivoDe }) => aquisitivoDe === periodo.inicioISO),
  )
  const periodos = conhecidos.map((ano): PeriodoNoPortal => {
    const { periodo, direito, faltas: quantasFaltas, jaLancados, saldo, completo } = ano
    // Only holidays that start after today count as booked; one that starts today already counts
    // as used. inicioDoAquisitivo brings aquisitivoDe to a period start before the comparison.
    const aindaVem = valem.filter(
      ({ aquisitivoDe, inicio }) => inicio > hoje && inicioDoAquisitivo(admissao, aquisitivoDe) === periodo.inicioISO,
    )
    // Sold days use up the balance as well, so diasAbono is added. The cap keeps diasUsados from
    // going below zero: with 30 days entered and 20 still to come, 20 are booked and 10 used.
    const diasProgramados = Math.min(
      jaLancados,
      aindaVem.reduce((soma, { diasGozados, diasAbono }) => soma + diasGozados + diasAbono, 0),
    )
    const limite = periodo.concessivoAteISO
    // The order of the tests matters: a zero balance is checked before the limit, so an old year
    // with nothing left reads 'usado' and not 'vencido'.
    return {
      inicio: periodo.inicioISO,
      fim: periodo.fimISO,
      situacao: !completo
        ? 'correndo'
        : saldo === 0
          ? 'usado'
          : limite < hoje
            ? 'vencido'
            : limite <= somarDias(hoje, DIAS_PERTO_DO_LIMITE)
              ? 'vence'
              : 'disponivel',
      diasUsados: jaLancados - diasProgramados,
      diasProgramados,
      diasRestantes: completo ? saldo : null,
      limite,
      entenda: {
        titulo: 'Entenda a conta',
        linhas: [
          {
            rotulo: quantasFaltas ? `Direito, com ${pluralizar(quantasFaltas, 'falta', 'faltas')}` : 'Direito',
            valor: dias(direito),
          },
          { rotulo: 'Já tirou ou vendeu', valor: dias(jaLancados - diasProgramados) },
          { rotulo: 'Já marcou', valor: dias(diasProgramados) },
          { rotulo: 'Faltam marcar', valor: dias(saldo) },
        ],
      },
    }
  })
  const completos = periodos.flatMap(({ diasRestantes }) => (diasRestantes === null ? [] : diasRestantes))
  // reverse() changes the array made by map above, after completos was taken from it. With no
  // semResposta the spread adds nothing, so the key faltamAsDeAntesDe is absent.
  return {
    programadas,
    periodos: periodos.reverse(),
    saldoDias: completos.length ? completos.reduce((soma, n) => soma + n, 0) : null,
    ...(semResposta.length && { faltamAsDeAntesDe: pontoDesdeDaPessoa(ficha) }),
  }
}
