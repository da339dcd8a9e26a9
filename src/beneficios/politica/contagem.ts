/*
 * Turns days of work into a number of vouchers, then explains that number in words. The caller
 * starts from an empty count, has its days added to it in place one at a time, and passes the
 * finished count to the two text functions. Conditions are tested in a fixed order and the first
 * that excludes a day ends the matter, so no day is subtracted twice.
 */
import type { Dia } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { RegraBeneficio } from '../tipos'

export interface PlantaoDoVale {
  /** Nula no dia que só se estima. */
  data: Dia | null
  minutos: number | null
  reservaLiberada?: boolean
}

export interface ContagemDeVales {
  dias: number
  vales: number
  extras: number
  curtos: number
  tolerados: number
  semDuracao: number
  refeitorio: number
  refeitorioConcedido: number
  reserva: number
  foraAdmissao: number
}

export const contagemVazia = (): ContagemDeVales => ({
  dias: 0,
  vales: 0,
  extras: 0,
  curtos: 0,
  tolerados: 0,
  semDuracao: 0,
  refeitorio: 0,
  refeitorioConcedido: 0,
  reserva: 0,
  foraAdmissao: 0,
})

const TOLERANCIA_PADRAO_MIN = 10
/**
 * A tolerance of 0 is respected, since ?? replaces just null and undefined: one minute over then
 * gives the extra voucher.
 */
const toleranciaDe = ({ valeExtraToleranciaMin }: RegraBeneficio): number =>
  valeExtraToleranciaMin ?? TOLERANCIA_PADRAO_MIN

interface DiaNoPosto {
  foraPelaAdmissao: boolean
  refeitorio: boolean
  concedeComRefeitorio: boolean
}

/** Soma um dia de trabalho à contagem: quantos vales ele dá, ou por que não dá nenhum. */
export function contarPlantao(
  contagem: ContagemDeVales,
  regra: RegraBeneficio,
  { minutos, reservaLiberada }: PlantaoDoVale,
  { foraPelaAdmissao, refeitorio, concedeComRefeitorio }: DiaNoPosto,
): void {
  if (foraPelaAdmissao !== false) {
    contagem.foraAdmissao++
    return
  }
  if (reservaLiberada && regra.reservaLiberadaSemVale) {
    contagem.reserva++
    return
  }
  if (refeitorio && regra.refeitorioDoTomador === 'dispensa') {
    if (!concedeComRefeitorio) {
      contagem.refeitorio++
      return
    }
    // No return here: the day goes on through the remaining rules and can still end up in dias or
    // in curtos.
    contagem.refeitorioConcedido++
  }
  if (regra.jornadaMinimaMin) {
    // An unknown duration is noted and the day still counts. The minimum itself is short: with
    // 360, a shift of 360 gives nothing and one of 361 gives a voucher.
    if (minutos === null) contagem.semDuracao++
    else if (minutos <= regra.jornadaMinimaMin) {
      contagem.curtos++
      return
    }
  }
  // With extras above 600 and a tolerance of 10, a shift of 610 is over by 10 and merely
  // tolerated, one voucher; 611 is over by 11 and gives two.
  const passou = regra.valeExtraAcimaDeMin && minutos !== null ? minutos - regra.valeExtraAcimaDeMin : 0
  const extra = passou > toleranciaDe(regra) ? 1 : 0
  if (passou > 0 && !extra) contagem.tolerados++
  contagem.dias++
  contagem.vales += 1 + extra
  contagem.extras += extra
}

/** A cláusula própria de uma condição; sem ela, a do valor. */
export const clausulaDe = (regra: RegraBeneficio, campo: Extract<keyof RegraBeneficio, `${string}Clausula`>): string =>
  regra[campo] || regra.clausula

function toleranciaEmTexto(regra: RegraBeneficio): string {
  const origem = typeof regra.valeExtraToleranciaMin === 'number' ? regra.valeExtraToleranciaClausula : 'padrão'
  return `tolerância de ${toleranciaDe(regra)} min${origem ? `, ${origem}` : ''}`
}

/** "15 dias − 2 de até 6h00 (cláusula 12)": de onde saiu o número de vales. */
export function contagemDosVales(regra: RegraBeneficio, contagem: ContagemDeVales, porQueZero: string | null): string {
  const { dias, curtos, refeitorio, reserva, foraAdmissao, extras } = contagem
  // Rebuilds the starting number from the counted days and the excluded ones. tolerados,
  // semDuracao and refeitorioConcedido stay out because their days already sit in one of these
  // fields; adding them would count a day twice.
  const total = dias + curtos + refeitorio + reserva + foraAdmissao
  // A part whose count is 0 yields 0 or false, and the filter drops it before joining.
  return [
    regra.unidade === 'plantao' ? pluralizar(total, 'plantão', 'plantões') : pluralizar(total, 'dia', 'dias'),
    !total && porQueZero && ` (${porQueZero})`,
    curtos &&
      ` − ${curtos} de até ${duracaoEmHoras(regra.jornadaMinimaMin!)} (${clausulaDe(regra, 'jornadaMinimaClausula')})`,
    reserva && ` − ${reserva} de reserva liberada (${clausulaDe(regra, 'reservaLiberadaClausula')})`,
    refeitorio && ` − ${refeitorio} com refeição servida pelo tomador (${clausulaDe(regra, 'refeitorioClausula')})`,
    foraAdmissao && ` − ${foraAdmissao} fora da regra de admissão (${clausulaDe(regra, 'admitidosClausula')})`,
    extras &&
      ` + ${extras} vale(s) extra(s) por jornada acima de ${duracaoEmHoras(regra.valeExtraAcimaDeMin!)} (${clausulaDe(regra, 'valeExtraClausula')}; ${toleranciaEmTexto(regra)})`,
  ]
    .filter(Boolean)
    .join('')
}

export function notasDaContagem(regra: RegraBeneficio, { tolerados, semDuracao }: ContagemDeVales): string {
  const passaram = tolerados
    ? `; ${tolerados} plantão(ões) passaram de ${duracaoEmHoras(regra.valeExtraAcimaDeMin!)} por até ${toleranciaDe(regra)} min — dentro da tolerância, sem vale extra (${toleranciaEmTexto(regra)})`
    : ''
  const semMedida = semDuracao
    ? `; ${semDuracao} dia(s) sem a duração conhecida foram contados (a regra de até ${duracaoEmHoras(regra.jornadaMinimaMin!)} não pôde ser conferida)`
    : ''
  return passaram + semMedida
}
