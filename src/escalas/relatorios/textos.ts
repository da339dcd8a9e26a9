/*
 * Holds the wording of the schedule reports: labels, explanatory notes, short phrases for table
 * cells and the highlight figures. The functions are pure and take lines or totals already
 * calculated elsewhere, so they only choose words and format. Durations arrive in minutes and
 * money in centavos. The highlight builders at the end share `quantos`, which counts the lines
 * that meet a condition.
 */
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import { horasEmTexto } from '../jornada/horas'
import type { TotaisDasCoberturas } from './coberturaPorPosto'
import type { CategoriaDaCobertura, CoberturaFeita } from './coberturasDoPeriodo'
import type { LinhaDeLiberacao } from './liberacoesDoPeriodo'
import type { QuemCobriu, SemanaAcima } from './quemMaisCobre'
import type { DiaTrocado, LinhaDeTroca } from './trocasEDiasTrocados'

/* O que a tela e o papel dizem com as mesmas palavras. */

interface Destaque {
  rotulo: string
  valor: string
  apoio?: string
  tom?: Tom
}

/**
 * The Record type demands a label for each category, so a new one without a label does not
 * compile.
 */
export const ROTULOS_DAS_CATEGORIAS: Readonly<Record<CategoriaDaCobertura, string>> = {
  titular: 'Do próprio posto',
  'de-fora': 'De outro posto',
  freelancer: 'Freelancer',
  remanejo: 'Remanejo',
}

export const ROTULOS_DAS_LIBERACOES: Readonly<Record<LinhaDeLiberacao['situacao'], string>> = {
  valendo: 'Valendo',
  vencida: 'Vencida',
  desligada: 'Desligada',
}

export const NOTA_DAS_COBERTURAS =
  'Horas escaladas, e não as batidas no ponto: cada cobertura conta sem o intervalo e sem o que já era da escala da pessoa. Dobra é a que deixa menos de 11h de descanso. Remanejo não é hora a mais.'
export const NOTA_DO_DINHEIRO =
  'O custo é uma estimativa: salário e adicionais de hoje, com 50% de hora extra, sem adicional noturno, reflexos nem encargos. A diária de freelancer fica em Extras a pagar.'
export const NOTA_DA_SEMANA =
  'A semana é a de apuração inteira (segunda a domingo), mesmo quando começa antes do período, contando a escala e todos os turnos da pessoa; o limite é o da lei no dia. Freelancer não entra na conta da semana.'

/**
 * Zero becomes a dash, so that empty cells stand out in a table of hours.
 */
export const horasOuTraco = (minutos: number): string => (minutos ? horasEmTexto(minutos) : '—')
/**
 * Only null becomes a dash. A cost of zero is a known value and is printed as money.
 */
export const custoEmTexto = (centavos: number | null): string => (centavos === null ? '—' : formatarCentavos(centavos))
/**
 * Brings its own leading space, so it can be glued to the word before it and vanish whole when
 * there is no date.
 */
export const emData = (instante: string | null): string => (diaBr(instante) ? ` em ${diaBr(instante)}` : '')
export const quantosTurnos = (n: number): string => pluralizar(n, 'turno', 'turnos')
export const quantasDobras = (n: number): string => pluralizar(n, 'dobra', 'dobras')
/**
 * Zero and null read the same: no rest at all.
 */
export const descansoEmTexto = (minutos: number | null): string =>
  minutos ? `${horasEmTexto(minutos)} de descanso` : 'sem descanso'

export const notaDosSemHorario = (n: number): string =>
  n ? `${pluralizar(n, 'turno sem horário ficou', 'turnos sem horário ficaram')} fora da soma.` : ''

export const noLugarDe = ({ coberto, motivo }: CoberturaFeita): string => (coberto ? `${coberto} · ${motivo}` : motivo)

/**
 * Parts that are false or empty are dropped before joining, so the dot never appears at an end. A
 * current employee with a role shows only the role.
 */
export const apoioDaPessoa = ({ desligado, desligadoEm, funcao }: QuemCobriu): string =>
  [desligado && `desligado${emData(desligadoEm)}`, funcao].filter(Boolean).join(' · ')

/**
 * The count comes first and the time in brackets, both about the double shifts alone.
 */
export const dobrasDaPessoa = ({ vezesDobra, minDobra }: QuemCobriu): string =>
  vezesDobra ? `${vezesDobra} (${horasEmTexto(minDobra)})` : '—'

/**
 * `comMin` is in minutes and the limit in hours, hence the 60. With 2880 minutes and a limit of 44
 * hours, 2880 - 2640 leaves 240 minutes, shown as 4 hours above.
 */
export const horasDaSemana = ({ comMin, limiteHoras }: SemanaAcima): string =>
  `${horasEmTexto(comMin)}, ${horasEmTexto(comMin - limiteHoras * 60)} acima`

export const diasDaTroca = ({ aDia, bDia }: LinhaDeTroca): string =>
  bDia ? `${diaBr(aDia)} ⇄ ${diaBr(bDia)}` : diaBr(aDia)

/**
 * Having `bDia` is what makes it an exchange of days. Without it, B simply works A's day and gives
 * nothing back.
 */
export const explicarTroca = ({ aNome, bNome, aDia, bDia }: LinhaDeTroca): string =>
  bDia
    ? `${aNome} folga ${diaEMes(aDia)} e trabalha ${diaEMes(bDia)}; ${bNome} o contrário`
    : `${bNome} trabalha ${diaEMes(aDia)} no lugar de ${aNome}`

/**
 * Compares names, not user ids. When a trade has no separate decision, `linhaDeTroca` fills both
 * fields from the request, so the two are equal.
 */
export const lancouJaValendo = ({ lancadaPor, autorizadaPor }: LinhaDeTroca): boolean => lancadaPor === autorizadaPor

export const oQueMudou = ({ trabalha }: DiaTrocado): string => (trabalha ? 'Trabalha neste dia' : 'Folga neste dia')

/**
 * Null gives no text, while zero hours would still be written. The locale sets the decimal comma:
 * 1.5 becomes "por 1,5 h".
 */
export const validadeEmTexto = ({ horasDeValidade: horas }: LinhaDeLiberacao): string =>
  horas === null ? '' : `por ${horas.toLocaleString('pt-BR')} h`

/**
 * `conta` may return anything truthy, such as a number or an object. The tone is applied only when
 * the count is above zero, so a warning colour never accompanies a 0.
 */
function quantos<T>(rotulo: string, itens: readonly T[], conta: (item: T) => unknown, tom?: Tom): Destaque {
  const { length } = itens.filter(conta)
  return { rotulo, valor: `${length}`, tom: length ? tom : undefined }
}

export function destaquesDasCoberturas(total: TotaisDasCoberturas, comDinheiro: boolean): Destaque[] {
  // Reassignments are written beside the coverages and not added to their count: 5 and 2 give "5
  // coberturas + 2 remanejos".
  const remanejos = total.turnosRemanejo ? ` + ${pluralizar(total.turnosRemanejo, 'remanejo', 'remanejos')}` : ''
  // A null total shows a dash, and a partial one is marked "incompleto" below. Without
  // `comDinheiro` the whole highlight is left out.
  const custo = { rotulo: 'Custo estimado', valor: custoEmTexto(total.custoCentavos) }
  return [
    {
      rotulo: 'Horas fora da escala',
      valor: horasEmTexto(total.minTotal),
      apoio: pluralizar(total.turnos, 'cobertura', 'coberturas') + remanejos,
    },
    {
      rotulo: 'Dobra',
      valor: horasEmTexto(total.minDobra),
      apoio: `${quantosTurnos(total.turnosDobra)}, já no total`,
      tom: total.turnosDobra ? 'atencao' : undefined,
    },
    { rotulo: 'Freelancer', valor: horasEmTexto(total.minFreelancer) },
    ...(comDinheiro ? [total.custoIncompleto ? { ...custo, apoio: 'incompleto' } : custo] : []),
  ]
}

/**
 * These figures count people, not events: someone with three double shifts adds 1. The spread
 * comes first so that `apoio` can be added to what `quantos` returns.
 */
export const destaquesDeQuemCobre = (pessoas: readonly QuemCobriu[]): Destaque[] => [
  quantos('Pessoas da equipe', pessoas, p => !p.freelancer),
  { ...quantos('Dobra sem 11h de descanso', pessoas, p => p.vezesDobra, 'atencao'), apoio: 'pessoas — interjornada' },
  {
    ...quantos('Semana acima do limite', pessoas, p => p.semanasAcima.length, 'atencao'),
    apoio: 'pessoas — hora extra',
  },
  quantos('Freelancers', pessoas, p => p.freelancer),
]

/**
 * The last figure is the length of `dias`, single days changed outside a trade, and so does not
 * overlap with the trades before it.
 */
export const destaquesDasTrocas = (trocas: readonly LinhaDeTroca[], dias: readonly DiaTrocado[]): Destaque[] => [
  quantos('Trocas valendo', trocas, troca => troca.vale),
  { ...quantos('Desfeitas', trocas, troca => troca.estado === 'desfeita'), apoio: 'não contam como troca' },
  quantos('Com trava liberada', trocas, troca => troca.liberadaPor, 'atencao'),
  { rotulo: 'Dias trocados de uma pessoa', valor: `${dias.length}` },
]

/**
 * The situation has just three values, so the last three figures add up to the first.
 */
export const destaquesDasLiberacoes = (linhas: readonly LinhaDeLiberacao[]): Destaque[] => [
  { rotulo: 'Liberações no período', valor: `${linhas.length}` },
  quantos('Valendo agora', linhas, ({ situacao }) => situacao === 'valendo', 'atencao'),
  quantos('Vencidas', linhas, ({ situacao }) => situacao === 'vencida'),
  quantos('Desligadas antes do prazo', linhas, ({ situacao }) => situacao === 'desligada'),
]
