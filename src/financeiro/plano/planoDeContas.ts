/*
 * Defines the chart of accounts: fixed groups, the factory categories in them, and how a company's
 * changes are laid over those. Storage keeps just the differences; reading puts them back on top
 * of the factory list by id, so the two directions must stay in step. From the combined plan, the
 * active categories are grouped for display. Where a company's list is missing or empty, the
 * factory plan stands in for it.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'

/**
 * This order is also the order of the factory plan and of the grouped view. The ids feed the
 * `GrupoDeCategoria` type, so a new group must also get its entry in `PADRAO`.
 */
export const gruposDoPlano = [
  {
    id: 'receita-operacional',
    rotulo: 'Receitas operacionais',
    ajuda: 'O que os clientes pagam pelos serviços.',
    operacional: true,
    natureza: 'entrada',
  },
  {
    id: 'custo-operacional',
    rotulo: 'Custos operacionais',
    ajuda: 'O que se gasta para o posto funcionar: some se o contrato acabar.',
    operacional: true,
    natureza: 'saida',
  },
  {
    id: 'despesa-operacional',
    rotulo: 'Despesas operacionais',
    ajuda: 'O que mantém a empresa aberta, com ou sem posto.',
    operacional: true,
    natureza: 'saida',
  },
  {
    id: 'investimento',
    rotulo: 'Investimentos',
    ajuda: 'Compra e venda de bens: mexe no caixa, não no resultado.',
    operacional: false,
    natureza: null,
  },
  {
    id: 'financiamento',
    rotulo: 'Financiamentos',
    ajuda: 'Empréstimos e dinheiro dos sócios: mexe no caixa, não no resultado.',
    operacional: false,
    natureza: null,
  },
] as const

export type GrupoDoPlano = (typeof gruposDoPlano)[number]
export type GrupoDeCategoria = GrupoDoPlano['id']

export interface CategoriaFinanceira {
  id: string
  nome: string
  grupo: GrupoDeCategoria
  subgrupo?: string
  /**
   * Marks a factory category; the company's own are stored without it.
   */
  padrao?: boolean
  /** Sai dos seletores, mas continua a dar nome ao que já foi classificado nela. */
  arquivada?: boolean
}

export const CATEGORIA_DOS_TRIBUTOS = 'des-tributos'
export const SEM_CATEGORIA = { id: 'sem-categoria', nome: 'Sem categoria' } as const

/**
 * Investments and financing have no fixed direction: buying goods takes money out, selling them
 * brings it in.
 */
export const etiquetaDoGrupo = ({ operacional, natureza }: GrupoDoPlano): string =>
  !operacional ? 'ENTRA E SAI' : natureza === 'entrada' ? 'ENTRA' : 'SAI'

/**
 * Stored expenses refer to these ids, so a name may change but an id may not. The alias table for
 * old texts points to them too.
 */
const PADRAO: Record<GrupoDeCategoria, [id: string, nome: string, subgrupo?: string][]> = {
  'receita-operacional': [
    ['rec-contrato', 'Contratos de prestação de serviço', 'Serviços'],
    ['rec-extra', 'Serviços extras e horas adicionais', 'Serviços'],
    ['rec-evento', 'Eventos', 'Serviços'],
    ['rec-outras', 'Outras receitas'],
  ],
  'custo-operacional': [
    ['cus-salario', 'Salários e adicionais', 'Pessoal alocado'],
    ['cus-encargos', 'Encargos sociais', 'Pessoal alocado'],
    ['cus-provisoes', 'Provisões (férias, 13º, rescisão)', 'Pessoal alocado'],
    ['cus-vt', 'Vale-transporte', 'Benefícios'],
    ['cus-vr', 'Vale-refeição e alimentação', 'Benefícios'],
    ['cus-saude', 'Assistência médica', 'Benefícios'],
    ['cus-uniforme', 'Uniformes', 'Insumos do posto'],
    ['cus-epi', 'EPI e equipamentos', 'Insumos do posto'],
    ['cus-material', 'Material de consumo', 'Insumos do posto'],
    ['cus-exames', 'Exames e treinamentos', 'Insumos do posto'],
    ['cus-supervisao', 'Supervisão e ronda', 'Operação'],
  ],
  'despesa-operacional': [
    ['des-admin', 'Salários administrativos', 'Estrutura'],
    ['des-aluguel', 'Aluguel e condomínio', 'Ocupação'],
    ['des-utilidades', 'Energia, água e internet', 'Ocupação'],
    ['des-contabil', 'Contabilidade e assessoria', 'Serviços de terceiros'],
    ['des-juridico', 'Jurídico', 'Serviços de terceiros'],
    ['des-sistemas', 'Sistemas e tecnologia', 'Serviços de terceiros'],
    ['des-veiculos', 'Combustível e manutenção de veículos', 'Frota'],
    ['des-tributos', 'Tributos sobre faturamento', 'Tributos'],
    ['des-bancarias', 'Tarifas bancárias', 'Financeiras'],
    ['des-comissoes', 'Comissões sobre vendas', 'Comercial'],
    ['des-prolabore', 'Pró-labore dos sócios', 'Estrutura'],
    ['des-depreciacao', 'Depreciação dos bens', 'Patrimônio'],
    ['des-outras', 'Outras despesas'],
  ],
  investimento: [
    ['inv-bens', 'Compra de bens e equipamentos'],
    ['inv-venda', 'Venda de bens'],
  ],
  financiamento: [
    ['fin-emprestimo', 'Empréstimos tomados'],
    ['fin-amortizacao', 'Pagamento de empréstimos'],
    ['fin-socios', 'Aportes e retiradas de sócios'],
  ],
}

/**
 * `subgrupo` is left out when there is none, instead of being stored as undefined.
 */
export const planoDeContasPadrao: readonly CategoriaFinanceira[] = gruposDoPlano.flatMap(({ id: grupo }) =>
  PADRAO[grupo].map(([id, nome, subgrupo]) => ({ id, nome, grupo, ...(subgrupo && { subgrupo }), padrao: true })),
)

const PADRAO_POR_ID = mapaPorId(planoDeContasPadrao)

export const ehCategoriaPadrao = (id: string): boolean => PADRAO_POR_ID.has(id)

export const novoIdDeCategoria = (): string => `cat-${novoId()}`

/** As de fábrica, como a empresa as deixou, e depois as dela; as arquivadas também. */
export function planoDeContasEfetivo(guardadas?: readonly CategoriaFinanceira[] | null): CategoriaFinanceira[] {
  // The stored ones come second so that they replace the factory entry with the same id. The
  // replacement is whole, not field by field, so a stored entry must be complete.
  const todas = [...planoDeContasPadrao, ...(guardadas ?? [])]
  return [...mapaPorId(todas).values()]
}

/**
 * An empty list counts as no list, so a plan is never left without categories.
 */
export const planoOuPadrao = (categorias?: readonly CategoriaFinanceira[] | null): readonly CategoriaFinanceira[] =>
  categorias?.length ? categorias : planoDeContasPadrao

export function agruparPlanoDeContas(categorias?: readonly CategoriaFinanceira[]) {
  // Filtering makes a new array, so the sort doesn't reorder the shared factory plan.
  const ativas = planoOuPadrao(categorias)
    .filter(({ arquivada }) => !arquivada)
    .sort((a, b) => compararTexto(a.nome, b.nome))
  // Groups without active categories are kept, with a total of 0, so a position in the result
  // matches the one in `gruposDoPlano`.
  return gruposDoPlano.map(grupo => {
    const doGrupo = ativas.filter(categoria => categoria.grupo === grupo.id)
    // A missing subgroup and an empty one fall together under ''.
    const subgrupos = [...new Set(doGrupo.map(({ subgrupo }) => subgrupo ?? ''))]
      .sort(compararTexto)
      .map(nome => ({ nome, categorias: doGrupo.filter(({ subgrupo }) => (subgrupo ?? '') === nome) }))
    return { grupo, subgrupos, total: doGrupo.length }
  })
}

/** O que vai para `categoriasFinanceiras`: das de fábrica, só as mudadas, e sempre no grupo de fábrica. */
export const planoParaGuardar = (categorias: readonly CategoriaFinanceira[]): CategoriaFinanceira[] =>
  categorias.flatMap(({ id, nome, grupo, subgrupo = '', arquivada = false }): CategoriaFinanceira[] => {
    const padrao = PADRAO_POR_ID.get(id)
    // The company's own categories are stored whole, changed or not, since there is no factory
    // entry to rebuild them from.
    if (!padrao) return [{ id, nome, grupo, subgrupo, arquivada }]
    // A missing subgroup equals an empty one on both sides, so "Outras despesas" untouched is no
    // change. Clearing the subgroup of "Jurídico" is one, and '' is stored.
    const mudou = arquivada || nome !== padrao.nome || subgrupo !== (padrao.subgrupo ?? '')
    // A category put back to its factory values yields nothing, so its stored difference
    // disappears and it follows the factory plan again.
    return mudou ? [{ id, nome, grupo: padrao.grupo, subgrupo, arquivada, padrao: true }] : []
  })
