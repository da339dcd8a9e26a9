/*
 * Builds two Montador reports over the same facts: cost per group for the whole period, and paid
 * amounts compared month by month. Both send the filtered facts through emGrupos, which yields one
 * named group per row, and then reduce each group to sums in centavos. The highlights are computed
 * from the ungrouped facts again, so they don't depend on how the rows were split. In the monthly
 * report the last two months of the period also go through variacaoEntre, for each group and for
 * the total.
 */
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import { parametrosDoPedidoBeneficio } from '../../parametros/parametrosDoPedidoBeneficio'
import { grupoDoFato, ROTULOS_DOS_GRUPOS } from '../filtros'
import { formatarValor } from '../saidas'
import type { Agrupamento, FatoDoRelatorio, LinhaDoRelatorio, Montador } from '../tipos'
import { avisoSe, coluna, contagem, quantia, somada, somar } from './pecas'

const VAZIO = 'Nenhum pedido comprado neste período e filtro.'

/**
 * Groups by id but shows and sorts by name, so two groups that share a name stay on separate rows.
 * The name comes from the group's first fact, which exists because a group is only formed by a
 * fact falling into it.
 */
const emGrupos = (fatos: readonly FatoDoRelatorio[], agrupar: Agrupamento) =>
  [...agruparPor(fatos, fato => grupoDoFato(fato, agrupar).id).values()]
    .map(doGrupo => ({ grupo: grupoDoFato(doGrupo[0]!, agrupar).nome, doGrupo }))
    .sort((a, b) => compararTexto(a.grupo, b.grupo))

/**
 * Counts distinct people, not facts. Someone present in two groups counts once in each, which is
 * why the Pessoas column has no total and the highlight counts again over all the facts.
 */
const pessoasDe = (fatos: readonly FatoDoRelatorio[]) => new Set(fatos.map(({ funcionarioId }) => funcionarioId)).size

/**
 * Each entry holds the row key, the column title and the fact field to add up. The columns and the
 * row values are both generated from this list, so a new amount needs just one entry here and the
 * two can't drift apart.
 */
const VALORES = [
  ['carga', 'Carga (cálculo ou ajuste)', 'cargaCentavos'],
  ['acerto', 'Acerto da conta corrente', 'acertoCentavos'],
  ['efetivo', 'Carregado no cartão', 'efetivoCentavos'],
  ['taxa', 'Taxa da operadora', 'taxaCentavos'],
  ['bruto', 'Pago à operadora', 'brutoCentavos'],
  ['desconto', 'Desconto do empregado (previsto)', 'descontoCentavos'],
  ['custo', 'Custo da empresa', 'custoEmpresaCentavos'],
] as const

export const custo: Montador = ({ fatos, todos, agrupar }) => ({
  titulo: `Custo de benefícios por ${ROTULOS_DOS_GRUPOS[agrupar].toLowerCase()}`,
  colunas: [
    coluna('grupo', ROTULOS_DOS_GRUPOS[agrupar], agrupar === 'competencia' ? 'competencia' : 'texto'),
    coluna('pessoas', 'Pessoas', 'numero'),
    somada('dias', 'Dias / vales', 'numero'),
    ...VALORES.map(([chave, titulo]) => somada(chave, titulo)),
  ],
  linhas: emGrupos(fatos, agrupar).map(({ grupo, doGrupo }) => ({
    grupo,
    pessoas: pessoasDe(doGrupo),
    dias: somar(doGrupo, 'dias'),
    ...Object.fromEntries(VALORES.map(([chave, , campo]) => [chave, somar(doGrupo, campo)])),
  })),
  destaques: [
    quantia('Pago às operadoras', somar(fatos, 'brutoCentavos'), `carregado + taxa · ${pessoasDe(fatos)} pessoa(s)`),
    quantia('Taxa das operadoras', somar(fatos, 'taxaCentavos')),
    quantia('Desconto do empregado (previsto)', somar(fatos, 'descontoCentavos'), 'a folha desconta sobre o realizado'),
    quantia('Custo da empresa', somar(fatos, 'custoEmpresaCentavos')),
  ],
  avisos: [
    ...todos.avisos,
    'O desconto é o PREVISTO no pedido (sobre a escala); a folha desconta sobre o realizado — o desconto de fato está na Prévia da Folha.',
  ],
  vazio: VAZIO,
})

/**
 * Lists the months from de to ate, both included, and gives an empty list when de is after ate.
 * From 2024-11 to 2025-01 it gives three months. The comparison is on text, which works because
 * year-month strings sort in calendar order.
 */
const mesesDe = (de: Mes, ate: Mes): Mes[] => (de > ate ? [] : [de, ...mesesDe(proximaCompetencia(de), ate)])

function variacaoEntre(anterior: number, ultimo: number, limitePct: number) {
  const variacao = ultimo - anterior
  // The percentage is kept in tenths, as a whole number: going from 20000 to 23000 gives 3000 *
  // 1000 / 20000 = 150, meaning 15.0%. Without a positive earlier amount there is nothing to
  // divide by, so it is null.
  const variacaoPct = anterior > 0 ? Math.round((variacao * 1000) / anterior) : null
  // The limit is multiplied by 10 to match the tenths: 150 passes a limit of 10, which becomes
  // 100. Math.abs makes a drop count as much as a rise. With no percentage, having paid something
  // in the last month is enough.
  const passou = variacaoPct === null ? ultimo > 0 : Math.abs(variacaoPct) >= limitePct * 10
  const alerta = anterior === 0 ? 'novo no mês' : `passou de ${limitePct}%`
  return { variacao, variacaoPct, alerta: passou ? alerta : '' }
}

export const mesAMes: Montador = ({ base, filtros, fatos, todos, agrupar: pedido }) => {
  // Months are already the columns here, so grouping by month would repeat them as rows. The
  // original choice stays in pedido to decide whether the notice about the switch appears.
  const agrupar = pedido === 'competencia' ? 'empresa' : pedido
  const meses = mesesDe(filtros.de, filtros.ate)
  // Undefined when the period has fewer than two months. That value switches off the variation
  // columns, the row fields and the highlights further down.
  const anterior = meses.at(-2)
  const ultimo = meses.at(-1)
  const limite = parametrosDoPedidoBeneficio(base.config).variacaoAvisoPct
  // An undefined month matches no fact and adds up to 0, so the variation of the total can be
  // computed even for a one-month period; its result is then not shown.
  const pago = (doGrupo: readonly FatoDoRelatorio[], mes: Mes | undefined) =>
    doGrupo.reduce((soma, fato) => soma + (fato.competencia === mes ? fato.brutoCentavos : 0), 0)
  const variacaoDe = (doGrupo: readonly FatoDoRelatorio[]) =>
    variacaoEntre(pago(doGrupo, anterior), pago(doGrupo, ultimo), limite)
  // The m_ keys must be the same ones used in the columns below, since they are what ties each
  // amount to its month. A month in which the group paid nothing still gets a 0.
  const linhas = emGrupos(fatos, agrupar).map(
    ({ grupo, doGrupo }): LinhaDoRelatorio => ({
      grupo,
      ...Object.fromEntries(meses.map(mes => [`m_${mes}`, pago(doGrupo, mes)])),
      ...(anterior && variacaoDe(doGrupo)),
    }),
  )
  const { variacao, variacaoPct } = variacaoDe(fatos)
  // The difference in centavos can be totalled, but the percentage can't: adding up percentages of
  // different bases means nothing.
  const colunasDaVariacao = [
    somada('variacao', `Variação ${mesBr(ultimo)} × ${mesBr(anterior)}`),
    coluna('variacaoPct', 'Variação %', 'pct'),
    coluna('alerta', 'Alerta'),
  ]
  // The overall variation comes from the summed facts, not from the rows' percentages. The last
  // entry counts rows with a non-empty alerta, so groups that are new in the month are included.
  const destaques = [
    ...[ultimo, anterior].map(mes => quantia(`Total de ${mesBr(mes)}`, pago(fatos, mes))),
    quantia('Variação', variacao, formatarValor(variacaoPct, 'pct')),
    contagem(`Grupos com variação ≥ ${limite}%`, linhas.filter(({ alerta }) => alerta).length),
  ]
  return {
    titulo: `Comparativo mês a mês (pago às operadoras) por ${ROTULOS_DOS_GRUPOS[agrupar].toLowerCase()}`,
    colunas: [
      coluna('grupo', ROTULOS_DOS_GRUPOS[agrupar]),
      ...meses.map(mes => somada(`m_${mes}`, mesBr(mes))),
      ...(anterior ? colunasDaVariacao : []),
    ],
    linhas,
    destaques: anterior && linhas.length ? destaques : [],
    avisos: [
      ...todos.avisos,
      ...avisoSe(!anterior, 'Escolha pelo menos dois meses no período para ver a variação.'),
      ...avisoSe(pedido === 'competencia', 'No comparativo a competência já é a coluna — agrupei por empresa.'),
    ],
    vazio: VAZIO,
  }
}
