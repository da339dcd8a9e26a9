/*
 * Works out what a backdated raise owes for months that another system paid. It starts at the
 * later of the raise and the admission, goes up to the current month, and prices the old and the
 * new salary of each such month. Positive differences become stretches, and neighbouring months
 * with the same monthly difference share one. The remaining functions word the notice about those
 * months and add up the stretches.
 */
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, type Mes, mesAnterior, mesesEntre, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { RiscoComNome } from '@/escalas/postos/riscoDoPosto'
import type { AjustesDoRisco } from '../adicionais/adicionaisDeRisco'
import { remuneracaoContratual } from '../adicionais/remuneracaoContratual'
import { avosDoVinculo, emAvos } from '../salario/avosDoMes'
import { salarioDaCompetencia } from '../salario/salarioDaCompetencia'
import type { mesesPagosNoutroSistema } from './mesesDaFolha'

export interface FontesDoAumento {
  pagoNoutroSistema: ReturnType<typeof mesesPagosNoutroSistema>
  ajustes: AjustesDoRisco
  riscoNoDia: (dia: Dia) => RiscoComNome | null | undefined
  baseLegal: BaseParaCalculo
  hoje: Dia
}

export interface MesesDoAumento {
  de: Mes
  ate: Mes
  /** Num mês inteiro, do salário e dos adicionais de risco. */
  porMesCentavos: number
  /**
   * The sum for the whole stretch, with each month already prorated, so it can be less than
   * porMesCentavos times the number of months.
   */
  centavos: number
}

/**
 * O que um aumento com efeito para trás deve dos meses que outro sistema pagou: não há aqui folha deles de que a diferença saia.
 * `era` é a ficha pela qual se pagou, e `fica`, a que tem a mudança.
 */
export function aumentoPagoNoutroSistema(
  era: Funcionario,
  fica: Funcionario,
  desde: Dia,
  { pagoNoutroSistema, ajustes, riscoNoDia, baseLegal, hoje }: FontesDoAumento,
): MesesDoAumento[] {
  const trechos: MesesDoAumento[] = []
  const { admissao = '' } = fica
  // ISO dates sort as text, so the second is the later: a raise from 2026-01-01 for someone
  // admitted on 2026-02-10 starts in 2026-02.
  const primeiro = [desde, admissao].sort()[1]!.slice(0, 7)
  for (const mes of mesesEntre(primeiro, hoje).filter(mes => pagoNoutroSistema(fica, mes))) {
    const dia = ultimoDiaDoMes(mes)
    const contrato = fichaNaData(fica, dia)
    // Both sides use the contract of fica on the last day of the month and differ only in salary,
    // so other changes to the contract do not enter the difference.
    const [pago, devido] = [era, fica].map(ficha => {
      const salarioCentavos = salarioDaCompetencia(ficha, mes).centavos ?? 0
      return remuneracaoContratual({ ...contrato, salarioCentavos }, ajustes, riscoNoDia(dia), dia, baseLegal).centavos
    })
    const porMesCentavos = devido! - pago!
    // A skipped month also ends the stretch, because the next one no longer follows its last
    // month.
    if (porMesCentavos <= 0) continue
    const centavos = emAvos(porMesCentavos, avosDoVinculo(mes, admissao).length)
    const aberto = trechos.at(-1)
    // The full-month value is compared, not the prorated one, so a partial first month joins those
    // after it. At 100.00 a month with half of the first, three months make one stretch of 250.00.
    if (aberto?.porMesCentavos === porMesCentavos && aberto.ate === mesAnterior(mes))
      Object.assign(aberto, { ate: mes, centavos: aberto.centavos + centavos })
    else trechos.push({ de: mes, ate: mes, porMesCentavos, centavos })
  }
  return trechos
}

/**
 * Above two months only the first and the last are named, so the list has to come in calendar
 * order.
 */
const emMeses = (meses: readonly Mes[]): string =>
  meses.length > 2 ? `${mesBr(meses[0])} a ${mesBr(meses.at(-1))}` : emLista(meses.map(mesBr))

/** Sem os centavos, não se sabe quanto é. */
export function avisoDosMesesPagosNoutroSistema(meses: readonly Mes[], centavos?: number): string {
  const [foram, deles] = meses.length > 1 ? ['foram pagos', 'deles'] : ['foi pago', 'dele']
  // Zero is treated like a missing amount: the notice then leaves the sum out.
  const quanto = centavos ? ` (${formatarCentavos(centavos)})` : ''
  return `${emMeses(meses)} ${foram} noutro sistema: a diferença ${deles}${quanto} não aparece na Prévia da Folha. Lance-a à mão.`
}

export const totalDoAumento = (trechos: readonly MesesDoAumento[]): number =>
  somaDe(trechos, ({ centavos }) => centavos)
