/*
 * Turns an account balance, and then the abatement of the running month, into the settlement of
 * one order line. `acertoDoSaldo` comes first and takes as much of the balance as the line can
 * carry; `juntarAbatimentoDoMes` receives that result and lowers it further within the same
 * limits. Both measure through `medidaDe`, in whole days for transport and in cents for the other
 * benefits, and convert to money at the end. What does not fit is not lost: it is stated in the
 * text and left for a later order or closing.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { inteiro, repartirProporcional } from '@/data/texto/numeros'
import type { Beneficio } from '../compraDeBeneficio'
import type { Abatimento, AcertoDaLinha, LinhaDoPedido } from '../pedidos/tipos'
import { diasComprados, entre, limitesDoAcerto, TETO_DO_ACERTO, valorComprado } from '../pedidos/valorDaLinha'
import { noPosto, somarPorPosto, totalDosPostos } from './somas'
import { rotuloDaCompetencia } from './textos'
import type { ExtratoDaConta, PorPosto } from './tipos'

interface LinhaDoBeneficio {
  beneficio: Beneficio
  linha: LinhaDoPedido
}

/** O transporte se acerta em dias inteiros; os outros vales, em centavos. */
function medidaDe({ beneficio, linha }: LinhaDoBeneficio) {
  const emDias = beneficio === 'VT'
  const carga = emDias ? diasComprados(linha) : valorComprado(linha)
  // With a unit of 1 the same arithmetic serves both cases: quantities are multiplied by the unit
  // to become cents.
  return {
    emDias,
    unidade: emDias ? inteiro(linha.valorDiaCentavos) : 1,
    caber: (quanto: number) => entre(quanto, ...limitesDoAcerto(carga)),
  }
}

const emLista = (porPosto: PorPosto): AcertoDaLinha['porPosto'] =>
  Object.entries(somarPorPosto(porPosto))
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([postoId, centavos]) => ({ postoId, centavos }))

function fraseDoResto(resto: number, noTeto: boolean, unidade: number): string {
  // The reason is inferred from the size of the remainder: at the ceiling it is the cap, below one
  // unit it is a fraction of a day, and otherwise the credit exceeded the load.
  if (!resto) return ''
  const semTeto = Math.abs(resto) < unidade ? 'menos que um dia de passagem' : 'crédito maior que a carga deste mês'
  const porque = noTeto
    ? `saldo maior que ${TETO_DO_ACERTO}× a carga deste pedido — mês curto, volta de férias ou dobras acumuladas; se nada disso explica, confira a apuração`
    : semTeto
  return ` Fica no saldo para o próximo pedido: ${comSinal(resto)} (${porque}).`
}

function fraseDaFonte({ fonte }: ExtratoDaConta): string {
  if (!fonte?.porNome) return ''
  const quando = dataHoraBr(fonte.em)
  return ` Apuração de ${rotuloDaCompetencia(fonte.competencia)} v${fonte.versao}, feita por ${fonte.porNome}${quando && ` em ${quando}`}.`
}

/** Quanto do saldo a linha comporta. */
export function acertoDoSaldo({
  extrato,
  ...pedido
}: LinhaDoBeneficio & { extrato: ExtratoDaConta }): AcertoDaLinha | null {
  const { saldo, apuradoAte, saldoPorPosto, movimentos } = extrato
  const { emDias, unidade, caber } = medidaDe(pedido)
  // Besides an empty balance, a line without a daily value stops here, before the division by the
  // unit.
  if (!saldo || !apuradoAte || unidade <= 0) return null
  // Truncation goes toward zero on both sides: at 10.00 a day, 25.50 becomes 2 days and -25.50
  // becomes -2, so a part of a day is neither paid nor taken.
  const devido = Math.trunc(saldo / unidade)
  const quanto = caber(devido)
  if (!quanto) return null
  const centavos = quanto * unidade
  // True only at the upper limit: 50 days owed and 40 accepted. At the lower limit -25 is less
  // than -20, so a credit larger than the load is not flagged.
  const noTeto = devido > quanto
  // When the posts already add up to the amount they are used as they are; otherwise the amount is
  // divided in proportion to their balances.
  const porPosto =
    totalDosPostos(saldoPorPosto) === centavos ? saldoPorPosto : repartirProporcional(centavos, saldoPorPosto)
  // The employee's discount follows the paid share of the balance: 1.01 with 400.00 of 800.00 paid
  // gives 0.51. Transport has none.
  const desconto = emDias ? 0 : inteiro((extrato.saldoDescontoCentavos * centavos) / saldo)

  const osDias = emDias ? `${quanto < 0 ? '−' : '+'}${Math.abs(quanto)} dia(s) × ${formatarCentavos(unidade)} = ` : ''
  const causa = saldo > 0 ? 'a pessoa trabalhou além do comprado' : 'sobrou crédito no cartão'
  const ultimos = movimentos.filter(movimento => movimento.tipo !== 'acerto' && movimento.centavos).slice(-3)
  const porQue = [
    `Acerto da conta corrente: ${osDias}${comSinal(centavos)} (saldo ${comSinal(saldo)} apurado até ${rotuloDaCompetencia(apuradoAte)}: ${causa}). `,
    ultimos.map(({ texto }) => texto).join(' '),
    fraseDoResto(saldo - centavos, noTeto, unidade),
    desconto
      ? ` Desconto do empregado que acompanha este crédito: ${formatarCentavos(desconto)} na folha deste mês.`
      : '',
    fraseDaFonte(extrato),
  ].join('')
  return {
    centavos,
    dias: emDias ? quanto : null,
    saldoCentavos: saldo,
    apuradoAte,
    noTeto,
    porQue,
    porPosto: emLista(porPosto ?? noPosto(null, centavos)),
    ...(desconto !== 0 && { descontoNaFolhaCentavos: desconto }),
  }
}

/** O abatimento só tira, e nunca mais do que a linha carrega. */
export function juntarAbatimentoDoMes({
  regular,
  abatimento,
  ...pedido
}: LinhaDoBeneficio & { regular: AcertoDaLinha | null; abatimento: Abatimento | null }): AcertoDaLinha | null {
  const { emDias, unidade, caber } = medidaDe(pedido)
  if (!abatimento || unidade <= 0) return regular
  const medida = emDias ? 'dias' : 'centavos'
  const antes = inteiro(regular?.[medida])
  // The inner minimum ignores a positive abatement and the outer one keeps the limits from adding
  // anything. With a load of 20 days, -19 already on the line and -3 asked for, the limit is -20,
  // so only -1 is taken.
  const tirado = Math.min(0, caber(antes + Math.min(0, inteiro(abatimento[medida]))) - antes)
  const centavos = tirado * unidade
  // When nothing fits, the regular settlement stands alone. The exception is a zero abatement with
  // `foraDoSistema`, which must still be recorded on the line.
  if (!centavos && (abatimento.centavos || !abatimento.foraDoSistema)) return regular

  const resto = abatimento.centavos - centavos
  const frase = resto
    ? `${abatimento.frase} Entrou ${comSinal(centavos)}: a carga deste pedido não comporta mais — o resto (${comSinal(resto)}) fica para o fechamento de ${rotuloDaCompetencia(abatimento.competencia)}.`
    : abatimento.frase
  // The list is turned back into maps by post so that the abatement is added to its own post's
  // share instead of creating a second entry.
  const postos = (regular?.porPosto ?? []).map(parte => noPosto(parte.postoId, parte.centavos))
  // The first three values serve only when there is no regular settlement, since the spread
  // replaces them. The fields after it must stay after it, or the old amounts would return.
  // `mesCorrente` keeps what actually entered, not what was asked for, so it can be told apart
  // from the regular part until its month is closed.
  return {
    saldoCentavos: 0,
    apuradoAte: '',
    noTeto: false,
    ...regular,
    centavos: (regular?.centavos ?? 0) + centavos,
    dias: emDias ? antes + tirado : null,
    porPosto: emLista(somarPorPosto(...postos, noPosto(abatimento.postoId, centavos))),
    porQue: regular ? `${regular.porQue} ${frase}` : frase,
    mesCorrente: { ...abatimento, centavos, dias: emDias ? tirado : null, frase },
  }
}
