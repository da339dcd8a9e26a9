/*
 * Explains to the user why an invoice now withholds a different amount than under the rule in
 * force before 13/10/2026. The same gross amount and contract rule go through the old calculation,
 * kept here, and through the current `calcularRetencoes`; the two results are compared tax by tax.
 * Each tax that changed contributes its reasons, taken from a fixed table of texts and legal
 * references. The heading is then chosen by matching those texts, so wording and heading are tied
 * together.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { TRIBUTOS, TRIBUTOS_RETIDOS } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { ItemDeRetencao } from '../tipos'
import { baseDoInss, PISO_DA_FAMILIA } from './baseDoInss'
import {
  calcularRetencoes,
  type DatasDaNota,
  itemSobre,
  MONITORAMENTO_SEM_INSS,
  type ResultadoDasRetencoes,
  resultadoDosItens,
} from './calcularRetencoes'
import { DEZ_REAIS, parteDe, valorRetido } from './contas'
import { comDeducoesFixas, deducoesDaNota } from './deducoes'
import { semPisCofins } from './parametrosLegais'
import type { RegraDeRetencao } from './tipos'

export type MotivoDaMudanca = { retencao: 'inss' | 'pcc' | 'irrf'; texto: string; norma: string }

export interface MudancaDaRetencao {
  antesCentavos: number
  agoraCentavos: number
  /** Positiva quando o cliente passa a reter mais. */
  diferencaCentavos: number
  motivos: MotivoDaMudanca[]
}

/**
 * The INSS base as it used to be: food was not deducted, and the floor applied even when the
 * contract listed the material values. With a gross of 100_000, a 50% floor and 80_000 of
 * material, the deducted base of 20_000 rises to 50_000.
 */
function baseAntigaDoInss(bruto: number, regra: RegraDeRetencao): number {
  const { materialCentavos, valeTransporteCentavos } = deducoesDaNota(bruto, regra)
  const deduzida = Math.max(0, bruto - materialCentavos - valeTransporteCentavos)
  if (!regra.preveMaterial) return deduzida
  const piso = parteDe(bruto, PISO_DA_FAMILIA[regra.familia])
  // With material foreseen but none itemised, the base was the bare floor, and the transport
  // voucher did not lower it.
  return materialCentavos ? Math.max(piso, deduzida) : piso
}

/** A conta das retenções mudou neste dia: só quem já cobrava antes pode ter retido outro valor. */
const REGRA_NOVA: Dia = '2026-10-13'

/**
 * ISO dates compare correctly as text. A contract starting on the very day of the change, or with
 * no start date, counts as not having been charged under the old rule.
 */
export const cobravaPelaRegraAntiga = (contrato: { vigenciaInicio?: Dia } | undefined): boolean =>
  !!contrato?.vigenciaInicio && contrato.vigenciaInicio < REGRA_NOVA

/** A conta que valeu até 12/10/2026. Só serve para explicar a diferença: nenhuma fatura nova sai por ela. */
function retencoesPelaRegraAntiga(brutoCentavos: number, regra: RegraDeRetencao): ResultadoDasRetencoes {
  const bruto = inteiroPositivo(brutoCentavos)
  const itens = TRIBUTOS.filter(id => regra[`${id}Retido`]).map(id => {
    const pct = regra[`${id}Pct`]
    const base = id === 'inss' ? baseAntigaDoInss(bruto, regra) : bruto
    // An unreadable or non-positive rate becomes 0%, so it withholds nothing instead of spreading
    // NaN through the totals.
    return itemSobre(id, TRIBUTOS_RETIDOS[id].rotulo, base, Number.isFinite(pct) && pct > 0 ? pct : 0)
  })
  // The old minimum applied to PCC alone and let the exact limit through: 4.65% of 21_505 rounds
  // to 1_000 and was withheld, while the current rule exempts it. INSS and IRRF had no minimum
  // here.
  const minimoDoPcc = inteiroPositivo(regra.pccMinimoCentavos)
  return resultadoDosItens(
    bruto,
    itens.filter(({ id, valorCentavos }) => id !== 'pcc' || valorCentavos >= minimoDoPcc),
  )
}

const doInss = (texto: string, norma: string): MotivoDaMudanca => ({ retencao: 'inss', texto, norma })
const doPcc = (texto: string, norma: string): MotivoDaMudanca => ({ retencao: 'pcc', texto, norma })

const MANUAL_DA_REINF = 'Manual da EFD-Reinf v2.1.1.1, cap. I, item 13'

/**
 * `tituloDaMudancaDaRetencao` searches these texts for "órgão federal" and "01/01/2027", so
 * rewording an entry can change the heading shown.
 */
const MOTIVOS = {
  materialNaoDiscriminado: (piso: number) =>
    doInss(
      `O contrato prevê material mas a nota não o discrimina: a base passa a ser o valor BRUTO (antes o sistema usava o piso de ${piso}% — destacava INSS a menor). A dedução só vale com o material discriminado na nota.`,
      'IN RFB 2.110/2022, art. 119, parágrafo único',
    ),
  materialSemPiso: doInss(
    'O contrato traz os valores do material e a nota discrimina: deduz o material sem o piso presumido.',
    'IN RFB 2.110/2022, art. 116',
  ),
  alimentacao: doInss(
    'A alimentação (não paga em dinheiro) discriminada na nota sai da base, como o vale-transporte.',
    'IN RFB 2.110/2022, art. 120, I',
  ),
  inssDispensado: doInss(
    'A retenção desta nota fica abaixo de R$ 10,00 e é dispensada (não se retém nem se destaca).',
    'IN RFB 2.110/2022, art. 115, I',
  ),
  truncado: doInss(
    'O centavo do INSS passa a ser TRUNCADO (antes arredondava): é a regra da EFD-Reinf e o que o tomador que trunca vai reter.',
    MANUAL_DA_REINF,
  ),
  pisoParaCima: doInss(
    'O centavo do INSS passa a ser TRUNCADO e o piso da base arredonda para CIMA (é mínimo): diferença de centavo.',
    `${MANUAL_DA_REINF}; IN RFB 2.110/2022, art. 117`,
  ),
  federalPendente: doPcc(
    'Tomador órgão federal com pagamento a partir de 01/01/2027: o percentual novo da retenção ainda não foi publicado — a fatura sai sem essa previsão.',
    'Lei 9.430/1996, art. 64 (red. LC 214/2025, art. 502)',
  ),
  federal: doPcc(
    'Tomador órgão federal: uma retenção única (IR + CSLL/COFINS/PIS) no lugar dos 4,65% e do IRRF de 1% — com dispensa de R$ 10,00 só fora do Siafi.',
    'IN RFB 1.234/2012, art. 2º, art. 3º §6º e Anexo I',
  ),
  soCsll: doPcc(
    'Pagamento a partir de 01/01/2027: a retenção da Lei 10.833 passa a ser só de CSLL, 1% (o PIS e a COFINS deixam de existir).',
    'LC 214/2025, arts. 509 e 544, III',
  ),
  pccDispensado: doPcc(
    'PIS/COFINS/CSLL de até R$ 10,00 (inclusive exatamente R$ 10,00) é dispensado — por pagamento.',
    'Lei 10.833/2003, art. 31, §3º (redação da Lei 13.137/2015)',
  ),
  irrfDispensado: {
    retencao: 'irrf',
    texto: 'IRRF de até R$ 10,00 é dispensado — por pagamento.',
    norma: 'Lei 9.430/1996, art. 67',
  } satisfies MotivoDaMudanca,
}

/**
 * Called once the INSS amount is known to differ, so it must return at least one reason. Several
 * can apply together, for instance material not itemised plus food now deducted.
 */
function motivosDoInss(bruto: number, regra: RegraDeRetencao): MotivoDaMudanca[] {
  if (regra.familia === 'monitoramento') return [{ retencao: 'inss', ...MONITORAMENTO_SEM_INSS }]
  const { base } = baseDoInss(bruto, regra)
  // The reasons about material and food hold just when the base itself moved; otherwise the
  // difference comes from the cents or from the exemption.
  const outraBase = base !== baseAntigaDoInss(bruto, regra)
  const comMaterial = regra.materialDiscriminadoCentavos > 0
  // Truncated like the current calculation, because the exemption looks at the truncated amount:
  // 11% of 9_090 gives 999 and is exempt, 11% of 9_091 gives 1_000 and is withheld.
  const valor = parteDe(base, regra.inssPct, 'trunca')
  const motivos = [
    outraBase && regra.preveMaterial && !comMaterial && MOTIVOS.materialNaoDiscriminado(PISO_DA_FAMILIA[regra.familia]),
    outraBase && comMaterial && regra.contratoDiscriminaMaterial === true && MOTIVOS.materialSemPiso,
    outraBase && regra.alimentacaoCentavos > 0 && MOTIVOS.alimentacao,
    valor > 0 && valor < DEZ_REAIS && MOTIVOS.inssDispensado,
  ].flatMap(motivo => motivo || [])
  // Nothing specific applied, so the difference is in the rounding. If the base moved, the floor
  // rounded up: 80% of 100_009 went from 80_007 to 80_008. If it did not, the tax was truncated:
  // 11% of 100_005 went from 11_001 to 11_000.
  return motivos.length ? motivos : [outraBase ? MOTIVOS.pisoParaCima : MOTIVOS.truncado]
}

/** O que a regra de 13/10/2026 muda nesta nota, e por quê; nulo quando não muda nada. */
export function mudancaDaRetencao(
  brutoCentavos: number,
  doContrato: RegraDeRetencao,
  datas: DatasDaNota = {},
  baseLegal?: BaseParaCalculo,
): MudancaDaRetencao | null {
  const bruto = inteiroPositivo(brutoCentavos)
  // Percentage deductions are turned into cents once, so both calculations start from the same
  // amounts and `motivosDoInss` can test the cent fields directly.
  const regra = comDeducoesFixas(doContrato, deducoesDaNota(bruto, doContrato))
  const antes = retencoesPelaRegraAntiga(bruto, regra)
  const agora = calcularRetencoes(bruto, regra, datas, baseLegal)
  // Uma conta que parou não retém zero: compará-la inventaria dispensas.
  if (agora.bloqueio) return null
  // Compared per tax, not on the total, since a rise in one could cancel a fall in another.
  const mudou = (id: ItemDeRetencao['id']) => valorRetido(antes.retencoes, id) !== valorRetido(agora.retencoes, id)

  const motivos = mudou('inss') ? motivosDoInss(bruto, regra) : []
  if (regra.orgaoFederal) {
    // For a federal body, PCC and IRRF are two parts of a single withholding, so they share one
    // reason even when both changed.
    if (mudou('pcc') || mudou('irrf')) motivos.push(agora.pendencias.length ? MOTIVOS.federalPendente : MOTIVOS.federal)
  } else {
    // Takes priority over the exemption: on 100_000 paid in 2027, the 1% CSLL is 1_000 and is also
    // exempt, but the reason given is the change of law.
    const soCsll = regra.pccPela === 'lei' && semPisCofins(agora.diaDoPagamento ?? '')
    if (mudou('pcc')) motivos.push(soCsll ? MOTIVOS.soCsll : MOTIVOS.pccDispensado)
    if (mudou('irrf')) motivos.push(MOTIVOS.irrfDispensado)
  }
  const antesCentavos = antes.totalRetidoCentavos
  const agoraCentavos = agora.totalRetidoCentavos
  // Equal totals still produce a notice when some tax changed underneath.
  if (antesCentavos === agoraCentavos && !motivos.length) return null
  return { antesCentavos, agoraCentavos, diferencaCentavos: agoraCentavos - antesCentavos, motivos }
}

export function tituloDaMudancaDaRetencao(motivos: readonly MotivoDaMudanca[] | null | undefined): {
  titulo: string
  antes: string
} {
  // Every reason must match, and an empty or null list matches nothing, so mixed reasons fall
  // through to the general heading.
  const todosFalamDe = (assunto: RegExp) => !!motivos?.length && motivos.every(({ texto }) => assunto.test(texto))
  // Must come before the date test: the text for a pending federal rate mentions both the federal
  // body and 01/01/2027, and the federal heading is the one wanted.
  if (todosFalamDe(/órgão federal/i))
    return {
      titulo: 'Com o cliente órgão federal, a retenção muda',
      antes: 'Sem a marca de órgão federal, a conta daria',
    }
  if (todosFalamDe(/01\/01\/2027/))
    return { titulo: 'Pagamento a partir de 01/01/2027: a retenção muda', antes: 'Pela regra de 2026, a conta daria' }
  return { titulo: 'A regra de retenção mudou em 13/10/2026', antes: 'Nesta conta o contrato vinha retendo' }
}
