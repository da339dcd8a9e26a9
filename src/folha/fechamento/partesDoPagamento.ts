import { type Dia, type Mes, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { reabertoDepoisDe } from './escolhaDaReaberta'

/** O que uma pessoa recebeu, e em que dia. */
export interface ParteDoPagamento {
  em: Dia
  centavos: number
  /** Ninguém disse quando a folha se pagou: o que se disser depois é também o dia desta parte. */
  diaSuposto?: true
}

/** Uma linha de um pagamento que se fechou, se reabriu depois de pago e se fechou de novo com outro dia. */
export interface ComPartesPagas {
  pagoAntes?: readonly ParteDoPagamento[]
  /** O dia do resto, de quem se fechou de novo sozinho: o do cabeçalho é o de todos. */
  diferencaEm?: Dia
}

const juntarPorDia = (partes: readonly ParteDoPagamento[]): ParteDoPagamento[] =>
  [...agruparPor(partes, ({ em }) => em)].map(([em, doDia]) => ({
    em,
    centavos: somaDe(doDia, ({ centavos }) => centavos),
  }))

type PeloMenosUma = [ParteDoPagamento, ...ParteDoPagamento[]]

/** Como o banco as levou: a quem tinha duas fichas, que se juntaram, saíram duas no mesmo dia. */
export function partesUmaAUma(
  centavos: number,
  dia: Dia,
  { pagoAntes = [], diferencaEm = dia }: ComPartesPagas,
): PeloMenosUma {
  let falta = centavos
  const partes = pagoAntes.flatMap(parte => {
    const coube = Math.min(parte.centavos, falta)
    falta -= coube
    return coube > 0 ? { ...parte, centavos: coube } : []
  })
  const [primeira, ...outras] = falta > 0 ? [...partes, { em: diferencaEm, centavos: falta }] : partes
  return primeira ? [primeira, ...outras] : [{ em: pagoAntes[0]?.em ?? dia, centavos: 0 }]
}

/** Só a diferença é do dia novo: quem não mudou, ou mudou para menos, fica com o dia em que recebeu. */
export const partesDoPagamento = (...linha: Parameters<typeof partesUmaAUma>): PeloMenosUma =>
  juntarPorDia(partesUmaAUma(...linha)) as PeloMenosUma

export interface DiasDoPagamento {
  pagaDesde?: Dia
  pagamentoEm: Dia
  pagaAte?: Dia
}

/** Também entre o primeiro dia e o último, se se reabriu mais de uma vez. */
export function sePagouEntre(
  { pagamentoEm, pagaDesde = pagamentoEm, pagaAte = pagamentoEm }: DiasDoPagamento,
  { de, ate }: Periodo,
): boolean {
  const dias = [pagaDesde, pagamentoEm, pagaAte].sort()
  return dias[0]! <= ate && de <= dias.at(-1)!
}

/** O último dia em que alguém recebe desta folha, depois de se pagar também neste. */
export const pagaAteODia = (dia: Dia, { pagaAte = dia }: Pick<DiasDoPagamento, 'pagaAte'>): Dia =>
  pagaAte > dia ? pagaAte : dia

export const sePagouNoMes = (dias: DiasDoPagamento, mes: Mes): boolean =>
  sePagouEntre(dias, { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) })

const somarPorDia = (partes: readonly ParteDoPagamento[]): ParteDoPagamento[] =>
  juntarPorDia(partes).sort((a, b) => compararTexto(a.em, b.em))

// O dia de todos pode mudar depois de fechada a folha: o que é dele fica por dizer.
const O_DE_TODOS = ''

/** O que as linhas de uma folha dizem ter-se pago, ou pagar-se, noutro dia que não o de todos. */
export const pagoNoutrosDias = (linhas: readonly (ComPartesPagas & { liquido: number })[]): ParteDoPagamento[] =>
  somarPorDia(
    linhas
      .filter(({ pagoAntes, diferencaEm }) => pagoAntes || diferencaEm)
      .flatMap(linha => partesDoPagamento(linha.liquido, O_DE_TODOS, linha))
      .filter(({ em, centavos }) => em !== O_DE_TODOS && centavos > 0),
  )

interface FolhaPorDia {
  totalLiquidoCentavos: number
  pagoNoutrosDias?: readonly ParteDoPagamento[]
}

/** O que sai em cada dia de uma folha fechada, do primeiro ao último. */
export function pagamentosPorDia({ totalLiquidoCentavos, pagoNoutrosDias = [] }: FolhaPorDia, diaDeTodos: Dia) {
  const noDeTodos = totalLiquidoCentavos - somaDe(pagoNoutrosDias, ({ centavos }) => centavos)
  return somarPorDia([...pagoNoutrosDias, { em: diaDeTodos, centavos: noDeTodos }]).filter(
    ({ centavos }) => centavos > 0,
  )
}

/** As da linha de uma folha; nenhuma, se ela fechou sem o dia. */
export const partesDaLinha = (
  r: ComPartesPagas & { liquido: number },
  fechamento: { pagamentoEm?: Dia | null } | null | undefined,
): readonly ParteDoPagamento[] =>
  fechamento?.pagamentoEm ? partesDoPagamento(r.liquido, fechamento.pagamentoEm, r) : []

/** Como o contracheque diz quando se pagou: o último dia e, se foram vários, o que se recebeu em cada um. */
export const pagamentoNoContracheque = (partes: readonly ParteDoPagamento[]) => ({
  pagamento: partes.length ? { data: partes.at(-1)!.em } : null,
  ...(partes.length > 1 && { partesDoPagamento: partes }),
})

/** Ao fechar de novo o que já se tinha pago; nada, se ainda não. */
export const avisoDoDiaDaDiferenca = (
  pagamentoEm: Dia | null | undefined,
  reabertaEm: string | null | undefined,
): string | false =>
  reabertoDepoisDe(pagamentoEm, reabertaEm) &&
  `Havendo diferença, diga aqui o dia em que ela se paga: o que já se pagou continua em ${diaBr(pagamentoEm)}.`

/** Se alguém recebe mais do que já recebeu, e ainda não se disse em que dia. */
export const faltaPagar = (linhas: readonly (ComPartesPagas & { centavos: number })[]): boolean =>
  linhas.some(
    ({ centavos, pagoAntes = [], diferencaEm }) =>
      !diferencaEm && centavos > somaDe(pagoAntes, parte => parte.centavos),
  )

export interface LinhaReaberta extends ComPartesPagas {
  centavos: number
  dia: Dia | null
  reabertaEm: string | null | undefined
  /** Quando o dinheiro terá saído, se ninguém disse o dia. */
  diaProvavel?: Dia | null
}

/** Fechada por menos do que se pagou, o dinheiro continua com a pessoa. */
export const recebidoPelaLinha = (centavos: number, { pagoAntes = [] }: ComPartesPagas): number =>
  Math.max(
    centavos,
    somaDe(pagoAntes, parte => parte.centavos),
  )

/** O resto pode ter saído num dia só dela, antes do que agora é o de todos. */
function jaRecebido({ centavos, dia, reabertaEm, ...linha }: LinhaReaberta) {
  const doResto = linha.diferencaEm ?? dia
  if (!doResto || !reabertoDepoisDe(doResto, reabertaEm)) return linha.pagoAntes
  return partesUmaAUma(recebidoPelaLinha(centavos, linha), doResto, linha).filter(({ em }) =>
    reabertoDepoisDe(em, reabertaEm),
  )
}

/** Quem tinha duas fichas, que se juntaram com o mês reaberto, recebeu pelas linhas das duas. */
export const recebidoPelasDuas = (linhas: readonly LinhaReaberta[]): ParteDoPagamento[] =>
  linhas.flatMap(linha => jaRecebido(linha) ?? []).sort((a, b) => compararTexto(a.em, b.em))

/**
 * O que a linha que se fecha de novo leva da que já se tinha pago; nada, se o dia é o mesmo e ela não passou a ter menos
 * (`agoraCentavos`). Fechada sem ele, informa-se depois.
 */
export function oQueSePagouAntes(novoDia: Dia | null, linha: LinhaReaberta, agoraCentavos = Infinity) {
  const { centavos, diaProvavel = null, reabertaEm, pagoAntes } = linha
  const diaDeTodos = reabertoDepoisDe(novoDia, reabertaEm) ? novoDia : null
  // Quem fica com menos tem de guardar o que recebeu, ainda que ninguém tenha dito o dia: o de todos, se já passou, ou o provável.
  const supoeSe = !linha.dia && !pagoAntes && centavos > agoraCentavos
  const recebidas = jaRecebido(supoeSe ? { ...linha, dia: diaDeTodos ?? diaProvavel } : linha) ?? []
  const partes = recebidas.map((parte): ParteDoPagamento => {
    if (!supoeSe && !parte.diaSuposto) return parte
    return diaDeTodos ? { em: diaDeTodos, centavos: parte.centavos } : { ...parte, diaSuposto: true }
  })
  const importa = partes.some(parte => parte.em !== novoDia) || somaDe(partes, parte => parte.centavos) > agoraCentavos
  return importa ? { pagoAntes: partes } : {}
}

/** O que a pessoa recebe a mais, e quando se pagou o resto. */
export interface DiferencaPorPagar {
  centavos: number
  pagoEm: Dia
}

/** Quanto falta pagar a quem se fecha de novo sozinho depois do dia de todos: é só isso que tem outro dia. */
export function diferencaPorPagar(agoraCentavos: number, linha: LinhaReaberta): number {
  if (!reabertoDepoisDe(linha.dia, linha.reabertaEm)) return 0
  return Math.max(0, agoraCentavos - somaDe(jaRecebido(linha) ?? [], ({ centavos }) => centavos))
}
