/*
 * Calculates how much of the current month's benefit will not be used, so that it can be taken out
 * of the next order. The month is counted up to a cutoff day, the lost days are picked from that
 * count, and their worth is limited by what was bought beyond what the month still yields. When no
 * purchase is known, a forecast made as of the first of the month stands in for it and is recorded
 * in the result. The outcome is either an abatement, zero or negative, or a reason why there is
 * none.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { comSinal } from '@/data/texto/dinheiro'
import { type Beneficio, calcularCompraDoMes, mesDaPessoa, type OpcoesDaCompra } from '../compraDeBeneficio'
import type { ModoDaFaltaDoPonto } from '../parametros/faltaDoPonto'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import { vtPorMes } from '../pedidos/compraDaPessoa'
import type { Abatimento } from '../pedidos/tipos'
import { type DiasDoBeneficio, diasDoVale } from '../politica/dias'
import type { MotivoDoDia } from '../politica/tratamentoDoDia'
import type { DiaDaFrequencia } from './diasRealizados'
import { nomeDoMes } from './textos'

export interface MesEmCurso extends Pick<BaseDoPedido, 'config' | 'baseLegal'> {
  func: Funcionario
  lugar: OpcoesDaCompra
  ate: Dia
  frequencia: readonly DiaDaFrequencia[] | null | undefined
}

/** No dia do corte a pessoa ainda pode chegar. */
const jaPassados = ({ frequencia, ate }: MesEmCurso) => (frequencia ?? []).filter(({ data }) => data < ate)

/**
 * The cutoff is passed as today's date, so the month is seen as it stood on that day, whatever the
 * real date is.
 */
const mesAteOCorte = ({ func, config, lugar, ate, baseLegal }: MesEmCurso) =>
  mesDaPessoa(func, config, { ...lugar, hoje: ate }, baseLegal)

/**
 * Attendance alone is not enough: the counted month must also show the day as scheduled and lost
 * to an absence, so a missing punch explained by another reason is left out. The early return
 * avoids counting the month when no absence was reported.
 */
export function diasSemBatida(emCurso: MesEmCurso): Dia[] {
  const frequencia = jaPassados(emCurso).filter(({ status }) => status === 'falta')
  if (!frequencia.length) return []
  return mesAteOCorte(emCurso)
    .contarDias({ modo: 'realizado', frequencia })
    .dias.filter(
      ({ data, escala, motivo }) => escala && motivo === 'falta' && frequencia.some(dia => dia.data === data),
    )
    .map(({ data }) => data)
}

interface ContaDaLinha {
  beneficio: Beneficio
  valorDiaDaLinhaCentavos: number
}

/** O que o sistema teria comprado no primeiro dia do mês. */
function previsaoDoMes(
  { func, config, lugar, baseLegal }: MesEmCurso,
  { beneficio, valorDiaDaLinhaCentavos }: ContaDaLinha,
) {
  // Only occurrences dated before the first are kept, so absences recorded during the month do not
  // lower the forecast.
  const hoje = `${lugar.competencia}-01`
  const ocorrencias = lugar.ocorrencias.filter(({ data }) => data < hoje)
  const compra = calcularCompraDoMes(func, config, { ...lugar, ocorrencias, hoje }, baseLegal)
  if (beneficio !== 'VT') {
    const { dias, carregarCentavos, valorDiaCentavos } = beneficio === 'VR' ? compra.vr : compra.va
    return { dias, centavos: carregarCentavos, valorDia: valorDiaCentavos }
  }
  // Transport is forecast only from a schedule. In the other cases it is 0 days, the amount is 0
  // and the caller stops at "nothing was bought".
  const naEscala = compra.dias.origem === 'escala' && !compra.dias.vtPelaFicha ? compra.dias.vtPrevisto : 0
  // Transport paid by the month counts as one unit: 22 scheduled days become 1, and 0 stays 0.
  const dias = vtPorMes(compra) ? Math.sign(naEscala) : naEscala
  return { dias, centavos: dias * valorDiaDaLinhaCentavos, valorDia: valorDiaDaLinhaCentavos }
}

const NUNCA_SAEM: ReadonlySet<MotivoDoDia> = new Set([
  'folga-da-escala',
  'feriado',
  'antes-da-admissao',
  'fora-do-periodo',
])
const VALE = { VT: 'vt', VR: 'vr', VA: 'va' } as const

function diasPorMotivo(perdidos: DiasDoBeneficio['dias'], { descontos }: DiasDoBeneficio): string {
  // Days are grouped by label rather than by reason, so reasons sharing a label are joined, and
  // those without one end up together as plain absences.
  return [...agruparPor(perdidos, ({ motivo }) => descontos.find(desconto => desconto.motivo === motivo)?.rotulo)]
    .map(
      ([rotulo, dias]) =>
        `${dias.length} dia(s) ${rotulo ?? 'de ausência'} (${dias.map(({ data }) => diaEMes(data)).join(', ')})`,
    )
    .join('; ')
}

export interface ContaEmCurso extends ContaDaLinha {
  comprado: { dias: number; centavos: number } | undefined
  /** Pelos outros pedidos do mesmo mês: zero ou negativo. */
  jaAbatidoCentavos: number
  faltaDoPonto: ModoDaFaltaDoPonto
}

/**
 * Sai o menor de dois: o que valem os dias perdidos até o corte, e o que foi comprado além do que o mês ainda dá.
 * Assim as férias que o pedido já não comprou não saem outra vez.
 */
export function abatimentoDaPessoa(
  emCurso: MesEmCurso,
  conta: ContaEmCurso,
): { abatimento: Abatimento | null; porque: string | null } {
  const { beneficio, valorDiaDaLinhaCentavos: valorDia, jaAbatidoCentavos, faltaDoPonto } = conta
  const { ate, lugar } = emCurso
  // The forecast exists exactly when there is no purchase, which is why the `!` on the next line
  // holds. It also marks the month as bought outside the system further down.
  const previsao = conta.comprado ? null : previsaoDoMes(emCurso, conta)
  const comprado = conta.comprado ?? previsao!
  const oMes = nomeDoMes(lugar.competencia)
  if (comprado.centavos <= 0) return { abatimento: null, porque: `nada foi comprado para ${oMes.toLowerCase()}` }

  const mes = mesAteOCorte(emCurso)
  // Absences known only from attendance count in the 'pedido' mode; in the other modes they are
  // removed before the count. Other attendance statuses pass in either case.
  const frequencia = jaPassados(emCurso).filter(({ status }) => faltaDoPonto === 'pedido' || status !== 'falta')
  const dias = mes.contarDias({ modo: 'realizado', frequencia })
  const vale = VALE[beneficio]
  // The cutoff day itself is included here, although attendance stops the day before. A day counts
  // as lost only if it was scheduled and did not earn this benefit; where the day has no value of
  // its own for the benefit, the `vr` mark decides.
  const perdidos = dias.dias.filter(
    dia => dia.escala && dia.data <= ate && dia.motivo && !NUNCA_SAEM.has(dia.motivo) && !(dia[vale] ?? dia.vr),
  )

  function sobra(): number {
    if (vale === 'vt') {
      // Without a daily value there is nothing to divide by, and a monthly pass does not shrink by
      // days, so neither yields an abatement.
      if (valorDia <= 0 || vtPorMes({ vt: mes.transporte(dias, null), perfil: mes.perfil })) return 0
      // With 3 days lost, 20 bought and 18 still earned, the surplus is min(3, 2) = 2 days. If
      // -10.00 was already abated at 10.00 a day, 1 day remains, worth 10.00.
      return (Math.min(perdidos.length, comprado.dias - dias.vt) - Math.round(-jaAbatidoCentavos / valorDia)) * valorDia
    }
    // Cada um vale o do acordo do seu dia.
    const valorCom = (devolvidos: typeof perdidos) => {
      // The month is priced again with the lost days marked as earned. The day marks and the total
      // must change together, since both go into the same calculation.
      const comEles = dias.dias.map(dia => (devolvidos.includes(dia) ? { ...dia, [vale]: true } : dia))
      const quantos = diasDoVale(dias, vale) + devolvidos.length
      return mes.alimentacao({ ...dias, dias: comEles, [vale]: quantos }, null)[vale].brutoCentavos
    }
    // If the month is worth 530.00 with the lost day and 490.00 without it, a purchase of 530.00
    // gives 40.00, but a purchase of 500.00 gives only 10.00. `jaAbatidoCentavos` is zero or
    // negative, so adding it reduces the result.
    return Math.min(comprado.centavos, valorCom(perdidos)) - valorCom([]) + jaAbatidoCentavos
  }
  // Subtracting from 0 gives a plain 0 when nothing is left, where negating would give -0.
  const centavos = 0 - Math.max(0, perdidos.length && sobra())
  const nada = `nada a abater de ${oMes.toLowerCase()} até ${diaEMes(ate)}`
  // A forecast month goes on even with a zero amount, because the result must still carry
  // `foraDoSistema`.
  if (!centavos && !previsao) return { abatimento: null, porque: nada }

  const postoId = lugar.posto?.id ?? null
  const oQueSai = centavos
    ? `Abatido de ${oMes.toLowerCase()}, até ${diaEMes(ate)}: ${diasPorMotivo(perdidos, dias)} — ${comSinal(centavos)}.`
    : ''
  const porFora = previsao
    ? `${oMes} não tem pedido com esta pessoa, e conta como comprado fora do sistema: vale o que a escala previa${centavos ? '' : `; ${nada}`}. Se ninguém o comprou, ainda se compra num pedido avulso.`
    : ''
  // `dias` is filled only for transport and has the sign of the amount: -20.00 at 10.00 a day
  // becomes -2. The `centavos &&` keeps a zero amount from being divided.
  const abatimento: Abatimento = {
    competencia: lugar.competencia,
    ate,
    centavos,
    postoId,
    dias: vale === 'vt' ? centavos && centavos / valorDia : null,
    frase: `${oQueSai} ${porFora}`.trim(),
    ...(previsao && {
      foraDoSistema: {
        previstoCentavos: previsao.centavos,
        previstoDias: previsao.dias,
        valorDiaCentavos: previsao.valorDia,
        postoId,
      },
    }),
  }
  return { abatimento, porque: null }
}
