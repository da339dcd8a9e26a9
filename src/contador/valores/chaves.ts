/*
 * Joins the accountant's own keys and those of the fiscal base into one catalogue, and decides on
 * which screen a key appears. Definitions from the base are reshaped to the inventory format, then
 * indexed by name for lookup. The section comes from the shape of the key's name, which
 * `chavesDaTela` uses to filter and sort a screen's list.
 */
import { definicoesDasChaves } from '@/data/base/embutida/catalogo'
import type { DefinicaoDaChave } from '@/data/base/linhas'
import { eChaveDeDePara } from '@/data/contador/dePara'
import { inventarioDaCentral } from '@/data/contador/mapeamentos'
import { TIPOS_DE_ESCOPO } from '@/data/contador/valorDoContador'
import { compararTexto } from '@/data/texto/basico'
import { ARITMETICA_DO_MODO, CHAVE_DO_ARREDONDAMENTO } from '@/faturamento/retencoes/lei/arredondamento'
import { type ChaveDoInventario, chavesDaCentral, DE_ZERO_A_CEM } from '../trava/chavesDaCentral'

/** As da Base Fiscal trazem a `def`; as da própria Central, não. */
export interface ChaveDoCatalogo extends ChaveDoInventario {
  explicacao?: string
  dimensoes?: readonly string[]
  def?: DefinicaoDaChave
}

/**
 * The short label is preferred when there is one. Percentages are held between zero and a hundred,
 * and the rounding key accepts just the modes that have arithmetic defined, so a new mode enters
 * the list by itself.
 */
const daBase = ([chave, def]: [string, DefinicaoDaChave]): ChaveDoCatalogo => ({
  chave,
  def,
  unidade: def.unidade,
  explicacao: def.explicacao_simples,
  rotulo: def.rotulo_curto ?? def.rotulo,
  escopos: def.escopos_permitidos ?? [],
  dimensoes: def.dimensoes ?? [],
  ...(def.unidade === 'percentual' && { faixa: DE_ZERO_A_CEM }),
  ...(chave === CHAVE_DO_ARREDONDAMENTO && { valores: Object.keys(ARITMETICA_DO_MODO) }),
})

/** Sem as do de-para, que dependem do plano de contas de cada ambiente. */
export const catalogoDeChaves: readonly ChaveDoCatalogo[] = [
  ...chavesDaCentral,
  ...Object.entries(definicoesDasChaves).map(daBase),
]

/**
 * If a name were in both lists, the base's entry would win, since a Map keeps the last one set.
 */
const POR_NOME = new Map(catalogoDeChaves.map(uma => [uma.chave, uma]))

export const chaveDoCatalogo = (chave: string): ChaveDoCatalogo | undefined => POR_NOME.get(chave)

/** Só nestas se publica um valor vazio, que quer dizer "vale a lei". */
export const chaveSegueALei = (chave: string): boolean =>
  inventarioDaCentral.some(({ derivacao, segueALei }) => segueALei && 'chave' in derivacao && derivacao.chave === chave)

export type SecaoDaCentral = 'empresas' | 'tributos' | 'retencoes' | 'servicos' | 'folha' | 'contas'

/**
 * The first pattern that matches decides. Those ending in `$` want the exact name, while `cst_`
 * and `iss.` accept whatever follows.
 */
const SECOES: readonly [RegExp, SecaoDaCentral][] = [
  [/^retencao\./, 'retencoes'],
  [/^cnpj\.(fpas|cnae_preponderante|simples\.anexo)$|^folha\./, 'folha'],
  [/^cnpj\.(inscricao_municipal|regime_especial|cst_)|^iss\./, 'servicos'],
  [/^cnpj\.(regime_tributario|cnae_principal|municipio_ibge)$/, 'empresas'],
]

/**
 * `cnpj.simples.anexo` goes to 'folha'; `cnpj.carga_aproximada.federal` matches no pattern and
 * falls to 'tributos'.
 */
export const secaoDaChave = (chave: string): SecaoDaCentral =>
  eChaveDeDePara(chave) ? 'contas' : (SECOES.find(([forma]) => forma.test(chave))?.[1] ?? 'tributos')

/**
 * The contracts screen crosses sections: it takes any key that can be set per contract, and offers
 * that scope alone. The other screens take the keys of their own section. Scopes are narrowed on
 * copies, leaving the catalogue intact, and a key left with no scope disappears.
 */
export function chavesDaTela<C extends ChaveDoInventario>(tela: string, chaves: readonly C[]): C[] {
  const tratados: readonly string[] = tela === 'contratos' ? ['contrato'] : TIPOS_DE_ESCOPO
  return chaves
    .map(uma => ({ ...uma, escopos: uma.escopos.filter(escopo => tratados.includes(escopo)) }))
    .filter(({ chave, escopos }) => escopos.length && (tela === 'contratos' || secaoDaChave(chave) === tela))
    .sort((a, b) => compararTexto(a.rotulo, b.rotulo))
}
