/*
 * Serves the office side of the portal's requests: one function that reads, moves along, answers
 * or creates a request according to `acao`. Input is parsed by `Entrada`, the permission is
 * checked against the action, and a switch hands over to one function per action. Changes to an
 * existing request go through `mudar`, which reads it again within a transaction and saves what a
 * callback returns. Checks and attachment storage that precede the transaction are followed by a
 * second reach check inside it. Registering at the counter instead creates a request under a key
 * sent by the caller.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { caminhoDaFicha } from '@/cadastro/servidor/fichas'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { conferirLimites } from '@/sessao/servidor/limites'
import { podeTerPortal } from '../../acessos/podeTerPortal'
import { desligarAcesso } from '../../acessos/servidor/acessoDaPessoa'
import { comPasso, passoDosAnexos } from '../andamento'
import { decideOTipo } from '../configuracao'
import { palavraAcusatoria, textoDeVariasLinhas, validarDadosDoPedido } from '../dadosDoPedido'
import { type ConfigDoTipoDePedido, type EstadoDoPedidoDoPortal, type PedidoDoPortal, TIPOS_DE_PEDIDO } from '../tipos'
import { type AnexoAberto, AnexosRecebidos, abrirAnexo, guardarAnexos, juntarAnexos } from './anexos'
import { criarPedido, gravarPedido, lerConfigDosPedidos, lerPedido } from './naMesa'

const Texto = z.string().max(10_000)
const DaDecisao = { id: umId, texto: Texto, liberarTexto: z.boolean().default(false), anexos: AnexosRecebidos }

/**
 * `acao` selects the shape, so each branch of the switch sees just its own fields: `motivo` exists
 * for `recusar` alone, and `anexoId` for `verAnexo` alone.
 */
const Entrada = z.discriminatedUnion('acao', [
  z.object({ acao: z.enum(['abrir', 'assumir']), id: umId }),
  z.object({ acao: z.literal('verAnexo'), id: umId, anexoId: umId }),
  z.object({ acao: z.literal('anotar'), id: umId, texto: Texto }),
  z.object({ acao: z.literal('anexar'), id: umId, anexos: AnexosRecebidos }),
  z.object({ acao: z.enum(['resolver', 'devolver']), ...DaDecisao }),
  z.object({ acao: z.literal('recusar'), ...DaDecisao, motivo: Texto }),
  z.object({
    acao: z.literal('registrarNoBalcao'),
    funcionarioId: umId,
    tipo: z.enum(TIPOS_DE_PEDIDO),
    dados: z.record(z.string().max(40), z.string().max(10_000)),
    chave: z.string().regex(/^[\w-]{16,80}$/),
  }),
])
type Entrada = z.output<typeof Entrada>
type DaAcao<Acao extends Entrada['acao']> = Extract<Entrada, { acao: Acao }>
type Decisao = Extract<Entrada, { acao: 'resolver' | 'devolver' | 'recusar' }>

/**
 * Actions that need just the viewing permission. `abrir` belongs here although it may write, since
 * marking a request as seen is part of looking at it; an action left out of this set requires
 * `portalPedidosResponder`.
 */
const SO_VER: ReadonlySet<Entrada['acao']> = new Set(['abrir', 'verAnexo'])

const naEmpresa = ({ ator }: Contexto) => ({ lado: 'empresa' as const, porUid: ator.uid, porNome: ator.nome })

/**
 * Reads through whatever `banco` it receives, so the same reach check works with the plain
 * database and with a transaction. The organisation comes from the actor, not from the input, and
 * the id is handed over apart from the remaining data.
 */
async function doAlcance({ ator }: Contexto, banco: Parameters<typeof lerPedido>[0], id: string) {
  const pedido = await lerPedido(banco, ator.orgId, id)
  const { id: _, ...dados } = pedido
  if (!estaAoAlcance('portal_pedidos', ator, { id, dados: { ...dados } }))
    throw new ErroDaNuvem('permission-denied', 'Este pedido é de uma empresa que o seu acesso não inclui.')
  return pedido
}

/**
 * The request passed to `fazer` comes from the transaction's own read, so conditions on its state
 * belong in the callback rather than in an earlier read. Returning null leaves the document
 * unwritten, which is how a second `abrir` ends without adding a step.
 */
const mudar = (contexto: Contexto, id: string, fazer: (pedido: PedidoDoPortal) => PedidoDoPortal | null) =>
  contexto.banco.transacao(async t => {
    const novo = fazer(await doAlcance(contexto, t, id))
    if (novo) gravarPedido(t, contexto.ator.orgId, novo)
  })

/** A primeira abertura no setor diz à pessoa que o pedido chegou; as outras não contam nada. */
const abrir = (contexto: Contexto, id: string) =>
  mudar(contexto, id, pedido =>
    pedido.estado === 'enviado'
      ? comPasso(pedido, { ...naEmpresa(contexto), evento: 'viu' }, agoraEmISO(), { estado: 'recebido' })
      : null,
  )

const assumir = (contexto: Contexto, id: string) =>
  mudar(contexto, id, pedido => {
    recusarSe(!pedido.aberto && 'Este pedido já foi encerrado.')
    const { uid, nome } = contexto.ator
    // A returned request stays `devolvido` when someone takes it, because it still waits for the
    // person; other open states become `em_analise`. The actor replaces any earlier responsible
    // person, whereas `decidir` keeps the one already there.
    return comPasso(pedido, { ...naEmpresa(contexto), evento: 'assumiu' }, agoraEmISO(), {
      estado: pedido.estado === 'devolvido' ? 'devolvido' : 'em_analise',
      responsavelUid: uid,
      responsavelNome: nome,
    })
  })

const anotar = (contexto: Contexto, { id, texto }: DaAcao<'anotar'>) => {
  // The emptiness check uses the processed text, the same value that goes into the step.
  const escrito = textoDeVariasLinhas(texto)
  recusarSe(!escrito && 'Escreva a anotação.')
  return mudar(contexto, id, pedido =>
    comPasso(pedido, { ...naEmpresa(contexto), evento: 'nota', texto: escrito }, agoraEmISO()),
  )
}

async function anexar(contexto: Contexto, { id, anexos }: DaAcao<'anexar'>) {
  recusarSe(!anexos.length && 'Junte um arquivo.')
  // Reach is confirmed before files are stored, so a request outside the actor's companies is
  // refused first. The result is dropped because `mudar` reads the request again and joins the new
  // files to its current list.
  await doAlcance(contexto, contexto.banco, id)
  const novos = await guardarAnexos(contexto, contexto.ator.orgId, 'empresa', anexos)
  await mudar(contexto, id, pedido =>
    comPasso(pedido, passoDosAnexos(novos, naEmpresa(contexto)), agoraEmISO(), { anexos: juntarAnexos(pedido, novos) }),
  )
}

/**
 * Two of these outcomes are closed states, while `devolvido` is an open one, so a returned request
 * can still be resolved or refused later.
 */
const DECISOES = {
  resolver: { evento: 'resolveu', estado: 'resolvido' },
  devolver: { evento: 'devolveu', estado: 'devolvido' },
  recusar: { evento: 'recusou', estado: 'recusado' },
} as const satisfies Record<string, { evento: string; estado: EstadoDoPedidoDoPortal }>

function conferirQuemDecide({ ator }: Contexto, config: ConfigDoTipoDePedido): void {
  if (!decideOTipo(ator, config))
    throw new ErroDaNuvem('permission-denied', 'Este tipo de pedido é decidido por outras pessoas da sua empresa.')
}

/**
 * `liberar` counts for the Admin role alone; sent by anyone else it changes nothing and the word
 * is still refused.
 */
function conferirTexto({ ator }: Contexto, texto: string, liberar: boolean): void {
  const palavra = palavraAcusatoria(texto)
  if (!palavra || (liberar && ator.role === 'Admin')) return
  throw recusa(`A palavra "${palavra}" soa como acusação à pessoa. Prefira "não deu para confirmar".`)
}

async function decidir(contexto: Contexto, decisao: Decisao) {
  const { ator, banco } = contexto
  const { acao, id, liberarTexto, anexos } = decisao
  const texto = textoDeVariasLinhas(decisao.texto)
  // The reason is read for a refusal and is empty for the other two decisions, which lets the
  // joined texts below treat all three alike.
  const motivo = acao === 'recusar' ? textoDeVariasLinhas(decisao.motivo, 600) : ''
  recusarSe(!texto && 'Escreva a resposta.')
  recusarSe(acao === 'recusar' && !motivo && 'Escreva o motivo: a pessoa o vê.')
  conferirTexto(contexto, `${texto} ${motivo}`, liberarTexto)
  const config = await lerConfigDosPedidos(banco, ator.orgId)
  // The request's own type picks the configuration, so it must be read before deciding who may
  // answer. This also puts both refusals ahead of storing attachments.
  conferirQuemDecide(contexto, config.tipos[(await doAlcance(contexto, banco, id)).tipo])
  const novos = await guardarAnexos(contexto, ator.orgId, 'empresa', anexos)
  const { evento, estado } = DECISOES[acao]
  await mudar(contexto, id, pedido => {
    // The state is tested here, not earlier, because someone else may have closed or returned the
    // request while the attachments were being stored.
    recusarSe(!pedido.aberto && 'Este pedido já foi encerrado. Abra-o de novo para ver a resposta.')
    recusarSe(acao === 'devolver' && pedido.estado === 'devolvido' && 'Este pedido já espera pela pessoa.')
    const em = agoraEmISO()
    // Reaching this point with an accusatory word means `conferirTexto` let it through, so the
    // mark records a release that was really used, not one merely asked for. With "Não temos." and
    // "Sem estoque." the step's text holds both, separated by a blank line, while `resposta` below
    // keeps just the first.
    const passo = {
      ...naEmpresa(contexto),
      evento,
      texto: [texto, motivo].filter(Boolean).join('\n\n'),
      ...(palavraAcusatoria(`${texto} ${motivo}`) && { textoLiberado: true as const }),
    }
    // Returning starts the waiting period in `paradoDesde` and sets no answer or decision time;
    // the closing decisions store those, with null for an empty reason. A responsible person
    // already recorded is kept, otherwise the actor takes the place.
    return comPasso(pedido, passo, em, {
      estado,
      anexos: juntarAnexos(pedido, novos),
      responsavelUid: pedido.responsavelUid ?? ator.uid,
      responsavelNome: pedido.responsavelNome ?? ator.nome,
      ...(acao === 'devolver' ? { paradoDesde: hoje() } : { resposta: texto, motivo: motivo || null, decididoEm: em }),
    })
  })
}

async function registrarNoBalcao(
  contexto: Contexto,
  { funcionarioId, tipo, dados, chave }: DaAcao<'registrarNoBalcao'>,
) {
  const { ator, banco } = contexto
  const ambiente = ator.orgId
  recusarSe(tipo === 'conferencia_material' && 'A conferência de material é da própria pessoa.')
  await conferirLimites(contexto, { pessoa: funcionarioId })
  // O id de um material só vale na lista da própria pessoa; no balcão ele se diz por escrito.
  const conferido = validarDadosDoPedido(tipo, { ...dados, material: '' }, hoje())
  if (!conferido.ok) throw recusa(conferido.erro, { campo: conferido.campo })
  const config = await lerConfigDosPedidos(banco, ambiente)
  const quem = naEmpresa(contexto)
  // The record is read and the request created through the same `t`, so eligibility is judged on
  // the data this operation works with.
  return contexto.umaVez(chave, async t => {
    const ficha = await t.ler<Funcionario>(caminhoDaFicha(ambiente, funcionarioId))
    if (!ficha) throw recusa('Esta ficha não existe mais.')
    if (!podeTerPortal(ficha) || !estaAtivaEm(ficha))
      throw recusa('Esta pessoa não acompanharia o pedido: confira o CPF, o vínculo e a situação na ficha dela.')
    const em = agoraEmISO()
    // A lost phone also cuts the person's portal access within the same operation as the request.
    // The timeline then starts with two steps sharing one instant, `criou` and `bloqueio`; other
    // types start with `criou` alone.
    const bloqueia = tipo === 'perda_do_celular'
    if (bloqueia) await desligarAcesso(t, contexto, ambiente, funcionarioId, ator.uid)
    // The request is born `em_analise` with the actor as responsible, since the office already has
    // it in hand. A later `abrir` therefore finds no `enviado` state and writes nothing.
    const { id } = await criarPedido(
      t,
      { ambiente, ficha, tipo, dados: conferido.dados, anexos: [], quem, config },
      {
        estado: 'em_analise',
        responsavelUid: ator.uid,
        responsavelNome: ator.nome,
        linha: [{ ...quem, evento: 'criou', em }, ...(bloqueia ? [{ ...quem, evento: 'bloqueio' as const, em }] : [])],
      },
    )
    return { pedido: { id } }
  })
}

type Resposta = { ok: true } | AnexoAberto | { pedido: { id: string } }

/** O que o escritório faz com os pedidos dos colaboradores. */
export default funcao({
  entrada: Entrada,
  // Either permission gets past this first gate; `executar` then demands the one that the specific
  // action needs.
  quem: ator => atorPode(ator, 'portalPedidosVer') || atorPode(ator, 'portalPedidosResponder'),
  async executar(pedido, contexto): Promise<Resposta> {
    if (!atorPode(contexto.ator, SO_VER.has(pedido.acao) ? 'portalPedidosVer' : 'portalPedidosResponder'))
      throw new ErroDaNuvem('permission-denied', 'O seu acesso não permite responder aos pedidos do portal.')
    switch (pedido.acao) {
      case 'verAnexo':
        return abrirAnexo(contexto, await doAlcance(contexto, contexto.banco, pedido.id), pedido.anexoId)
      case 'registrarNoBalcao':
        return registrarNoBalcao(contexto, pedido)
      case 'abrir':
        await abrir(contexto, pedido.id)
        break
      case 'assumir':
        await assumir(contexto, pedido.id)
        break
      case 'anotar':
        await anotar(contexto, pedido)
        break
      case 'anexar':
        await anexar(contexto, pedido)
        break
      // What remains here is `resolver`, `devolver` and `recusar`. A new action without its own
      // case would fail type checking at this call, because `decidir` accepts just those three.
      default:
        await decidir(contexto, pedido)
    }
    return { ok: true }
  },
})
