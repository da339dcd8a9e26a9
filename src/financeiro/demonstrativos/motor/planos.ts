/*
 * Describes the DRE and the DFC as trees of lines, without any amounts. Small builders create
 * leaves, groups, totals and indicators, and the two plan functions arrange them around the
 * categories in the catalogue. Leaf ids carry a prefix such as cat, rec or trib and must equal the
 * linhaId of the facts, since that is how amounts find their line. Totals and indicators refer to
 * other lines by id, so they stand after what they name. The set of used ids decides whether
 * optional and archived lines appear.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { type CategoriaFinanceira, type GrupoDeCategoria, SEM_CATEGORIA } from '../../plano/planoDeContas'
import { NOMES_DOS_TRIBUTOS } from '../../projecao/tributos/tipos'
import { type Catalogo, DESCONTO_CONCEDIDO, DESCONTO_OBTIDO } from './fatos'
import type { LinhaDoPlano as Linha } from './tipos'

type Usadas = ReadonlySet<string>

const folha = (id: string, codigo: string, nome: string, sinal: 1 | -1 = 1): Linha => ({
  id,
  codigo,
  nome,
  tipo: 'categoria',
  sinal,
})

/**
 * Spreads a leaf and then overrides its type, so the later properties must stay after the spread.
 * The sign tells the parent total whether to add or subtract the group.
 */
const grupo = (id: string, codigo: string, nome: string, sinal: 1 | -1, filhos: Linha[]): Linha => ({
  ...folha(id, codigo, nome, sinal),
  tipo: 'grupo',
  filhos,
})

const subgrupo = (id: string, codigo: string, nome: string, filhos: Linha[]): Linha => ({
  ...grupo(id, codigo, nome, 1, filhos),
  tipo: 'subgrupo',
})

/**
 * The ids in soma are resolved while lines are being built, and each part enters with its own
 * sign. A deduction is therefore listed like any other part, without a minus here.
 */
const total = (id: string, codigo: string, nome: string, ...soma: string[]): Linha => ({
  ...folha(id, codigo, nome),
  tipo: 'total',
  soma,
})

/**
 * The pair in razao is numerator first, denominator second. Sign 0 and an empty code keep the
 * indicator out of the numbered sums.
 */
const indicador = (id: string, nome: string, ...razao: [string, string]): Linha => ({
  id,
  codigo: '',
  nome,
  tipo: 'indicador',
  sinal: 0,
  razao,
})

const doGrupo = ({ lista }: Catalogo, id: GrupoDeCategoria) => lista.filter(categoria => categoria.grupo === id)

/**
 * An archived category stays as long as facts use it; hiding it would leave amounts that no line
 * shows and totals that miss them.
 */
const emUso = (prefixo: string, categorias: readonly CategoriaFinanceira[], usadas: Usadas) =>
  categorias.filter(({ id, arquivada }) => !arquivada || usadas.has(`${prefixo}:${id}`))

/**
 * Numbering follows the filter, so codes run without gaps: hiding the second of three categories
 * leaves .1 and .2. A code may thus change between periods, while the id does not.
 */
const listaSimples = (prefixo: string, base: string, categorias: readonly CategoriaFinanceira[], usadas: Usadas) =>
  emUso(prefixo, categorias, usadas).map(({ id, nome }, i) => folha(`${prefixo}:${id}`, `${base}.${i + 1}`, nome))

/**
 * Places categories without a subgroup directly under the base and gathers the others into
 * subgroups, in the order agruparPor yields them. Subgroups left without visible categories are
 * skipped.
 */
export function linhasDaCategoria(
  prefixo: string,
  base: string,
  categorias: readonly CategoriaFinanceira[],
  usadas: Usadas,
  nomeSemCategoria?: string,
): Linha[] {
  const linhas: Linha[] = []
  // The code comes from the current length and changes only after a push. Both calls made for a
  // subgroup thus agree: with one line already under base 4, the subgroup is 4.2 and its children
  // start at 4.2.1.
  const proximo = () => `${base}.${linhas.length + 1}`
  for (const [nome, doSubgrupo] of agruparPor(categorias, categoria => categoria.subgrupo ?? '')) {
    const ficam = emUso(prefixo, doSubgrupo, usadas)
    if (!nome)
      for (const categoria of ficam) linhas.push(folha(`${prefixo}:${categoria.id}`, proximo(), categoria.nome))
    else if (ficam.length)
      linhas.push(subgrupo(`${prefixo}:sub:${nome}`, proximo(), nome, listaSimples(prefixo, proximo(), ficam, usadas)))
  }
  const semCategoria = `${prefixo}:${SEM_CATEGORIA.id}`
  // The uncategorised line comes last and needs both a name from the caller and at least one fact.
  if (nomeSemCategoria && usadas.has(semCategoria)) linhas.push(folha(semCategoria, proximo(), nomeSemCategoria))
  return linhas
}

/**
 * No name is passed for uncategorised spending, so it cannot appear under costs.
 */
const custos = (base: string, catalogo: Catalogo, usadas: Usadas) =>
  linhasDaCategoria('cat', base, doGrupo(catalogo, 'custo-operacional'), usadas)

/**
 * This group passes the name, so spending without a category lands under operating expenses, once
 * per plan.
 */
const despesas = (base: string, catalogo: Catalogo, usadas: Usadas) =>
  linhasDaCategoria('cat', base, doGrupo(catalogo, 'despesa-operacional'), usadas, SEM_CATEGORIA.nome)

const receitas = (catalogo: Catalogo, usadas: Usadas) =>
  listaSimples('rec', '1', doGrupo(catalogo, 'receita-operacional'), usadas)

/**
 * Shows only the taxes that have facts and numbers them after filtering, in the order of
 * NOMES_DOS_TRIBUTOS.
 */
const tributos = (usadas: Usadas) =>
  Object.entries(NOMES_DOS_TRIBUTOS)
    .filter(([tipo]) => usadas.has(`trib:${tipo}`))
    .map(([tipo, nome], i) => folha(`trib:${tipo}`, `11.${i + 1}`, nome))

/**
 * Returns a list so that callers can spread it: an unused optional line adds nothing to the group.
 */
const seUsada = (usadas: Usadas, linha: Linha): Linha[] => (usadas.has(linha.id) ? [linha] : [])

/**
 * Each total builds on the previous one, so no group is counted twice. Gross revenue of 100000
 * with deductions of 5000 gives 95000; costs of 60000 leave 35000, and expenses of 20000 leave
 * 15000. The withheld amount has sign 0 and no total names it, so it is shown without changing the
 * result. Every margin divides by gross revenue, not net, which here makes the gross margin 35000
 * over 100000.
 */
export const planoDaDre = (catalogo: Catalogo, usadas: Usadas): Linha[] => [
  grupo('receita-bruta', '1', 'Receita bruta', 1, receitas(catalogo, usadas)),
  grupo('deducoes', '2', '(−) Deduções da receita', -1, [
    folha('ded:nota-credito', '2.1', 'Notas de crédito e glosas'),
  ]),
  total('receita-liquida', '3', '= Receita líquida', 'receita-bruta', 'deducoes'),
  {
    ...folha('info:retido', '3.1', 'Retido na fonte (informativo — não reduz o resultado)'),
    tipo: 'informativo',
    sinal: 0,
  },
  grupo('custos', '4', '(−) Custos operacionais', -1, custos('4', catalogo, usadas)),
  total('lucro-bruto', '5', '= Lucro bruto', 'receita-liquida', 'custos'),
  grupo('despesas', '6', '(−) Despesas operacionais', -1, despesas('6', catalogo, usadas)),
  total('resultado-operacional', '7', '= Resultado operacional', 'lucro-bruto', 'despesas'),
  grupo('fin-recebida', '8', '(+) Receitas financeiras', 1, [
    folha('fin:recebida', '8.1', 'Juros e multa recebidos'),
    ...seUsada(usadas, folha(DESCONTO_OBTIDO, '8.2', 'Descontos obtidos de fornecedores')),
  ]),
  grupo('fin-paga', '9', '(−) Despesas financeiras', -1, [
    folha('fin:paga', '9.1', 'Juros e multa pagos'),
    ...seUsada(usadas, folha(DESCONTO_CONCEDIDO, '9.2', 'Descontos concedidos a clientes')),
  ]),
  total('resultado', '10', '= Resultado antes dos tributos', 'resultado-operacional', 'fin-recebida', 'fin-paga'),
  grupo('tributos-estimados', '11', '(−) Tributos sobre o faturamento e o lucro (estimados)', -1, tributos(usadas)),
  total('resultado-depois', '12', '= Resultado depois dos tributos (estimado)', 'resultado', 'tributos-estimados'),
  indicador('ind:margem-bruta', 'Margem bruta %', 'lucro-bruto', 'receita-bruta'),
  indicador('ind:margem-operacional', 'Margem operacional %', 'resultado-operacional', 'receita-bruta'),
  indicador('ind:margem-liquida', 'Margem antes dos tributos %', 'resultado', 'receita-bruta'),
  indicador('ind:margem-depois', 'Margem depois dos tributos (estimada) %', 'resultado-depois', 'receita-bruta'),
]

/**
 * Arranges cash movements into operating, investing, financing and intercompany blocks that meet
 * in the variacao total. That id must stay as it is, because montarDemonstrativo looks it up to
 * attach the balance lines.
 */
export function planoDoDfc(catalogo: Catalogo, usadas: Usadas): Linha[] {
  // The group's id is also the category group searched in the catalogue. Subgroups are ignored
  // here, so these categories form one flat list.
  const saidas = (id: GrupoDeCategoria, codigo: string, nome: string) =>
    grupo(id, codigo, nome, -1, listaSimples('cat', codigo, doGrupo(catalogo, id), usadas))
  // geracao-operacional already contains receipts and payments; naming those here as well would
  // count them twice. Transfers and loans carry the minus on the outgoing leaf instead of the
  // group: 3000 received and 5000 sent give −2000, which enters the variation with sign 1.
  const daVariacao = ['geracao-operacional', 'investimento', 'financiamento', 'transferencias', 'emprestimos-grupo']
  return [
    grupo('recebimentos', '1', 'Recebimentos de clientes', 1, receitas(catalogo, usadas)),
    grupo('pagamentos', '2', '(−) Pagamentos operacionais', -1, [
      subgrupo('pag:custos', '2.1', 'Custos operacionais', custos('2.1', catalogo, usadas)),
      subgrupo('pag:despesas', '2.2', 'Despesas operacionais', despesas('2.2', catalogo, usadas)),
    ]),
    total('geracao-operacional', '3', '= Geração operacional de caixa', 'recebimentos', 'pagamentos'),
    saidas('investimento', '4', '(−) Atividades de investimento'),
    saidas('financiamento', '5', '(−) Atividades de financiamento (só saídas)'),
    grupo('transferencias', '6', '(±) Transferências entre contas', 1, [
      folha('trf:recebida', '6.1', 'Recebidas de outra conta'),
      folha('trf:enviada', '6.2', '(−) Enviadas para outra conta', -1),
    ]),
    grupo('emprestimos-grupo', '6A', '(±) Empréstimos entre empresas do grupo', 1, [
      folha('emp:recebido', '6A.1', 'Recebidos de empresa do grupo'),
      folha('emp:concedido', '6A.2', '(−) Concedidos a empresa do grupo', -1),
    ]),
    total('variacao', '7', '= Variação de caixa', ...daVariacao),
    indicador('ind:conversao', 'Geração ÷ recebimentos %', 'geracao-operacional', 'recebimentos'),
  ]
}
