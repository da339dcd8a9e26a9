/*
 * Turns a closed payroll into payables by post and category, and finds the accounts made by hand
 * that would count the same cost twice. In ponteDaFolha, each person's cost is split into
 * categories, then among posts, added up in groups, and each group becomes one account whose id
 * derives from its own fields. The same closing thus gives the same ids again, which lets accounts
 * launched earlier be recognised. lancamentosManuaisDaFolha is a separate path that starts from
 * existing accounts. Amounts are in cents throughout.
 */
import type { CoberturaDosPedidos } from '@/beneficios/pagar/contaDoPedidoBeneficio'
import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { podeSerFolhaFeitaAMao } from '@/financeiro/custoDaFolha/despesaDaFolha'
import { categoriaDaLinha } from '@/financeiro/plano/classificacao'
import { abrirRateios, idDaContaDaLinha } from '@/financeiro/rateio'
import type { FolhaFechada } from '../folhaFechada'
import { CATEGORIAS_COM_VALE, CATEGORIAS_DA_PONTE, ROTULOS_DAS_CATEGORIAS_DA_PONTE } from './categoriasDaFolha'
import { centavosDaLinha, custoDaLinhaDaFolha, repartirPelosPostos } from './custoDaLinhaDaFolha'
import { type DiariaEnviada, saoSoDiarias } from './diariasEnviadas'
import { vencimentoSemDia } from './pedidoDaFolha'

export const VERSAO_DA_PONTE = 1

/**
 * The four fields picked first stay optional because they are written just when they apply: a post
 * or a cost centre, a company, the orders considered. The rest must be filled in for every line.
 */
export type LinhaDaPonte = Pick<Despesa, 'postoId' | 'centroCustoId' | 'empresaId' | 'pedidosConsiderados'> &
  Required<
    Pick<
      Despesa,
      | 'id'
      | 'descricao'
      | 'categoriaId'
      | 'valorCentavos'
      | 'dataCompetencia'
      | 'dataVencimento'
      | 'origem'
      | 'versaoPonte'
      | 'competenciaFolha'
      | 'pessoas'
      | 'observacao'
    >
  > & { status: 'Pendente' }

export interface PonteDaFolha {
  competencia: Mes
  despesas: LinhaDaPonte[]
  totalCentavos: number
  /**
   * One entry per payroll line without a post id, with the full cost of the line, before any
   * benefit covered by an order is taken out.
   */
  semLotacao: { funcionarioId: string; funcionarioNome: string; custoCentavos: number }[]
  /**
   * Lines that kept a post name but no post id; they are also part of semLotacao.
   */
  semPostoIdCongelado: number
  avisos: string[]
}

interface Pedido {
  fechada: Pick<FolhaFechada, 'competencia' | 'empresaId' | 'linhas'>
  nomeDoPosto?: ReadonlyMap<string, string>
  /**
   * When missing or not a valid ISO day, the accounts fall due on the 5th of the month after the
   * payroll's.
   */
  vencimento?: Dia | null
  /** O FGTS e o INSS da empresa não saem com os salários, e sim nas guias deles. */
  vencimentoDosEncargos?: Dia
  /**
   * The share of each benefit that purchase orders already pay, by employee. Someone absent from
   * the map has a share of zero, and the payroll bears that benefit.
   */
  cobertos?: CoberturaDosPedidos
  centroCustoPadrao?: string
}

/**
 * The running sum for one post and category. A null post means the cost goes to the structure.
 */
interface Grupo {
  postoId: string | null
  categoriaId: string
  centavos: number
  pessoas: number
  estimado: boolean
}

/**
 * The fields that identify an account; the id is built from these and nothing else.
 */
type Endereco = Pick<LinhaDaPonte, 'competenciaFolha' | 'empresaId' | 'postoId' | 'centroCustoId' | 'categoriaId'>

/**
 * November 2026, company e1, post novo and category cus-salario give
 * folha_2026-11_e1_novo_cus-salario. Without a post, 'estrutura' takes its place, followed by the
 * cost centre if there is one; missing pieces are dropped. Changing the order or the pieces would
 * stop accounts already stored from matching the ones calculated now.
 */
const idDaLinhaDaPonte = ({ competenciaFolha, empresaId, postoId, centroCustoId, categoriaId }: Endereco): string =>
  ['folha', competenciaFolha, empresaId, postoId ?? 'estrutura', centroCustoId, categoriaId].filter(Boolean).join('_')

/** O id que a linha teria sem a empresa: o de um fechamento do grupo inteiro. */
export const idAntigoDaPonte = (linha: Endereco): string => idDaLinhaDaPonte({ ...linha, empresaId: undefined })

function agrupar({ fechada, cobertos }: Pedido): { grupos: Grupo[]; comCobertura: number } {
  const grupos = new Map<string, Grupo>()
  let comCobertura = 0
  for (const linha of fechada.linhas) {
    const { funcionarioId, r } = linha
    const parte = (vale: 'vt' | 'vr' | 'va') => cobertos?.[vale].get(funcionarioId) ?? 0
    const cobertura = { vt: parte('vt'), vr: parte('vr'), va: parte('va') }
    // Counts the payroll line once, however many of its three benefits are covered.
    if (cobertura.vt || cobertura.vr || cobertura.va) comCobertura++
    // Category first, posts after: each category is divided on its own, so 400.00 of charges over
    // 22 and 8 days becomes 293.33 and 106.67 and still closes.
    const partes = custoDaLinhaDaFolha(r, !!linha.postoId, cobertura).flatMap(({ categoriaId, centavos }) =>
      repartirPelosPostos(linha, centavos).map(parte => ({ ...parte, categoriaId })),
    )
    for (const { postoId, categoriaId, centavos } of partes) {
      // A null post and an empty one share the same key, so both end in a single structure group.
      const chave = `${postoId || ''}/${categoriaId}`
      const grupo = grupos.get(chave) ?? { postoId, categoriaId, centavos: 0, pessoas: 0, estimado: false }
      grupo.centavos += centavos
      grupo.pessoas++
      // One estimated person is enough to mark the whole group, and the mark applies just to the
      // charges category.
      grupo.estimado ||= categoriaId === CATEGORIAS_DA_PONTE.encargos && !!r.inssPatronalEstimado
      grupos.set(chave, grupo)
    }
  }
  // Groups that add up to exactly zero yield no account; a negative sum would stay. The count of
  // covered people does not depend on this filter.
  return { grupos: [...grupos.values()].filter(({ centavos }) => centavos), comCobertura }
}

/**
 * Pieces whose condition is false or zero drop out before the join. The covered count refers to
 * the whole payroll, not to the people of this line.
 */
const observacaoDaLinha = ({ categoriaId, pessoas, estimado }: Grupo, competencia: Mes, comCobertura: number) =>
  [
    `Lançada automaticamente do fechamento da folha de ${competencia}. ${pessoas} pessoa(s). Não entra no fluxo de caixa — lá a folha já tem projeção própria.`,
    categoriaId === CATEGORIAS_DA_PONTE.salario &&
      comCobertura &&
      `Sem o desconto do empregado no benefício que o pedido de compra já pagou (${comCobertura} pessoa(s)): ele está dentro do bruto pago à operadora.`,
    estimado &&
      'O INSS patronal desta linha é ESTIMATIVA: a ficha da empresa está incompleta (FAP, CNAE ou anexo do Simples) — complete em Administração → Empresas.',
  ]
    .filter(Boolean)
    .join(' ')

function linhaDoGrupo(grupo: Grupo, pedido: Pedido, comCobertura: number): LinhaDaPonte {
  const { postoId, categoriaId } = grupo
  const { fechada, nomeDoPosto, vencimento, vencimentoDosEncargos, cobertos, centroCustoPadrao } = pedido
  const { competencia, empresaId } = fechada
  // Absent fields are left out rather than set to undefined. A post excludes the cost centre: the
  // default centre goes just to the structure accounts.
  const endereco: Endereco = {
    competenciaFolha: competencia,
    categoriaId,
    ...(empresaId && { empresaId }),
    ...(postoId ? { postoId } : centroCustoPadrao && { centroCustoId: centroCustoPadrao }),
  }
  // Charges follow the date of their own payment slips and fall back to the salary date when none
  // is given.
  const dia = categoriaId === CATEGORIAS_DA_PONTE.encargos ? (vencimentoDosEncargos ?? vencimento) : vencimento
  const alvo = postoId ? nomeDoPosto?.get(postoId) || 'Posto' : 'Estrutura'
  // The address is spread here and also feeds the id, so the two cannot disagree.
  return {
    ...endereco,
    id: idDaLinhaDaPonte(endereco),
    descricao: `${ROTULOS_DAS_CATEGORIAS_DA_PONTE[categoriaId]} — ${alvo} (${mesBr(competencia)})`,
    valorCentavos: grupo.centavos,
    dataCompetencia: `${competencia}-01`,
    dataVencimento: ehDiaIso(dia) ? dia : vencimentoSemDia(competencia),
    status: 'Pendente',
    origem: ORIGEM_DA_PONTE,
    versaoPonte: VERSAO_DA_PONTE,
    pessoas: grupo.pessoas,
    observacao: observacaoDaLinha(grupo, competencia, comCobertura),
    ...(CATEGORIAS_COM_VALE.has(categoriaId) && { pedidosConsiderados: cobertos?.pedidos ?? [] }),
  }
}

/** O custo de uma folha fechada como contas a pagar: uma por posto e categoria. */
export function ponteDaFolha(pedido: Pedido): PonteDaFolha {
  const { competencia, linhas } = pedido.fechada
  const { grupos, comCobertura } = agrupar(pedido)
  const despesas = grupos
    .map(grupo => linhaDoGrupo(grupo, pedido, comCobertura))
    .sort((a, b) => b.valorCentavos - a.valorCentavos)
  const semPosto = linhas.filter(({ postoId }) => !postoId)
  // 'Sem alocação' is the text for someone who really had no post, so it does not count as a lost
  // id.
  const semPostoIdCongelado = semPosto.filter(({ postoNome }) => postoNome && postoNome !== 'Sem alocação').length
  const daEstrutura = semPosto.reduce((soma, { r }) => soma + centavosDaLinha(r).custoTotal, 0)
  // A zero count leaves the number 0 in the list instead of a text; the typeof filter at the end
  // removes it.
  const avisos = [
    semPosto.length &&
      `${semPosto.length} pessoa(s) sem posto no fechamento — ${formatarCentavos(daEstrutura)} vão para ESTRUTURA e não contam no custo de cliente nenhum. Para o administrativo isso está certo; para quem é de posto e ficou sem lotação, não.`,
    comCobertura &&
      `${comCobertura} pessoa(s) desta competência têm benefício já no Contas a Pagar pelo PEDIDO DE COMPRA (pago à operadora, pelo valor bruto) — a folha não lança o benefício delas de novo, e o desconto do empregado sai do salário para o custo não contar duas vezes. Quem não está em pedido segue na folha como sempre. O custo por posto (rateio) entra na próxima etapa.`,
    semPostoIdCongelado &&
      `${semPostoIdCongelado} linha(s) deste fechamento têm o NOME do posto mas não o id (fechamento anterior a 13/09/2026). Elas caem em estrutura: adivinhar o posto pelo nome faria a folha virar custo do cliente errado. Reabra e feche a competência de novo para corrigir.`,
  ]
  return {
    competencia,
    despesas,
    totalCentavos: despesas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
    semLotacao: semPosto.map(({ funcionarioId, funcionarioNome, r }) => ({
      funcionarioId,
      funcionarioNome,
      custoCentavos: centavosDaLinha(r).custoTotal,
    })),
    semPostoIdCongelado,
    avisos: avisos.filter(aviso => typeof aviso === 'string'),
  }
}

/**
 * The default when the caller does not say which categories the payroll will launch: all those
 * that have a label here.
 */
const TODAS_AS_CATEGORIAS: ReadonlySet<string> = new Set(Object.keys(ROTULOS_DAS_CATEGORIAS_DA_PONTE))

interface MesLancadoAMao {
  competencia: Mes
  despesas: readonly Despesa[]
  /** As que a folha vai lançar: nas outras, a conta feita à mão não dobra nada. */
  categorias?: ReadonlySet<string>
  /** As que se sabe serem dinheiro desta folha, em qualquer mês e categoria. */
  daFolha?: ReadonlySet<string>
  diarias?: readonly DiariaEnviada[]
}

/**
 * Gathers two kinds of account: those known to be this payroll's money, and those of the month
 * that look like payroll made by hand. The result is one entry per account, with a warning when
 * there is at least one.
 */
export function lancamentosManuaisDaFolha({
  competencia,
  despesas,
  categorias = TODAS_AS_CATEGORIAS,
  daFolha = new Set(),
  diarias = [],
}: MesLancadoAMao) {
  // Accounts divided among categories or posts are opened into lines, so each part is judged by
  // itself; idDaContaDaLinha leads from a line back to its account.
  const { despesas: linhas } = abrirRateios(despesas)
  const conhecidas = linhas.filter(({ id }) => daFolha.has(idDaContaDaLinha(id)))
  // Known accounts are excluded so that they do not enter twice. The month is compared by prefix,
  // '2026-03-10' against '2026-03', and a line without that date stays out.
  const doMes = linhas.filter(
    linha =>
      !daFolha.has(idDaContaDaLinha(linha.id)) &&
      podeSerFolhaFeitaAMao(linha) &&
      linha.dataCompetencia?.startsWith(competencia) &&
      categorias.has(categoriaDaLinha(linha)),
  )
  // When the month's sum is explained by the daily allowances sent, those lines are not a repeated
  // payroll and leave the result; the known ones remain.
  const soDiarias = saoSoDiarias(
    somaDe(doMes, ({ valorCentavos }) => valorCentavos),
    competencia,
    diarias,
  )
  const manuais = soDiarias ? conhecidas : [...conhecidas, ...doMes]
  // Lines go back to one entry per account, worth the sum of the parts kept: from an account of
  // 100.00 with 60.00 of salary and 40.00 of rent, 60.00 remains.
  const contas = [...agruparPor(manuais, ({ id }) => idDaContaDaLinha(id))].map(
    ([id, partes]): Despesa => ({ ...partes[0]!, id, valorCentavos: somaDe(partes, um => um.valorCentavos) }),
  )
  const [quantas, centavos] = [contas.length, somaDe(contas, ({ valorCentavos }) => valorCentavos)]
  const aviso = `Já existem ${quantas} lançamento(s) de folha desta competência feitos à mão, somando ${formatarCentavos(centavos)}. Se você lançar a ponte por cima, o custo da folha conta DUAS vezes — na DRE, na margem por cliente e em todos os limites. Apague ou cancele os manuais primeiro.`
  return { quantas, centavos, contas, avisos: quantas ? [aviso] : [] }
}
