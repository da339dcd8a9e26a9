/*
 * Answers what a client does with a proposal opened by its link: open it, look again, report
 * reading time, accept or refuse. Each call opens the link in a first transaction just to check
 * it, then opens it again in a second one, where `atender` does the work on what was just read.
 * The proposal that comes out passes through `paraOCliente`, which also decides the state that
 * `responder` goes by, so the page and the rules agree. Writes to the proposal, its readings and
 * its lead go through that same transaction.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type ContextoPublico, funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import { registrarAtividade } from '@/cadastro/clientes/lead/registrarAtividade'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, diaNoFuso, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { inteiroPositivo } from '@/data/texto/numeros'
import { moverLead } from '../../leads/etapas'
import { diasDeValidade } from '../../propostas/papelEnviado'
import type { LeituraDaProposta, Proposta } from '../../propostas/tipos'
import { MAXIMO_DE_SLIDES } from '../relatoDeLeitura'
import { abrirPeloLink, contandoOsErros, enderecoDoLink, type PropostaDoLink } from './abrirPeloLink'

/**
 * Limits the sessions of one proposal, not the reports: a session already stored goes on being
 * updated after the limit.
 */
const MAXIMO_DE_LEITURAS = 300
/**
 * Bounds the time on each slide, not the sum of a report.
 */
const UM_DIA_EM_MS = 86_400_000
const QUEM_ACEITOU = 'cliente, pelo link'

/**
 * Counted by org and proposal, so accepting and refusing draw on the same count, whoever sends
 * them.
 */
const respostasPorProposta = new Tentativas(20, 60 * 60_000, 'resource-exhausted')
const pedidosPorRede = new Tentativas(600, 10 * 60_000, 'resource-exhausted')

/**
 * `acao` picks the shape, and each one carries the link's own fields. The name is trimmed before
 * it is measured: "  Al  " becomes two letters and is refused. `cargo` may come empty, and
 * `responder` deals with that.
 */
const entrada = z.discriminatedUnion('acao', [
  z.object({ ...enderecoDoLink, acao: z.literal('abrir') }),
  /** O mesmo, sem contar como uma abertura do cliente. */
  z.object({ ...enderecoDoLink, acao: z.literal('ver') }),
  z.object({
    ...enderecoDoLink,
    acao: z.literal('leitura'),
    sessao: z.string().regex(/^[0-9a-f]{32}$/),
    ms: z.array(z.int().min(0).max(UM_DIA_EM_MS)).min(1).max(MAXIMO_DE_SLIDES),
    fim: z.boolean(),
  }),
  z.object({
    ...enderecoDoLink,
    acao: z.literal('aceitar'),
    nome: z.string().trim().min(3, 'Escreva o seu nome.').max(120),
    cargo: z.string().trim().max(120),
    /** O envio que a pessoa leu. */
    enviadaEm: z.string().max(40),
  }),
  z.object({ ...enderecoDoLink, acao: z.literal('recusar'), enviadaEm: z.string().max(40) }),
])

type Pedido = z.output<typeof entrada>
/**
 * Keeps both answers in one type; once `responder` has dealt with "recusar", what is left has
 * `nome` and `cargo`.
 */
type Resposta = Extract<Pedido, { acao: 'aceitar' | 'recusar' }>
type Leitura = Extract<Pedido, { acao: 'leitura' }>

const caminhoDela = ({ orgId, propostaId }: Pedido) => `orgs/${orgId}/propostas/${propostaId}` as const

/**
 * The last day on which the proposal can be accepted, counted from the day it was sent: 2026-12-01
 * with 10 days gives 2026-12-11. With `||`, an empty day also falls back to the day of the sent
 * paper, in the local time zone.
 */
const validaAte = ({ valores, papelEnviado }: PropostaDoLink): Dia =>
  somarDias(valores?.enviadaEm || diaNoFuso(papelEnviado.em), diasDeValidade(papelEnviado.dados.validadeDias))

/** Nada do papel vai inteiro: nele estão o custo e o lucro. */
function paraOCliente(proposta: PropostaDoLink) {
  const { status, aceite, valores, papelEnviado } = proposta
  const { dados, marca, em } = papelEnviado
  const ate = validaAte(proposta)
  // The order of `estado` matters: an acceptance wins over the status, and an answered proposal no
  // longer expires. The comparison is strict, so a proposal valid until the 11th is still "aberta"
  // on the 11th and "vencida" on the 12th. `enviadaEm` is the instant of the paper, not the day in
  // `valores`: the page gives it back when answering, to show which sending was read.
  return {
    numero: dados.numero,
    clienteNome: dados.clienteNome,
    empresaNome: marca.empresa,
    local: dados.local ?? '',
    // Por inteiro, como nos slides: a conta pode dar 2,27, com a parte de quem cobre férias e faltas.
    pessoas: inteiroPositivo(valores?.pessoas),
    totalMensalCentavos: valores?.totalMensalCentavos ?? 0,
    validaAte: ate,
    estado: aceite ? 'aceita' : status === 'Recusada' ? 'recusada' : ate < hoje() ? 'vencida' : 'aberta',
    aceite: aceite ? { nome: aceite.nome, em: aceite.em } : null,
    enviadaEm: em,
  } as const
}

/**
 * Adds one to the count read in this same transaction; a proposal never opened starts from 0. The
 * state is not looked at, so openings of an expired or answered proposal count too.
 */
function contarAbertura(t: Transacao, pedido: Pedido, { visualizacoes = 0, primeiraVisualizacaoEm }: PropostaDoLink) {
  const agora = agoraEmISO()
  t.atualizar(caminhoDela(pedido), {
    visualizacoes: visualizacoes + 1,
    primeiraVisualizacaoEm: primeiraVisualizacaoEm ?? agora,
    ultimaVisualizacaoEm: agora,
  })
}

/**
 * Tablets are tested first because an iPad may also say "Mobile" and would pass for a phone.
 * Android counts as a tablet only when no "Mobile" follows it. A missing browser text ends as
 * "computador".
 */
const aparelhoDe = (navegador = ''): string =>
  /iPad|Tablet|Android(?!.*Mobile)/i.test(navegador)
    ? 'tablet'
    : /Mobi|iPhone/i.test(navegador)
      ? 'celular'
      : 'computador'

/** Uma por abertura. O relato traz o total desde o começo: o que chega fora de ordem não o diminui. */
async function guardarLeitura(t: Transacao, pedido: Leitura, proposta: PropostaDoLink, navegador?: string) {
  const { orgId, propostaId, sessao, ms, fim } = pedido
  const leituras = `orgs/${orgId}/propostas_leituras` as const
  // Proposal and session make the key, so later reports of one opening find the same record
  // instead of creating another.
  const caminho = `${leituras}/${propostaId}_${sessao}` as const
  const totalMs = ms.reduce((soma, um) => soma + um, 0)
  const antes = await t.ler<LeituraDaProposta>(caminho)
  const { leiturasSessoes = 0 } = proposta
  // A smaller total arrived late and is dropped: after 9,000 + 2,000 = 11,000, a report of 5,000
  // changes nothing. An equal total passes only with `fim`, because the end still has to mark the
  // proposal's last reading.
  const nadaNovo = !!antes && (totalMs < antes.totalMs || (totalMs === antes.totalMs && !fim))
  // The limit stops new sessions only; one already stored passes whatever the count.
  if (nadaNovo || (!antes && leiturasSessoes >= MAXIMO_DE_LEITURAS)) return
  // The start and the device stay as the first report left them.
  if (antes) t.atualizar(caminho, { ms, totalMs })
  else {
    // The first report may arrive with time already spent, so the start is counted back: 4,000 ms
    // received at 12:00:10 gives 12:00:06.
    const inicioEm = new Date(Date.now() - totalMs).toISOString()
    t.criar(caminho, { propostaId, ms, totalMs, inicioEm, aparelho: aparelhoDe(navegador) })
  }
  // A proposta é um registro grande: não se grava a cada relato.
  if (!antes || fim)
    t.atualizar(caminhoDela(pedido), {
      leiturasSessoes: antes ? leiturasSessoes : leiturasSessoes + 1,
      ultimaLeituraEm: agoraEmISO(),
    })
}

/** O lead anda no mesmo commit: aceita e ainda "em negociação" seria uma venda que ninguém vê. */
async function contarAoLead(
  t: Transacao,
  { orgId }: Pedido,
  { oportunidadeId, papelEnviado }: Proposta,
  em: string,
  nome: string,
) {
  const caminho = `orgs/${orgId}/oportunidades/${oportunidadeId}` as const
  // A proposal with no lead, or whose lead is gone, is still accepted; there is just nothing to
  // move.
  const lead = oportunidadeId ? await t.ler(caminho) : null
  if (!lead) return
  // The moved lead is what receives the activity below, so the new stage and the activity go in a
  // single write, both with the instant of the acceptance.
  const ganho = moverLead(lead, 'Ganhou', em, hoje(), { por: QUEM_ACEITOU })!.lead
  const texto = `Proposta nº ${papelEnviado?.dados.numero} aceita por ${nome}`
  // `id` is taken out so that only the fields of the lead go into the update.
  const { id: _, ...campos } = registrarAtividade(ganho, { tipo: 'Proposta', texto, por: QUEM_ACEITOU }, em, novoId)
  t.atualizar(caminho, { ...campos, atualizadoEm: new Date() })
}

async function responder(t: Transacao, pedido: Resposta, proposta: PropostaDoLink): Promise<PropostaDoLink> {
  // The state comes from the same summary the client sees, and so does the total that the
  // acceptance will keep.
  const { estado, totalMensalCentavos } = paraOCliente(proposta)
  // Repeating an answer changes nothing and gives no error: a second acceptance gets the first one
  // back, with the first name. This has to come before the refusals below, or a double click would
  // hear that the proposal was already accepted.
  if (estado === (pedido.acao === 'aceitar' ? 'aceita' : 'recusada')) return proposta
  if (estado === 'aceita') throw recusa('Esta proposta já foi aceita.')
  recusarSe(estado === 'recusada' && 'Esta proposta foi recusada. Se mudou de ideia, peça uma nova a quem a enviou.')
  // Whoever answers must have read the current sending; without this, an open page could accept a
  // price it never showed.
  recusarSe(
    proposta.papelEnviado.em !== pedido.enviadaEm &&
      'A proposta mudou depois que você abriu esta página. Leia a nova antes de responder.',
  )
  // Refusing comes before the check of the date, so an expired proposal can still be refused.
  if (pedido.acao === 'recusar') {
    t.atualizar(caminhoDela(pedido), { status: 'Recusada', atualizadoEm: new Date() })
    // The copy carries the new status, so the summary shows the answer without reading the
    // proposal again.
    return { ...proposta, status: 'Recusada' }
  }
  recusarSe(
    estado === 'vencida' && `Esta proposta valia até ${diaBr(validaAte(proposta))}. Peça uma nova a quem a enviou.`,
  )
  const em = agoraEmISO()
  const { nome, cargo } = pedido
  // An empty `cargo` adds no field, since spreading an empty text gives nothing. The monthly total
  // is kept inside the acceptance, as it stood at that moment.
  const aceite = { nome, ...(cargo && { cargo }), totalMensalCentavos, em }
  t.atualizar(caminhoDela(pedido), { status: 'Aceita', aceite, atualizadoEm: new Date() })
  // Waited for inside the transaction, because it still has a read and a write to do there.
  await contarAoLead(t, pedido, proposta, em, nome)
  return { ...proposta, status: 'Aceita', aceite }
}

/**
 * "ver" matches none of the cases and goes straight to the return, with nothing written. The
 * openings just counted are not in the returned proposal, but the summary does not show them.
 */
async function atender(t: Transacao, pedido: Pedido, proposta: PropostaDoLink, { navegador }: ContextoPublico) {
  if (pedido.acao === 'aceitar' || pedido.acao === 'recusar') return responder(t, pedido, proposta)
  if (pedido.acao === 'abrir') contarAbertura(t, pedido, proposta)
  if (pedido.acao === 'leitura') await guardarLeitura(t, pedido, proposta, navegador)
  return proposta
}

/** Tudo o que a página do cliente pede. */
export default funcaoPublica({
  entrada,
  async executar(pedido, contexto) {
    const { origem } = contexto
    const responde = pedido.acao === 'aceitar' || pedido.acao === 'recusar'
    // The two answers use the plain database; opening, looking and reading reports go through
    // `repetivel()`.
    const banco = responde ? contexto.banco : contexto.banco.repetivel()
    // Counted before the link is opened, so requests with a wrong link count as well.
    pedidosPorRede.contar(redeDe(origem))
    // Only this check runs under the count of errors. Its result is dropped: the transaction below
    // reads the proposal again, so that it decides and writes on its current state.
    await contandoOsErros(origem, () => banco.transacao(t => abrirPeloLink(t, pedido)))
    // Comes after the link has been checked, so a wrong token does not use up the answers of
    // someone else's proposal.
    if (responde) respostasPorProposta.contar(`${pedido.orgId}/${pedido.propostaId}`)
    return banco.transacao(async t => paraOCliente(await atender(t, pedido, await abrirPeloLink(t, pedido), contexto)))
  },
})
