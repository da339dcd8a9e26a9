/*
 * Works out the month's VR or VA from the values kept in a benefit profile. The stored value is
 * checked first, then goes either through a fixed monthly amount, which can be prorated by days of
 * employment, or through the same shift count the agreements use. Both ways return the same
 * partial result, to which the discount, the net and the full sentence are added at the end.
 * Amounts are in centavos, and problems found on the way go into the caller's list of warnings.
 */
import { type Dia, diasEntre, ehDiaIso, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr, duracaoEmHoras } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { PerfilBeneficio, RegraBeneficio, RegrasDoPerfil, TipoDeVale } from '../tipos'
import { descontoDeVrVa, ehIlegivel, regraDeDescontoNoPerfil } from '../transporte/regraDeDesconto'
import { type ContagemDeVales, contagemDosVales, notasDaContagem } from './contagem'
import { porQueZeroDias, temDiaDeEscala } from './dias'
import { contarVales, type ItemDeAlimentacao, type PedidoDosVales, VALE_DO_TIPO } from './itens'
import { REFERENCIA_DAS_REGRAS, regraDoPerfil } from './regras'

/** A conta antes do desconto; `notas` fecha a frase, depois dele. */
interface Bruto extends Pick<ItemDeAlimentacao, 'dias' | 'vales' | 'valorUnitarioCentavos' | 'foraPorque'> {
  conta: string
  notas: string
}

/** Os dias do mês em que havia vínculo, e o que o abriu ou fechou neste mês. */
function vinculoNoMes(mes: Mes, admissao?: Dia | null, desligamentoEm?: Dia | null) {
  const primeiro = `${mes}-01`
  const ultimo = ultimoDiaDoMes(mes)
  // ISO dates sort correctly as text. A missing or unreadable date leaves the month's own edge in
  // place, here and for the exit below.
  const de = ehDiaIso(admissao) && admissao > primeiro ? admissao : primeiro
  const ate = ehDiaIso(desligamentoEm) && desligamentoEm < ultimo ? desligamentoEm : ultimo
  // An event is named only if its date set the edge and falls in this month; an admission in an
  // earlier or later month says nothing.
  const eventos = [
    admissao === de && de.startsWith(mes) && `admitido em ${diaBr(de)}`,
    desligamentoEm === ate && ate.startsWith(mes) && `desligado em ${diaBr(ate)}, último dia trabalhado`,
  ]
  // Both ends count: from the 20th to the 30th of June is 10 + 1 = 11 days. An interval turned
  // backwards, such as an admission after the month, is held at zero.
  return {
    dias: Math.max(0, (diasEntre(de, ate) ?? -1) + 1),
    doMes: Number(ultimo.slice(8)),
    eventos: eventos.filter(Boolean).join('; '),
  }
}

function porMes({ dias, ficha }: PedidoDosVales, valor: number, proporcional: boolean, avisos: string[]): Bruto {
  const vales = Number(temDiaDeEscala(dias))
  // The value is not built from days, so dias stays 0 and vales, 0 or 1, decides whether it is
  // due.
  const bruto = (valorUnitarioCentavos: number, conta: string): Bruto => ({
    dias: 0,
    vales,
    valorUnitarioCentavos,
    notas: '',
    foraPorque: null,
    conta: `${conta} = ${formatarCentavos(vales * valorUnitarioCentavos)}${vales ? '' : ' (sem dia de escala no mês)'}`,
  })
  const { admissao, desligamentoEm } = ficha
  if (proporcional && ehDiaIso(admissao) && ehDiaIso(desligamentoEm) && desligamentoEm < admissao)
    avisos.push(
      `VA mensal proporcional: a data de saída (${diaBr(desligamentoEm)}) é antes da admissão (${diaBr(admissao)}) — confira a ficha; o VA saiu ${formatarCentavos(0)}.`,
    )
  const vinculo = proporcional && dias.origem !== 'nenhuma' && vinculoNoMes(dias.competencia, admissao, desligamentoEm)
  // A full month skips the fraction, so admission on the 1st reads as a plain fixed value.
  if (!vinculo || vinculo.dias === vinculo.doMes) return bruto(valor, 'valor fixo por mês')
  const { dias: deVinculo, doMes, eventos } = vinculo
  return bruto(
    Math.floor((2 * valor * deVinculo + doMes) / (2 * doMes)),
    `valor fixo por mês de ${formatarCentavos(valor)}, proporcional a ${deVinculo} de ${doMes} dias de vínculo${eventos && ` (${eventos})`} (${REFERENCIA_DAS_REGRAS})`,
  )
}

/**
 * Only the first cause found is reported, meals before released reserve before short shifts; null
 * also covers a zero that has none of these causes.
 */
function porQueOPerfilNaoDeu(regra: RegraBeneficio, contagem: ContagemDeVales): string | null {
  const oPerfil = regra.clausula
  if (contagem.vales) return null
  if (contagem.refeitorio)
    return `refeição servida pelo tomador no local — o ${oPerfil} dispensa o vale nesse caso (${REFERENCIA_DAS_REGRAS})`
  if (contagem.reserva)
    return `todos os dias foram de reserva liberada — sem o vale do dia (${REFERENCIA_DAS_REGRAS}, ${oPerfil})`
  return contagem.curtos
    ? `todos os dias têm até ${duracaoEmHoras(regra.jornadaMinimaMin!)} — não dão o vale (${REFERENCIA_DAS_REGRAS}, ${oPerfil})`
    : null
}

function porDia(pedido: PedidoDosVales, regra: RegraBeneficio): Bruto {
  const contagem = contarVales(pedido, regra)
  const { dias, vales, refeitorioConcedido } = contagem
  const valor = regra.valorCentavos
  const contados = contagemDosVales(regra, contagem, porQueZeroDias(pedido.dias, VALE_DO_TIPO[regra.tipo]))
  const concedido = refeitorioConcedido
    ? `; ${refeitorioConcedido} com refeição servida pelo tomador, e a empresa concede o vale mesmo assim (o posto marca "concede mesmo assim")`
    : ''
  return {
    dias,
    vales,
    valorUnitarioCentavos: valor,
    conta: `${contados} = ${vales} vale(s) × ${formatarCentavos(valor)} = ${formatarCentavos(vales * valor)}`,
    notas: concedido + notasDaContagem(regra, contagem),
    foraPorque: porQueOPerfilNaoDeu(regra, contagem),
  }
}

/** Nulo quando o perfil não tem valor para o vale. */
export function itemDoPerfil(
  pedido: PedidoDosVales,
  perfil: PerfilBeneficio,
  tipo: TipoDeVale,
  regras: RegrasDoPerfil | null,
  avisos: string[],
): ItemDeAlimentacao | null {
  const ehVr = tipo === 'VR'
  const [guardado, coparticipacao] = ehVr
    ? [perfil.vrValorDiaCentavos, perfil.vrCoparticipacaoPct]
    : [perfil.vaValorCentavos, perfil.vaCoparticipacaoPct]
  // The warning must come before the early return below, or an unreadable value would make the
  // item vanish without a word.
  for (const ilegivel of [guardado, coparticipacao].filter(ehIlegivel))
    avisos.push(`${tipo} do perfil "${perfil.nome}": "${ilegivel}" não é um número e ficou fora da conta.`)
  const valor = inteiroPositivo(guardado)
  // Zero and absent values end here too, so no item is created for them.
  if (!valor) return null
  // The defaults differ: without a unit, VR is per day and VA per month.
  const mensal = ehVr ? perfil.vrUnidade === 'mes' : perfil.vaUnidade !== 'dia'
  const desconto = regraDeDescontoNoPerfil(perfil, tipo)
  const { conta, notas, ...bruto } = mensal
    ? porMes(pedido, valor, !ehVr && regras?.vaMensalProporcional === true, avisos)
    : porDia(pedido, regraDoPerfil(perfil, tipo, { valorCentavos: valor, descontoPct: desconto?.pct ?? 0 }, regras))
  // Uses the unit value that came back, which prorating may have lowered, so the gross matches the
  // sum shown in conta.
  const brutoCentavos = bruto.vales * bruto.valorUnitarioCentavos
  const salarioCentavos = pedido.ficha.salarioBaseCentavos
  const { centavos, pct, texto } = descontoDeVrVa(desconto, { brutoCentavos, salarioCentavos })
  return {
    tipo,
    origem: 'perfil',
    unidade: mensal ? 'mes' : 'dia',
    ...bruto,
    brutoCentavos,
    descontoPct: pct,
    descontoCentavos: centavos,
    empresaCentavos: brutoCentavos - centavos,
    explicacao: `${tipo} do perfil "${perfil.nome}": ${conta}${texto}${notas}`,
  }
}
