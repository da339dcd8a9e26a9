import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import { cargaDaEscala, minutosDoHorario } from '@/escalas/jornada/escala'
import { horarioDosMinutos } from '@/escalas/jornada/horas'
import { excessoDiario } from '@/escalas/jornada/jornadaLegal'
import { historicoDaJornada, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Lotacao } from '@/escalas/tipos'
import type { TipoDeBatida } from '../tipos'

/** Os minutos se contam da meia-noite do dia em que o turno começa. A que a pessoa esqueceu diz quem a digitou. */
export type Marcacao = readonly [tipo: TipoDeBatida, minutos: number, lancadoPor?: string]

/** Alguém cujo ponto mostra o que o dos outros não mostra. */
interface Caso {
  desde?: Dia
  ficha?: Partial<Funcionario>
  lotacao?: Partial<Lotacao>
  bater?: (dia: { dia: Dia; deTrabalho: boolean; comuns: readonly Marcacao[] }) => readonly Marcacao[]
}

const MESES_DE_BANCO = 7

/** O dia da escala, no minuto, com este tanto a mais no fim. */
function noMinuto({ horaEntrada, horaSaida, intervaloMin }: Lotacao, aMais = 0): Marcacao[] {
  const entrada = minutosDoHorario(horaEntrada)!
  const saida = minutosDoHorario(horaSaida)!
  const almoco = entrada + 240
  return [
    ['Entrada', entrada],
    ['Saída Almoço', almoco],
    ['Retorno Almoço', almoco + (intervaloMin ?? 60)],
    ['Saída', saida + aMais],
  ]
}

const sem = (marcas: readonly Marcacao[], parte: RegExp) => marcas.filter(([tipo]) => !parte.test(tipo))

export const semAlmoco = (marcas: readonly Marcacao[]) => sem(marcas, /Almoço/)

/** Sete dias seguidos, cada um com o seu defeito; o quinto acaba tão tarde que o sexto começa sem as onze horas. */
function semanaForaDaLei(lotacao: Lotacao, desde: Dia): Caso {
  const jornada = jornadaNaData(lotacao, somarDias(desde, 8))
  const certo = noMinuto(jornada)
  const dias = [
    certo,
    sem(certo, /^Saída$/),
    sem(certo, /Retorno/),
    semAlmoco(certo),
    noMinuto(jornada, 330),
    certo,
    certo,
  ]
  return { bater: ({ dia, comuns }) => dias[diasEntre(desde, dia)! - 8] ?? comuns }
}

const UM_DIA = 24 * 60

const almocoAutomatico = (): Caso => ({
  ficha: { almocoAutomatico: true, almocoAutomaticoMin: 60 },
  bater: ({ comuns }) => semAlmoco(comuns),
})

function almocoFixo(lotacao: Lotacao): Caso {
  const meio = (minutosDoHorario(lotacao.horaEntrada)! + minutosDoHorario(lotacao.horaSaida)!) / 2
  const saida = Math.round(meio / 5) * 5
  const [almocoSaida, almocoVolta] = [saida, saida + (lotacao.intervaloMin ?? 60)].map(horarioDosMinutos)
  return { lotacao: { almocoFixo: true, almocoSaida, almocoVolta } }
}

/** Vinte minutos a mais todo dia, e nenhuma folga para os compensar. */
const bancoVencido = (lotacao: Lotacao, desde: Dia): Caso => ({
  desde: somarMeses(desde, -MESES_DE_BANCO),
  bater: ({ dia, deTrabalho }) => (deTrabalho ? noMinuto(jornadaNaData(lotacao, dia), 20) : []),
})

/** Quem devia ter entrado há pouco, seja que hora for: a presença de agora sempre mostra um que se atrasou e um que falta. */
function plantaoDeAgora(lotacao: Lotacao, { hoje, minuto }: Agora, atraso: number | null): Caso {
  const meiaHora = (minutos: number) => Math.max(0, Math.floor(minutos / 30) * 30)
  const entrada = meiaHora(minuto - 30)
  const duracao = minutosDoHorario(lotacao.horaSaida)! - minutosDoHorario(lotacao.horaEntrada)!
  const horario = {
    horaEntrada: horarioDosMinutos(entrada),
    horaSaida: horarioDosMinutos((entrada + duracao) % UM_DIA),
  }
  return {
    lotacao: {
      ...horario,
      ...historicoDaJornada(lotacao, horario, hoje),
      diasAjustados: [{ data: hoje, trabalha: true }],
    },
    bater({ dia, comuns }) {
      if (dia !== hoje) return comuns
      return atraso === null ? [] : [['Entrada', Math.min(minuto, entrada + atraso)]]
    },
  }
}

const ONZE_HORAS = 11 * 60

/** Entrou há onze horas e ainda não bateu a saída. */
function turnoEsquecido({ hoje, minuto }: Agora): Caso {
  const entrada = minuto - ONZE_HORAS
  const dela = entrada < 0 ? somarDias(hoje, -1) : hoje
  return {
    bater: ({ dia, comuns }) => (dia < dela ? comuns : dia === dela ? [['Entrada', (entrada + UM_DIA) % UM_DIA]] : []),
  }
}

/** O minuto do dia em que os exemplos são feitos. */
export interface Agora {
  hoje: Dia
  minuto: number
}

const CASOS: readonly ((lotacao: Lotacao, desde: Dia, agora: Agora) => Caso)[] = [
  bancoVencido,
  semanaForaDaLei,
  almocoAutomatico,
  almocoFixo,
  almocoAutomatico,
  almocoFixo,
  (lotacao, _, agora) => plantaoDeAgora(lotacao, agora, 25),
  (lotacao, _, agora) => plantaoDeAgora(lotacao, agora, null),
  (_, __, agora) => turnoEsquecido(agora),
]

/** Entre os que trabalham de dia, dentro do limite da lei, e estão na empresa há mais tempo do que o caso mais longo. */
export function casosDoPonto(
  lotacoes: readonly Lotacao[],
  pessoas: ReadonlyMap<string, Funcionario>,
  desde: Dia,
  agora: Agora,
): Map<string, Caso> {
  const deDia = ({ tipoJornada, horaEntrada = '', horaSaida = '' }: Lotacao) =>
    (tipoJornada === '5x2' || tipoJornada === '6x1') && horaEntrada < horaSaida
  const acima = (lotacao: Lotacao) =>
    excessoDiario(lotacao.tipoJornada, cargaDaEscala(lotacao).minutos, agora.hoje).acima
  const servem = lotacoes.filter(lotacao => {
    const { status, admissao = desde, desligamentoEm } = pessoas.get(lotacao.funcionarioId)!
    const haMuito = admissao < somarMeses(desde, -MESES_DE_BANCO)
    return (
      deDia(lotacao) &&
      !acima(lotacao) &&
      deDia(jornadaNaData(lotacao, desde)) &&
      status === 'Ativo' &&
      !desligamentoEm &&
      haMuito
    )
  })
  return new Map(
    servem.slice(0, CASOS.length).map((lotacao, i) => [lotacao.funcionarioId, CASOS[i]!(lotacao, desde, agora)]),
  )
}
