/*
 * Works out what one rule of a collective agreement gives a person in a month, and writes the
 * sentence that explains the sum. Monthly rules count zero or one, the others count shifts through
 * contarVales; the unit value, the gross, the discount and the net then follow in that order. The
 * explanation comes last because it quotes the finished amounts. Amounts are in centavos, and a
 * percentage warning goes into the caller's own list.
 */
import { diaBr, duracaoEmHoras } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { PoliticaBeneficio, RegraBeneficio, ValorAcimaDaConvencao } from '../tipos'
import { parteEmCentavos } from '../transporte/regraDeDesconto'
import { type ContagemDeVales, clausulaDe, contagemDosVales, contagemVazia, notasDaContagem } from './contagem'
import { porQueZeroDias, temDiaDeEscala } from './dias'
import { contarVales, foraPelaAdmissao, type ItemDeAlimentacao, type PedidoDosVales, VALE_DO_TIPO } from './itens'
import { percentualDoDesconto, type ValorNoPosto } from './regras'

/**
 * The comparison is strict: a shift of exactly 360 minutes is not reduced, one of 359 is.
 */
const JORNADA_REDUZIDA_MIN = 360

const soParaAdmitidos = (regra: RegraBeneficio): string =>
  `só para admitidos a partir de ${diaBr(regra.admitidosAPartirDe)} (${clausulaDe(regra, 'admitidosClausula')})`

/**
 * The first matching cause wins, so someone outside the admission date is told that even if the
 * post also serves meals. One voucher is enough to return null.
 */
function porQueARegraNaoDeu(regra: RegraBeneficio, contagem: ContagemDeVales): string | null {
  if (contagem.vales) return null
  if (contagem.foraAdmissao) return `${regra.nome}: ${soParaAdmitidos(regra)}`
  if (contagem.refeitorio)
    return `o tomador serve refeição no local — a convenção dispensa o vale (${clausulaDe(regra, 'refeitorioClausula')})`
  if (contagem.reserva)
    return `todos os dias foram de reserva liberada — sem o vale do dia (${clausulaDe(regra, 'reservaLiberadaClausula')})`
  // Null with zero vouchers means that none of these conditions explains it; the explanation then
  // relies on porQueZeroDias.
  if (!contagem.curtos) return null
  // The assertion relies on short shifts being counted only under a rule that has a minimum.
  const minima = regra.jornadaMinimaMin!
  // Whole hours are shortened, so 360 gives "6h"; 390 leaves a remainder and goes through
  // duracaoEmHoras.
  const horas = minima % 60 ? duracaoEmHoras(minima) : `${minima / 60}h`
  return `todos os dias têm até ${horas} — não dão o vale (${clausulaDe(regra, 'jornadaMinimaClausula')})`
}

/** O valor do mês não depende de como foi cada dia: basta haver um de escala. */
function contarOMes(pedido: PedidoDosVales, regra: RegraBeneficio): ContagemDeVales {
  // The 1 is a mark for porQueARegraNaoDeu to find, not a number of days; vales stays at zero and
  // so does the gross.
  if (foraPelaAdmissao(pedido, regra)) return { ...contagemVazia(), foraAdmissao: 1 }
  return { ...contagemVazia(), vales: Number(temDiaDeEscala(pedido.dias)) }
}

/**
 * The text brings its own leading space, so it can be glued straight after the unit value, and is
 * empty when the agreement's value applies.
 */
function notaDoPosto(acima: ValorAcimaDaConvencao | null, regra: RegraBeneficio): string {
  if (!acima) return ''
  const motivo = acima.motivo === 'contrato' ? 'exigência do contrato do tomador' : 'liberalidade da empresa'
  const referencia = acima.referencia ? `: ${acima.referencia}` : ''
  const faculta = regra.valorMaiorClausula ? ` e faculta valor maior, ${regra.valorMaiorClausula}` : ''
  return ` (valor do posto — ${motivo}${referencia}; a convenção garante ${formatarCentavos(regra.valorCentavos)}${faculta})`
}

function ressalvas(
  { minutosPorPlantao: minutos }: PedidoDosVales,
  regra: RegraBeneficio,
  contagem: ContagemDeVales,
): string {
  const doRefeitorio = clausulaDe(regra, 'refeitorioClausula')
  // Called without a day, the function gives one figure for the month. An unknown length falls
  // back to the limit itself, which is not below it, so no reduced-hours note is made on a guess.
  const reduzida =
    ((typeof minutos === 'function' ? minutos() : minutos) ?? JORNADA_REDUZIDA_MIN) < JORNADA_REDUZIDA_MIN
  // Conditions that fail leave false, undefined or a count of 0 in the list; the filter drops them
  // before they could be printed.
  return [
    regra.refeitorioDoTomador === 'naoDispensa' && `; devido mesmo com refeitório do tomador (${doRefeitorio})`,
    contagem.refeitorioConcedido &&
      `; ${contagem.refeitorioConcedido} com refeição servida pelo tomador, e a empresa concede o vale mesmo assim (a convenção não o obriga — ${doRefeitorio})`,
    regra.tempoParcialIntegral &&
      reduzida &&
      `; jornada reduzida: a convenção garante o vale integral (${clausulaDe(regra, 'tempoParcialClausula')})`,
    notasDaContagem(regra, contagem),
  ]
    .filter(Boolean)
    .join('')
}

interface ContaDaRegra {
  politica: PoliticaBeneficio
  regra: RegraBeneficio
  contagem: ContagemDeVales
  acima: ValorAcimaDaConvencao | null
  item: Omit<ItemDeAlimentacao, 'explicacao'>
}

function explicacaoDaRegra(pedido: PedidoDosVales, { politica, regra, contagem, acima, item }: ContaDaRegra): string {
  const { tipo, nome, clausula, desconto, unidade } = regra
  const cabeca = `${tipo} — ${nome} · ${politica.nome}${politica.registro ? ` (${politica.registro})` : ''}: `
  // A monthly rule that gave nothing stops here, before a sentence full of zero amounts.
  if (unidade === 'mes' && !item.vales)
    return `${cabeca}não se aplica${regra.admitidosAPartirDe ? ` — ${soParaAdmitidos(regra)}` : ''}`

  const modo = desconto?.arredondamento === 'paraBaixo' ? 'para baixo' : 'comercial'
  const padrao = politica.arredondamentoConfirmado ? '' : ' — padrão, a confirmar com o contador'
  const pct = `desconto de ${percentualEmTexto(item.descontoPct)}`
  const descontado = `= ${formatarCentavos(item.descontoCentavos)} (${desconto?.clausula || clausula}; arredondamento ${modo}${padrao})`
  const valor = `${formatarCentavos(item.valorUnitarioCentavos)}${notaDoPosto(acima, regra)}`
  if (unidade === 'mes')
    return `${cabeca}valor fixo mensal de ${valor} (${clausula}); ${pct} ${descontado} → ${formatarCentavos(item.empresaCentavos)} líquido para a pessoa`

  // Under "ate" the agreement's figure is a ceiling, so it is shown beside the percentage really
  // applied.
  const permite = desconto?.modo === 'ate' ? ` (a convenção permite até ${percentualEmTexto(desconto.percentual)})` : ''
  const contados = contagemDosVales(regra, contagem, porQueZeroDias(pedido.dias, VALE_DO_TIPO[tipo]))
  return `${cabeca}${contados} = ${item.vales} vale(s) × ${valor} = ${formatarCentavos(item.brutoCentavos)} (${clausula}); ${pct}${permite} ${descontado}${ressalvas(pedido, regra, contagem)}`
}

export function itemDaConvencao(
  pedido: PedidoDosVales,
  politica: PoliticaBeneficio,
  regra: RegraBeneficio,
  valorNoPosto: ValorNoPosto,
  avisos: string[],
): ItemDeAlimentacao {
  const { tipo, unidade, desconto } = regra
  const contagem = unidade === 'mes' ? contarOMes(pedido, regra) : contarVales(pedido, regra)
  // One value serves the whole count, looked up on the first day of the month: "2026-06" asks for
  // 2026-06-01.
  const { valor, acima } = valorNoPosto(pedido.politica.categoria.categoria, regra, `${pedido.dias.competencia}-01`)
  const { pct, aviso } = percentualDoDesconto(desconto)
  if (aviso) avisos.push(`${regra.nome}: ${aviso}.`)
  const brutoCentavos = contagem.vales * valor
  // The percentage falls on the month's total, so rounding happens once: 15 × 3000 = 45,000, 20%
  // is 9000, and 36,000 is left to the company.
  const descontoCentavos = parteEmCentavos(brutoCentavos, pct, desconto?.arredondamento)
  const item: ContaDaRegra['item'] = {
    tipo,
    origem: 'convencao',
    unidade,
    dias: contagem.dias,
    vales: contagem.vales,
    valorUnitarioCentavos: valor,
    brutoCentavos,
    descontoPct: pct,
    descontoCentavos,
    empresaCentavos: brutoCentavos - descontoCentavos,
    foraPorque: porQueARegraNaoDeu(regra, contagem),
  }
  return { ...item, explicacao: explicacaoDaRegra(pedido, { politica, regra, contagem, acima, item }) }
}
