/*
 * Describes each kind of request that can wait for approval and gathers them all in `FONTES`,
 * which the trigger and the box go through. Payments and purchases come from `fontesComAlcada`;
 * the others are defined here, each decided by the rules of its own area. The judges written here
 * ignore `ausente`, so a substitute is accepted only with a right of their own, and none of them
 * defines `exige`, so a waiting record is not dispensed by policy. Each `desfecho` reads the
 * record after it left the queue and translates its state for the history.
 */
import { motivoParaNaoDecidir } from '@/almoxarifado/saldos/decidirRequisicao'
import { quantosPorExtenso } from '@/almoxarifado/saldos/quantidades'
import { totaisDasLinhas } from '@/almoxarifado/saldos/textosDoDocumento'
import { rotuloDoMotivo } from '@/almoxarifado/saldos/vocabulario'
import type { EstadoDaRequisicao, RequisicaoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { naFila } from '@/beneficios/pedidos/movimento'
import { adminAprovaOProprio, podeAprovarPedido } from '@/beneficios/pedidos/quemPode'
import type { AcaoDaTrilhaDoPedido, CabecalhoDoPedido } from '@/beneficios/pedidos/tipos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Prestador } from '@/cadastro/prestador'
import { decideEncerramento } from '@/campo/visitar/direitos'
import { type ExecucaoVisita, visitaCompleta } from '@/campo/visitar/visitaEstado'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { PedidoDeAprovacaoDoFaturamento } from '@/faturamento/aprovar/tipos'
import { type PedidoDaFolha, vencimentoDoLote } from '@/folha/contas/pedidoDaFolha'
import { enderecoDaPreFolha } from '@/folha/enderecoDaPreFolha'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { trocaPix } from '@/sessao/permissoes/direitos'
import { ehDoFinanceiro } from '../../direitos'
import { empresaDeQuemGastou } from '../../reembolsar/despesaCampo'
import type { DespesaDeCampo } from '../../reembolsar/tipos'
import type { Desfecho } from '../historico/tipos'
import type { Fonte } from './fonte'
import { compras, pagamentos } from './fontesComAlcada'
import { lerPolitica } from './regrasDeHoje'

/**
 * Partial on purpose: a state left out of a table falls to the default chosen in that source's
 * `desfecho`, which differs from one source to another.
 */
type PorEstado<E extends string> = Partial<Record<E, Desfecho['decisao']>>

const DO_CAMPO: PorEstado<DespesaDeCampo['situacao']> = { aprovada: 'aprovado', recusada: 'recusado' }

const despesasDeCampo: Fonte<DespesaDeCampo> = {
  tipo: 'despesa-campo',
  colecao: 'despesas_campo',
  abertos: ['situacao', '==', 'pendente'],
  espera: ({ situacao }) => situacao === 'pendente',
  // `gasto` gathers the fields not named here, and the company is worked out from them. The person
  // who spent appears both as counterpart and as requester.
  descrever: ({ id, descricao, postoNome, porNome, valorCentavos, em, ...gasto }) => ({
    titulo: descricao || 'Despesa do campo',
    detalhe: postoNome,
    valorCentavos,
    desde: em,
    empresaId: empresaDeQuemGastou(gasto),
    contraparte: porNome,
    solicitanteNome: porNome,
    endereco: `/app/despesas?campo=${encodeURIComponent(id)}`,
  }),
  async lerJuiz(t, ambiente) {
    const { quemLancaNaoAprova } = await lerPolitica(t, ambiente)
    // Finance decides. With `quemLancaNaoAprova` on, an expense whose `porUid` is 'a' is refused
    // to 'a' and still open to the rest of finance; with it off, 'a' may approve too if they
    // belong to finance.
    return { aceita: ({ porUid }, pessoa) => ehDoFinanceiro(pessoa) && !(quemLancaNaoAprova && porUid === pessoa.uid) }
  },
  desfecho({ situacao, porUid, porNome, decididaPor, decididaPorUid, motivoRecusa }) {
    // Only 'aprovada' and 'recusada' are in the table. Another state counts as cancelled, signed
    // with the expense's own `porUid` and `porNome`, since there is no decider to name.
    const decisao = DO_CAMPO[situacao]
    return decisao
      ? { decisao, porUid: decididaPorUid, porNome: decididaPor, motivo: motivoRecusa }
      : { decisao: 'cancelado', porUid, porNome }
  },
}

const lotesDaFolha: Fonte<PedidoDaFolha & { id: string; empresaId?: string }> = {
  tipo: 'pedido-folha',
  colecao: 'folha_pedidos',
  abertos: ['estado', '==', 'preparado'],
  espera: ({ estado }) => estado === 'preparado',
  // The whole `lote` is kept besides its fields because the due date is worked out from it.
  descrever(lote) {
    const { competencia, quantos, totalCentavos, preparadoPor, preparadoEm, empresaId } = lote
    return {
      titulo: `Folha de ${mesBr(competencia)}`,
      detalhe: `${quantos} lançamento(s)`,
      valorCentavos: totalCentavos,
      solicitanteNome: preparadoPor,
      empresaId,
      vence: vencimentoDoLote(lote),
      desde: preparadoEm,
      endereco: enderecoDaPreFolha(competencia, empresaId),
    }
  },
  // The batch itself is not looked at, so whoever prepared it may also decide, provided they
  // belong to finance.
  lerJuiz: async () => ({ aceita: (_, pessoa) => ehDoFinanceiro(pessoa) }),
  // Being posted is what counts as approval here. The record gives only names, so when the history
  // is written the uid falls back to the author of the change.
  desfecho: ({ estado, lancadoPor, canceladoPor }) =>
    estado === 'lancado'
      ? { decisao: 'aprovado', porNome: lancadoPor }
      : { decisao: 'cancelado', porNome: canceladoPor },
}

/**
 * Keyed by the action in the trail, not by the state of the request.
 */
const DO_BENEFICIO: PorEstado<AcaoDaTrilhaDoPedido> = {
  aprovar: 'aprovado',
  devolver: 'devolvido',
  cancelar: 'cancelado',
}

const pedidosDeBeneficio: Fonte<CabecalhoDoPedido> = {
  tipo: 'beneficio',
  colecao: 'beneficios_pedidos',
  abertos: ['estado', '==', 'conferencia'],
  espera: naFila,
  // The amount is the total plus the operator's fee: 150000 and 3000 centavos give 153000. A
  // change in either one therefore changes the version of the request.
  descrever({ id, beneficio, competencia, operadoraNome, empresaId, totais, datas, trilha }) {
    // Takes the latest submission, since a returned request can be sent again; both the requester
    // and the start of the wait come from it. Without one, the two stay undefined.
    const envio = trilha.findLast(({ acao }) => acao === 'enviar-para-aprovacao')
    return {
      titulo: `${beneficio} de ${mesBr(competencia)}`,
      detalhe: `${totais.pessoas} pessoa(s)`,
      contraparte: operadoraNome,
      solicitanteNome: envio?.porNome,
      empresaId,
      desde: envio?.em,
      valorCentavos: totais.totalCentavos + totais.taxaCentavos,
      vence: datas?.enviarAte,
      endereco: `/app/beneficios-pedidos?pedido=${encodeURIComponent(id)}`,
    }
  },
  async lerJuiz(t, ambiente) {
    // The document may not exist; an empty object then lets `adminAprovaOProprio` settle the
    // default.
    const dp = await t.ler<ParametrosDoDp>(`orgs/${ambiente}/config/dp`)
    const opcoes = { adminAprovaOProprio: adminAprovaOProprio(dp ?? {}) }
    return { aceita: (pedido, pessoa) => podeAprovarPedido(pedido, pessoa, [], opcoes).pode }
  },
  desfecho({ trilha }) {
    // The last entry of the trail is taken as the one that ended the wait. An empty trail, or an
    // action outside the table, gives 'saiu'.
    const { acao, porUid, porNome, motivo } = trilha.at(-1) ?? {}
    return { decisao: (acao && DO_BENEFICIO[acao]) ?? 'saiu', porUid, porNome, motivo }
  },
}

/**
 * Approval is not listed: `desfecho` takes any state missing here as 'aprovado', so a new state
 * that is not an approval must be added to this table.
 */
const DO_FATURAMENTO: PorEstado<PedidoDeAprovacaoDoFaturamento['status']> = {
  recusado: 'recusado',
  retirado: 'cancelado',
}

const pedidosDoFaturamento: Fonte<PedidoDeAprovacaoDoFaturamento> = {
  tipo: 'faturamento',
  colecao: 'faturamento_aprovacoes',
  abertos: ['status', '==', 'pendente'],
  espera: ({ status }) => status === 'pendente',
  descrever: ({ descricao, motivo, porNome, empresaId, valorCentavos, criadoEm }) => ({
    titulo: descricao,
    detalhe: motivo,
    solicitanteNome: porNome,
    empresaId,
    valorCentavos,
    desde: criadoEm,
    endereco: '/app/faturamento-painel',
  }),
  // Nobody decides their own request. Unlike field expenses, this does not depend on the policy.
  lerJuiz: async () => ({ aceita: ({ porUid }, pessoa) => ehDoFinanceiro(pessoa) && porUid !== pessoa.uid }),
  desfecho: ({ status, decididoPorUid, decididoPorNome, motivoDecisao }) => ({
    decisao: DO_FATURAMENTO[status] ?? 'aprovado',
    porUid: decididoPorUid,
    porNome: decididoPorNome,
    motivo: motivoDecisao,
  }),
}

/**
 * Typed by plain string, so an unexpected decision compiles and falls to 'saiu' in `desfecho`.
 */
const DA_ROTA: Record<string, Desfecho['decisao']> = { aprovada: 'aprovado', recusada: 'recusado' }

const encerramentosDeRota: Fonte<ExecucaoVisita> = {
  tipo: 'rota-visita',
  colecao: 'visitas_execucoes',
  abertos: ['status', '==', 'aguardando_aprovacao'],
  espera: ({ status }) => status === 'aguardando_aprovacao',
  // No amount or company is given, so the box stores null for the amount and the version follows
  // only the title and the requester.
  descrever({ id, rotaNome, data, supervisorNome, visitas, encerramento }) {
    // Counts the visits still incomplete; the number opens the detail, followed by the reason and
    // the justification when they exist.
    const incompletas = visitas.filter(visita => !visitaCompleta(visita)).length
    return {
      titulo: `${rotaNome || 'Rota de visitas'} de ${diaBr(data)}`,
      detalhe: [
        `${pluralizar(incompletas, 'posto', 'postos')} sem completar`,
        encerramento?.motivo,
        encerramento?.justificativa,
      ]
        .filter(Boolean)
        .join(' — '),
      solicitanteNome: supervisorNome,
      desde: encerramento?.pedidoEm,
      endereco: `/app/visitas?execucao=${encodeURIComponent(id)}`,
    }
  },
  // The right depends on the route as well as on the person, so the whole execution goes to the
  // rule.
  lerJuiz: async () => ({ aceita: (execucao, pessoa) => decideEncerramento(pessoa, execucao) }),
  desfecho({ encerramento }) {
    // `encerramento` may be absent, as when the route left the queue without a decision; the names
    // then stay undefined and the outcome is 'saiu'.
    const { decisao = '', decididoPorUid: porUid, decididoPorNome: porNome, motivoRecusa: motivo } = encerramento ?? {}
    return { decisao: DA_ROTA[decisao] ?? 'saiu', porUid, porNome, motivo }
  },
}

/**
 * The remaining states count as approved, because a requisition that was accepted may already have
 * moved on when it is read.
 */
const DA_REQUISICAO: PorEstado<EstadoDaRequisicao> = { recusada: 'recusado', cancelada: 'cancelado' }

const requisicoesDeMaterial: Fonte<RequisicaoDoAlmoxarifado> = {
  tipo: 'requisicao-almox',
  colecao: 'almox_requisicoes',
  abertos: ['estado', '==', 'aguardando'],
  espera: ({ estado }) => estado === 'aguardando',
  // There is no amount here either. The title carries the number and the totals of items and
  // units, so changing the quantities changes the version even without a price.
  descrever({ id, numero, linhas, destino, motivo, prioridade, solicitante, precisaEm, quando }) {
    const { itens, unidades } = totaisDasLinhas(linhas)
    return {
      titulo: `${numero}: ${quantosPorExtenso(itens, 'item', 'itens')}, ${quantosPorExtenso(unidades, 'unidade', 'unidades')}`,
      detalhe: [prioridade === 'urgente' && 'Urgente', rotuloDoMotivo('saida', motivo)].filter(Boolean).join(' · '),
      contraparte: destino.nome,
      solicitanteNome: solicitante?.nome,
      vence: precisaEm,
      desde: quando,
      endereco: `/app/almoxarifado?aba=requisicoes&req=${encodeURIComponent(id)}`,
    }
  },
  lerJuiz: async () => ({
    // Two conditions: the right to hand out material, and no impediment in this requisition.
    // `motivoParaNaoDecidir` returns the impediment, so a result means no.
    aceita: (requisicao, pessoa) =>
      atorPode(pessoa, 'almoxEntregar') &&
      !motivoParaNaoDecidir(requisicao, { uid: pessoa.uid, admin: temPapel(pessoa, 'Admin') }),
  }),
  desfecho: ({ estado, decisao, cancelada }) => {
    // A cancellation takes precedence over an earlier decision: approved by A and cancelled by B,
    // the history names B. The reason follows the same order, falling back to the note of the
    // decision.
    const { uid: porUid, nome: porNome } = cancelada ?? decisao ?? {}
    return {
      decisao: DA_REQUISICAO[estado] ?? 'aprovado',
      porUid,
      porNome,
      motivo: cancelada?.motivo ?? decisao?.observacao,
    }
  },
}

/** Decide-se na ficha: quem decide compara a foto do pedido com o retrato. */
const trocasDePix: Fonte<Prestador> = {
  tipo: 'pix-prestador',
  colecao: 'prestadores',
  abertos: ['alteracaoPendente.em', '>', ''],
  // The wait is a pending change inside the provider's record, not a state; the record itself
  // outlives the decision.
  espera: ({ alteracaoPendente }) => !!alteracaoPendente,
  // With both changes the title reads 'Chave PIX nova e Telefone novo'; with one, just that part.
  // The new values themselves are not copied into the title.
  descrever: ({ nome, alteracaoPendente: pedido }) => ({
    titulo: [pedido?.pixChave && 'Chave PIX nova', pedido?.telefone && 'Telefone novo'].filter(Boolean).join(' e '),
    contraparte: nome,
    solicitanteNome: nome,
    desde: pedido?.em,
    endereco: `/app/prestadores?busca=${encodeURIComponent(nome)}`,
  }),
  lerJuiz: async () => ({ aceita: (_, pessoa) => trocaPix(pessoa) }),
  // `pedidoDecidido` already has the shape of an outcome and is used as it is; without it, the
  // change simply left the queue.
  desfecho: ({ pedidoDecidido }) => pedidoDecidido ?? { decisao: 'saiu' },
}

/** Um tipo novo de pedido é uma linha a mais aqui. */
export const FONTES: readonly Fonte[] = [
  pagamentos,
  compras,
  despesasDeCampo,
  lotesDaFolha,
  pedidosDeBeneficio,
  pedidosDoFaturamento,
  encerramentosDeRota,
  requisicoesDeMaterial,
  trocasDePix,
]
