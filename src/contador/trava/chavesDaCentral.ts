/*
 * Builds the fixed inventory of keys, giving each a label, unit, scopes and, where it applies, a
 * limit on what it accepts. Two helpers fill in the parts shared by codes and by percentages, and
 * the withholding keys are generated from a table with one row per tax. The list is built at
 * module load and the index by name is derived from it, so a key added to the list can also be
 * looked up.
 */
import type { TributoRetido } from '@/data/base/tributosRetidos'
import type { FaixaDoValor } from '@/data/base/valores'
import { CHAVE_DO_REGIME } from '@/data/contador/mapeamentos'
import type { UnidadeDoValor } from '@/data/contador/valorDoContador'
import { regimesTributarios } from '@/faturamento/fatura/fatos'

export interface ChaveDoInventario {
  chave: string
  rotulo: string
  unidade: UnidadeDoValor
  escopos: readonly string[]
  valores?: readonly string[]
  formato?: string
  faixa?: FaixaDoValor
}

/**
 * Percentages are kept multiplied by 10_000: the percentual translation divides by that, so 25_000
 * reaches a field as 2.5 and the maximum here as 100.
 */
export const DE_ZERO_A_CEM: FaixaDoValor = { min: 0, max: 1_000_000 }

/**
 * A string in aceitos becomes formato and a list becomes valores, so an entry carries one or the
 * other; a single accepted value still has to come in a list.
 */
const codigo = (chave: string, rotulo: string, aceitos: string | readonly string[]): ChaveDoInventario => ({
  chave,
  rotulo,
  unidade: 'codigo',
  escopos: ['cnpj'],
  ...(typeof aceitos === 'string' ? { formato: aceitos } : { valores: aceitos }),
})
const percentual = (chave: string, rotulo: string): ChaveDoInventario => ({
  chave,
  rotulo,
  unidade: 'percentual',
  escopos: ['cnpj'],
  faixa: DE_ZERO_A_CEM,
})
const OS_QUE_SE_RETEM: Record<TributoRetido, string> = {
  inss: 'INSS',
  pcc: 'PIS, COFINS e CSLL',
  irrf: 'o IR',
  iss: 'o ISS',
}

export const chavesDaCentral: readonly ChaveDoInventario[] = [
  codigo(CHAVE_DO_REGIME, 'Regime tributário', regimesTributarios),
  codigo('cnpj.simples.anexo', 'Anexo do Simples (INSS da empresa)', ['I-III', 'IV']),
  percentual('cnpj.simples.aliquota_efetiva', 'Alíquota efetiva do Simples'),
  codigo('cnpj.inscricao_municipal', 'Inscrição municipal', '^[0-9A-Za-z./-]{1,20}$'),
  codigo('cnpj.regime_especial_tributacao', 'Regime especial de tributação da nota', [...'01234569']),
  codigo('cnpj.cnae_principal', 'CNAE principal', '^[0-9]{7}$'),
  codigo('cnpj.cnae_preponderante', 'CNAE preponderante (RAT)', '^[0-9]{7}$'),
  codigo('cnpj.fpas', 'Código FPAS da empresa', '^[0-9]{3}$'),
  codigo('cnpj.municipio_ibge', 'Município da empresa', '^[0-9]{7}$'),
  codigo('cnpj.cst_pis_cofins_padrao', 'Situação tributária do PIS e da COFINS', '^[0-9]{2}$'),
  percentual('cnpj.carga_aproximada.federal', 'Carga aproximada federal da nota'),
  percentual('cnpj.carga_aproximada.estadual', 'Carga aproximada estadual da nota'),
  percentual('cnpj.carga_aproximada.municipal', 'Carga aproximada municipal da nota'),
  percentual('cnpj.tributo_sobre_faturamento', 'Tributo sobre o faturamento (proposta)'),
  percentual('cnpj.tributo_sobre_faturamento.irpj_csll_presumido', 'IRPJ e CSLL do Presumido na proposta'),
  ...Object.entries(OS_QUE_SE_RETEM).map(
    ([tributo, nome]): ChaveDoInventario => ({
      chave: `retencao.sofre.${tributo}`,
      rotulo: `O tomador retém ${nome}`,
      unidade: 'booleano',
      escopos: ['cnpj', 'contrato'],
    }),
  ),
]

/**
 * The null prototype makes a lookup such as 'constructor' give undefined instead of an inherited
 * member.
 */
export const chavesPorNome: Readonly<Record<string, ChaveDoInventario | undefined>> = Object.assign(
  Object.create(null),
  Object.fromEntries(chavesDaCentral.map(uma => [uma.chave, uma])),
)
