import type { TributoRetido } from '@/data/base/tributosRetidos'
import type { FamiliaInss } from '../fatura/fatos'

type Retidos = Record<`${TributoRetido}Retido`, boolean>
type Aliquotas = Record<`${TributoRetido}Pct`, number>

/** O que o tomador retém das faturas de um contrato. As alíquotas são percentuais como digitados: 4.65 é 4,65%. */
export interface RegraDeRetencao extends Retidos, Aliquotas {
  familia: FamiliaInss
  preveMaterial: boolean
  contratoDiscriminaMaterial?: boolean
  /** Em cada dedução, o percentual acima de zero vence o valor fixo. */
  materialDiscriminadoPct?: number
  materialDiscriminadoCentavos: number
  valeTransportePct?: number
  valeTransporteCentavos: number
  alimentacaoPct?: number
  alimentacaoCentavos: number
  /** Com "lei", a alíquota é a do dia do pagamento, e não `pccPct`. */
  pccPela?: 'lei' | 'campo'
  /** Só a conta anterior a 13/10/2026 o lê. */
  pccMinimoCentavos: number
  /** Uma retenção única toma o lugar do PIS/COFINS/CSLL e do IRRF. */
  orgaoFederal?: boolean
  pagaPeloSiafi?: boolean
  /** Os campos que o contador marcou para seguir a lei. */
  seguirLei?: Record<string, boolean>
}

/** O que a nota discrimina: só isso o tomador pode tirar da base do INSS. */
export interface DeducoesDaNota {
  materialCentavos: number
  valeTransporteCentavos: number
  alimentacaoCentavos: number
}
