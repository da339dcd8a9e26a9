/*
 * Maps the company's financial categories to the accounting office's chart of accounts. It builds
 * one key per category, with the other side of the entries added, and examines the value stored
 * under such a key. `problemasDoDePara` reports what makes a value unacceptable, while
 * `avisosDoDePara` merely points out an unusual combination.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { PREFIXO_DO_DE_PARA } from '@/data/contador/dePara'
import { aparado } from '@/data/texto/basico'
import { type CategoriaFinanceira, SEM_CATEGORIA } from '@/financeiro/plano/planoDeContas'
import type { ChaveDoInventario } from '../trava/chavesDaCentral'

export const chaveDoDePara = (categoria: string): string => PREFIXO_DO_DE_PARA + categoria

/** O outro lado dos lançamentos, que o plano de contas do financeiro não tem. */
export const CONTRAPARTIDAS = {
  clientes: 'Clientes a receber',
  tributos_retidos: 'Tributos retidos a recuperar',
  fornecedores: 'Fornecedores a pagar',
}

/** `categorias` é o plano efetivo do ambiente. */
export const chavesDoDePara = (categorias: readonly Pick<CategoriaFinanceira, 'id' | 'nome'>[]): ChaveDoInventario[] =>
  [...Object.entries(CONTRAPARTIDAS).map(([id, nome]) => ({ id, nome })), ...categorias, SEM_CATEGORIA].map(
    ({ id, nome }) => ({ chave: chaveDoDePara(id), rotulo: `De-para: ${nome}`, unidade: 'tabela', escopos: ['cnpj'] }),
  )

/**
 * `problemasDoDePara` checks the last three; `categoria_tarvo` is not examined there.
 */
export interface DeParaDaConta {
  categoria_tarvo: string
  conta_do_escritorio: string
  natureza_ecd: string
  referencial_lr_lp: string
}

/**
 * The codes are text with a leading zero: '01' finds its label, the number 1 does not.
 */
export const NATUREZAS_DA_CONTA: ReadonlyMap<string, string> = new Map([
  ['01', 'Contas de ativo'],
  ['02', 'Contas de passivo'],
  ['03', 'Patrimônio líquido'],
  ['04', 'Contas de resultado'],
  ['05', 'Contas de compensação'],
  ['09', 'Outras'],
])

export const BASE_LEGAL_DO_DE_PARA =
  'Leiaute da ECD, registro I050 (campo COD_NAT); planos referenciais da ECF (tabelas dinâmicas L100A e L300A)'

export const rotuloDaNatureza = (codigo: unknown): string | null => NATUREZAS_DA_CONTA.get(codigo as string) ?? null

/**
 * Reads the nature from the first two levels: '1.01.02' gives '01', '3.01.01' gives '04',
 * '2.01.01' gives '02' and '2.03.01' gives '03'. Group 2 needs its second level, because
 * liabilities and equity share it, so a bare '2' gives null, as does text that does not start like
 * a code.
 */
export function naturezaDoReferencial(referencial: unknown): string | null {
  const [, grupo, subgrupo] = /^(\d+)(?:\.(\d{2}))?(?:[.\s]|$)/.exec(aparado(referencial)) ?? []
  if (grupo === '1') return '01'
  if (grupo === '3') return '04'
  if (grupo !== '2') return null
  return subgrupo === '01' || subgrupo === '02' ? '02' : subgrupo === '03' ? '03' : null
}

/**
 * One leading letter or digit plus up to 39 more characters makes the limit of 40 told to the
 * user.
 */
const FORMA_DA_CONTA = /^[0-9A-Za-z][0-9A-Za-z. -]{0,39}$/
/**
 * Accepts a description after a space, as in '1.01 Ativo', but not a trailing dot.
 */
const FORMA_DO_REFERENCIAL = /^\d+(\.\d+)*( .*)?$/

/**
 * Gathers the problems together rather than stopping at the first, so the user can mend them in
 * one go.
 */
export function problemasDoDePara(valor: unknown): string[] {
  if (!ehMapa(valor)) return ['o de-para precisa da conta do escritório, da natureza e do código referencial']
  return [
    !FORMA_DA_CONTA.test(aparado(valor.conta_do_escritorio)) &&
      'informe a conta do plano do escritório (até 40 caracteres: números, letras, ponto e hífen)',
    !rotuloDaNatureza(valor.natureza_ecd) &&
      'escolha a natureza da conta (ativo, passivo, patrimônio líquido, resultado…)',
    !FORMA_DO_REFERENCIAL.test(aparado(valor.referencial_lr_lp)) &&
      'informe o código do plano referencial (ex.: 3.01.01.03.01.03)',
  ].filter(problema => problema !== false)
}

/**
 * For nature '01' with '2.01.01.03.01 Fornecedores', it compares 'Contas de ativo' with 'Contas de
 * passivo' and warns, quoting just the code before the space. An unknown nature, a malformed code
 * or a group without a nature gives no warning, since there is nothing to compare.
 */
export function avisosDoDePara(valor: unknown): string[] {
  if (!ehMapa(valor)) return []
  const referencial = aparado(valor.referencial_lr_lp)
  const daConta = rotuloDaNatureza(valor.natureza_ecd)
  const doGrupo = FORMA_DO_REFERENCIAL.test(referencial) && rotuloDaNatureza(naturezaDoReferencial(referencial))
  if (!daConta || !doGrupo || daConta === doGrupo) return []
  return [
    `confira: a natureza da conta (${daConta}) é diferente da que o grupo do código referencial ${referencial.split(' ')[0]} costuma ter (${doGrupo})`,
  ]
}
