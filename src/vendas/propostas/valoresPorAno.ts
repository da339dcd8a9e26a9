/*
 * Splits a contract into calendar years and prices each of them, so that a change of taxes at a
 * turn of the year shows in the proposal. anosDoContrato yields the year slices and valoresPorAno
 * adds amounts, outside taxes and warnings. lerValoresPorAno goes the other way and rebuilds the
 * same shape from stored data whose types cannot be relied on. Amounts are in centavos and months
 * are "AAAA-MM" strings.
 */
import { ehMapa } from '@nuvem/comum/valores'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehMes, type Mes, mesesEntre, somarMeses } from '@/data/calendario/dias'
import { inteiro, inteiroPositivo } from '@/data/texto/numeros'
import { semPisCofins } from '@/faturamento/retencoes/parametrosLegais'
import { ibsCbsDoAno, type TributoPorFora } from '@/faturamento/tributos/tributosDoRegime'
import type { RegimeDaProposta } from '@/folha/parametros/formacaoDoPreco'
import type { ValorDoAno } from './tipos'

/**
 * In months, hence fifty years; it limits both the accepted term and the walk through the months.
 */
export const PRAZO_MAXIMO = 600

type AnoDoContrato = Pick<ValorDoAno, 'ano' | 'meses' | 'deMes' | 'ateMes'>

/** O contrato repartido pelos anos do calendário. */
export function anosDoContrato(inicio: unknown, meses: unknown): AnoDoContrato[] {
  const primeiro = String(inicio ?? '').slice(0, 7)
  const prazo = Math.trunc(Number(meses))
  // Written as a negated range so that NaN, which fails both comparisons, is rejected too. A term
  // of 12.9 has already become 12, and a null one 0, which gives no years.
  if (!ehMes(primeiro) || !(prazo >= 1 && prazo <= PRAZO_MAXIMO)) return []
  // The first month counts, hence the minus one: 14 months from 2026-11 end in 2027-12, giving 2
  // months in 2026 and 12 in 2027.
  const ultimo = somarMeses(`${primeiro}-01`, prazo - 1).slice(0, 7)
  const anos: AnoDoContrato[] = []
  for (const mes of mesesEntre(primeiro, ultimo, PRAZO_MAXIMO)) {
    const ano = Number(mes.slice(0, 4))
    const atual = anos.at(-1)
    // Comparing with the last slice is enough because the months come in ascending order.
    if (atual?.ano === ano) {
      atual.meses++
      atual.ateMes = mes
    } else anos.push({ ano, meses: 1, deMes: mes, ateMes: mes })
  }
  return anos
}

interface ContratoPorAno {
  inicio: Mes
  meses: number
  modoTributo: ValorDoAno['modoTributo']
  /** O que o cliente paga por mês naquele ano. */
  mensalDoAno: (ano: number) => number
  regime?: RegimeDaProposta
  baseLegal?: BaseParaCalculo
}

const avisoDoPercentual = (ano: number): string =>
  `O percentual de tributo informado vale também para ${ano}: se ele contém PIS/COFINS, esses tributos deixam de existir em 01/01/2027 — confira com o contador o percentual de ${ano} (a CBS e o IBS vão por fora).`

export const valoresPorAno = (contrato: ContratoPorAno): ValorDoAno[] =>
  anosDoContrato(contrato.inicio, contrato.meses).map(ano => {
    const { modoTributo } = contrato
    const mensalCentavos = contrato.mensalDoAno(ano.ano)
    // The first contract month of the year decides for the whole slice.
    const temPisCofins = !semPisCofins(`${ano.deMes}-01`)
    // No Simples vai tudo dentro do DAS.
    const semNadaPorFora = temPisCofins || contrato.regime === 'simples'
    // The total covers just the contract months of that year: 1_000_00 a month over 2 months gives
    // 2_000_00. The warning needs both a single informed percentage and taxes charged outside the
    // price.
    return {
      ...ano,
      modoTributo,
      mensalCentavos,
      totalCentavos: mensalCentavos * ano.meses,
      temPisCofins,
      porFora: semNadaPorFora ? [] : ibsCbsDoAno(ano.ano, contrato.baseLegal),
      avisos: modoTributo === 'unico' && !semNadaPorFora ? [avisoDoPercentual(ano.ano)] : [],
    }
  })

/** Uma tabela em que todo ano paga o mesmo, e nada vem por fora, não diz nada ao cliente. */
export const valePenaMostrarOsAnos = (anos: readonly ValorDoAno[] | null | undefined): anos is ValorDoAno[] =>
  !!anos?.length &&
  (anos.some(({ porFora }) => porFora.length > 0) || new Set(anos.map(({ mensalCentavos }) => mensalCentavos)).size > 1)

/**
 * Returns a list so that flatMap drops unreadable entries. A pct that is not a finite number
 * becomes null, which keeps it distinct from a real 0.
 */
function lerTributo(tributo: unknown): TributoPorFora[] {
  if (!ehMapa(tributo)) return []
  const { rotulo, pct, situacao, fonte } = tributo
  const lido: TributoPorFora = {
    rotulo: rotulo === 'IBS' ? 'IBS' : 'CBS',
    pct: typeof pct === 'number' && Number.isFinite(pct) ? pct : null,
  }
  if (typeof situacao === 'string') lido.situacao = situacao
  if (typeof fonte === 'string') lido.fonte = fonte
  return [lido]
}

/** Os que estão guardados num papel enviado. */
export function lerValoresPorAno(valor: unknown): ValorDoAno[] | null {
  if (!Array.isArray(valor)) return null
  const lidos = valor.filter(ehMapa).flatMap((guardado): ValorDoAno[] => {
    const ano = inteiro(guardado.ano)
    const { porFora, avisos } = guardado
    // Drops the whole entry when the year is out of range; 2000 and 2100 themselves are accepted.
    if (ano < 2000 || ano > 2100) return []
    // An invalid month becomes "" and the rest of the year is kept.
    const mes = (lido: unknown) => (ehMes(lido) ? lido : '')
    return [
      {
        ano,
        meses: inteiroPositivo(guardado.meses),
        deMes: mes(guardado.deMes),
        ateMes: mes(guardado.ateMes),
        modoTributo: guardado.modoTributo === 'unico' ? 'unico' : 'calculado',
        mensalCentavos: inteiro(guardado.mensalCentavos),
        totalCentavos: inteiro(guardado.totalCentavos),
        temPisCofins: guardado.temPisCofins === true,
        porFora: Array.isArray(porFora) ? porFora.flatMap(lerTributo) : [],
        avisos: Array.isArray(avisos) ? avisos.filter(aviso => typeof aviso === 'string') : [],
      },
    ]
  })
  // An empty result becomes null, so a returned list has at least one year.
  return lidos.length ? lidos : null
}
