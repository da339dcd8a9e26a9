/*
 * Handles what a person does in the portal with their own orders, from creating and following one
 * to reopening it or shutting their access. The `acao` field picks both the shape of the input and
 * the handler. Handlers that change an existing order store any files first, then read, check and
 * write the order in one transaction, so a refusal inside it leaves the order as it was. Blocking
 * takes a separate path, because it must still answer after the access is gone.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { caminhoDaFicha } from '@/cadastro/servidor/fichas'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { umId } from '@/data/servidor/umId'
import { desligarAcesso } from '../../acessos/servidor/acessoDaPessoa'
import { lerMateriais } from '../../materiais/servidor/materiais'
import { type QuemPedeNoPortal, quemPedeNoPortal } from '../../meu/servidor/quemPede'
import {
  comPasso,
  EVENTOS_NO_PORTAL,
  passoDosAnexos,
  prazoDepoisDaEspera,
  somarDiasUteis,
  subiuNestePrazo,
} from '../andamento'
import { linhasDosDados, textoDeVariasLinhas, validarDadosDoPedido } from '../dadosDoPedido'
import { nomeDoTipo } from '../especies'
import { situacaoDoPrazo } from '../fila'
import { type PedidoDoPortal, TIPOS_DE_PEDIDO } from '../tipos'
import { type AnexoAberto, AnexosRecebidos, abrirAnexo, guardarAnexos, juntarAnexos } from './anexos'
import { criarPedido, gravarPedido, lerConfigDosPedidos, lerPedido, tipoEstaLigado } from './naMesa'

/**
 * Identifies one attempt: the client repeats the same key when it repeats the same request.
 */
const Chave = z.string().regex(/^[\w-]{16,80}$/)
const Texto = z.string().max(10_000)

const Entrada = z.discriminatedUnion('acao', [
  z.object({
    acao: z.literal('criar'),
    tipo: z.enum(TIPOS_DE_PEDIDO),
    dados: z.record(z.string().max(40), z.string().max(10_000)),
    anexos: AnexosRecebidos,
    chaveDoCliente: Chave,
  }),
  z.object({ acao: z.literal('ver'), id: umId }),
  z.object({ acao: z.literal('verAnexo'), id: umId, anexoId: umId }),
  z.object({ acao: z.literal('responder'), id: umId, texto: Texto, anexos: AnexosRecebidos }),
  z.object({ acao: z.literal('anexar'), id: umId, anexos: AnexosRecebidos }),
  z.object({ acao: z.literal('cancelar'), id: umId }),
  z.object({ acao: z.literal('reabrir'), id: umId, texto: Texto }),
  z.object({ acao: z.literal('bloquearAcesso'), chaveDoCliente: Chave }),
])
type Entrada = z.output<typeof Entrada>
/**
 * Picks the input of a single action, so each handler sees only its own fields.
 */
type DaAcao<Acao extends Entrada['acao']> = Extract<Entrada, { acao: Acao }>

export interface PedidoEnviado {
  id: string
  protocolo: string
  recado: string
  prazo: string
}

export interface PedidoNoPortal {
  id: string
  tipo: PedidoDoPortal['tipo']
  titulo: string
  protocolo: string
  estado: PedidoDoPortal['estado']
  criadoEm: string
  dados: { rotulo: string; valor: string }[]
  linha: { titulo: string; em: string; quem: string; texto: string }[]
  resposta: string
  motivo: string
  /** O que a empresa pergunta à pessoa, enquanto espera por ela. */
  oQueFalta: string
  responderAte: string | null
  atrasado: boolean
  aceitaAnexo: boolean
  anexos: { id: string; nome: string; bytes: number; lado: 'pessoa' | 'empresa' }[]
}

const PESSOA = { lado: 'pessoa' as const }

/**
 * The reader comes as a parameter so that the same ownership check serves a plain read and a read
 * inside a transaction.
 */
async function doProprio(quem: QuemPedeNoPortal, id: string, banco: Parameters<typeof lerPedido>[0]) {
  const pedido = await lerPedido(banco, quem.ambiente, id)
  // O de outra pessoa ouve o mesmo que o que não existe.
  if (pedido.funcionarioId !== quem.ficha.id) throw new ErroDaNuvem('not-found', 'Este pedido não existe mais.')
  return pedido
}

/** Lê, muda e grava na mesma transação: alguém do escritório pode estar respondendo agora. */
const mudar = (quem: QuemPedeNoPortal, id: string, fazer: (pedido: PedidoDoPortal) => PedidoDoPortal) =>
  quem.contexto.banco.transacao(async t => {
    // Reading through `t` ties the owner and state checks to the same version that gets replaced.
    gravarPedido(t, quem.ambiente, fazer(await doProprio(quem, id, t)))
  })

/** Quem responde não vê a lista da pessoa, e ela pode mudar: o nome do material fica com o pedido. */
async function nomearMaterial(quem: QuemPedeNoPortal, id: string | undefined) {
  // Without a material there are no names, and `criar` then adds nothing to the order.
  if (!id) return undefined
  const material = (await lerMateriais(quem, [])).find(um => um.id === id)
  if (!material) throw recusa('Este material não está registrado com você.', { campo: 'material' })
  const { nome, tamanho, identificacao } = material
  // Keyed by id, as in { x: "Bota, tamanho 41" }; an empty size or identification leaves no stray
  // comma.
  return { [id]: [nome, tamanho && `tamanho ${tamanho}`, identificacao].filter(Boolean).join(', ') }
}

async function criar(quem: QuemPedeNoPortal, pedido: DaAcao<'criar'>): Promise<PedidoEnviado> {
  const { contexto, ambiente, ficha } = quem
  const { tipo, anexos, chaveDoCliente } = pedido
  // An order of this type must come together with the shutting of the access, which only
  // `bloquear` does.
  if (tipo === 'perda_do_celular') throw recusa('Para bloquear o portal, use “Perdi meu celular”.')
  const config = await lerConfigDosPedidos(contexto.banco, ambiente)
  recusarSe(!tipoEstaLigado(config, tipo) && 'A sua empresa recebe este assunto de outro jeito. Fale com o RH.')
  recusarSe(anexos.length > 0 && !config.tipos[tipo].aceitaAnexo && 'Este pedido não leva arquivos.')
  // The validation also needs to know whether there are files, since a photo can stand in for
  // written data.
  const conferido = validarDadosDoPedido(tipo, pedido.dados, quem.hoje, anexos.length > 0)
  if (!conferido.ok) throw recusa(conferido.erro, { campo: conferido.campo })
  const nomes = await nomearMaterial(quem, conferido.dados.material)
  // Comes after every check, so a refused order stores nothing, and before the transaction, so an
  // order never cites a file that wasn't saved.
  const guardados = await guardarAnexos(contexto, ambiente, 'pessoa', anexos)
  // A repeated key gets the first answer back, with the same number, and creates no second order.
  return contexto.umaVez(chaveDoCliente, async t => {
    const novo = { ambiente, ficha, tipo, dados: conferido.dados, anexos: guardados, quem: PESSOA, config }
    const { id, protocolo, prazoEm } = await criarPedido(t, novo, nomes && { nomes })
    const prazo = `Resposta até ${diaBr(prazoEm)}`
    return { id, protocolo, prazo, recado: `Recebemos o seu pedido. Nº ${protocolo}. ${prazo}.` }
  })
}

async function ver(quem: QuemPedeNoPortal, id: string): Promise<PedidoNoPortal> {
  const { contexto, ambiente, hoje: dia } = quem
  const pedido = await doProprio(quem, id, contexto.banco)
  const config = await lerConfigDosPedidos(contexto.banco, ambiente)
  // While the order is returned, the wait is the person's, so it doesn't count as overdue.
  const vencido = pedido.estado !== 'devolvido' && situacaoDoPrazo(pedido, dia) === 'vencido'
  const { tipo, estado, aberto, prazoEm, resposta, motivo, linha, anexos, protocolo, criadoEm } = pedido
  // Between the end of the deadline and the notice to someone else, `responderAte` is null and
  // `atrasado` is still false: the screen promises no date and claims no notice.
  return {
    id,
    tipo,
    titulo: nomeDoTipo(tipo),
    protocolo,
    estado,
    criadoEm,
    dados: linhasDosDados(tipo, pedido.dados, pedido.nomes),
    // As anotações da equipe são só dela.
    linha: linha.flatMap(({ evento, em, porNome, texto, lado }) => {
      // Events without a portal title drop out of the history. A name is shown only for the
      // company's steps.
      const titulo = EVENTOS_NO_PORTAL[evento]
      return titulo ? [{ titulo, em, quem: lado === 'empresa' ? (porNome ?? '') : '', texto: texto ?? '' }] : []
    }),
    resposta: resposta ?? '',
    motivo: motivo ?? '',
    oQueFalta: (estado === 'devolvido' && linha.findLast(({ evento }) => evento === 'devolveu')?.texto) || '',
    responderAte: aberto && estado !== 'devolvido' && !vencido ? (prazoEm ?? null) : null,
    // A tela diz que outra pessoa já foi avisada: só depois de ter sido.
    atrasado: vencido && subiuNestePrazo(pedido),
    aceitaAnexo: aberto && config.tipos[tipo].aceitaAnexo,
    anexos: anexos.map(({ id: anexoId, nome, bytes, lado }) => ({ id: anexoId, nome, bytes, lado })),
  }
}

async function responder(quem: QuemPedeNoPortal, { id, texto, anexos }: DaAcao<'responder'>): Promise<void> {
  const escrito = textoDeVariasLinhas(texto)
  // Text or a file is enough; only the absence of both is refused.
  recusarSe(!escrito && !anexos.length && 'Escreva a sua resposta ou junte um arquivo.')
  const novos = await guardarAnexos(quem.contexto, quem.ambiente, 'pessoa', anexos)
  await mudar(quem, id, pedido => {
    // Checked inside the transaction because the office may have moved the order while the files
    // were being stored.
    recusarSe(pedido.estado !== 'devolvido' && 'A empresa não espera mais por uma resposta sua neste pedido.')
    // The days spent waiting for the person go back into the deadline: 16/03 with two working days
    // of waiting becomes 18/03. Clearing `paradoDesde` ends that wait.
    return comPasso(pedido, { ...PESSOA, evento: 'respondeu', texto: escrito }, agoraEmISO(), {
      estado: 'recebido',
      prazoEm: prazoDepoisDaEspera(pedido, quem.hoje),
      paradoDesde: null,
      anexos: juntarAnexos(pedido, novos),
    })
  })
}

async function anexar(quem: QuemPedeNoPortal, { id, anexos }: DaAcao<'anexar'>): Promise<void> {
  recusarSe(!anexos.length && 'Junte um arquivo.')
  const config = await lerConfigDosPedidos(quem.contexto.banco, quem.ambiente)
  const novos = await guardarAnexos(quem.contexto, quem.ambiente, 'pessoa', anexos)
  await mudar(quem, id, pedido => {
    // The type is known only once the order is read, so whether it takes files is decided here and
    // not before storing them.
    recusarSe((!pedido.aberto || !config.tipos[pedido.tipo].aceitaAnexo) && 'Este pedido não recebe mais arquivos.')
    return comPasso(pedido, passoDosAnexos(novos, PESSOA), agoraEmISO(), { anexos: juntarAnexos(pedido, novos) })
  })
}

const cancelar = (quem: QuemPedeNoPortal, id: string) =>
  mudar(quem, id, pedido => {
    recusarSe(!pedido.aberto && 'Este pedido já foi encerrado.')
    // One instant for both, so the step in the history and `decididoEm` agree.
    const em = agoraEmISO()
    return comPasso(pedido, { ...PESSOA, evento: 'cancelou' }, em, { estado: 'cancelado', decididoEm: em })
  })

async function reabrir(quem: QuemPedeNoPortal, { id, texto }: DaAcao<'reabrir'>): Promise<void> {
  const escrito = textoDeVariasLinhas(texto)
  recusarSe(!escrito && 'Conte por que você abre o pedido de novo.')
  const { tipos } = await lerConfigDosPedidos(quem.contexto.banco, quem.ambiente)
  await mudar(quem, id, pedido => {
    recusarSe(pedido.aberto && 'Este pedido já está aberto.')
    // The new deadline counts from today and not from the old one, so an order that already went
    // up can go up again.
    return comPasso(pedido, { ...PESSOA, evento: 'reabriu', texto: escrito }, agoraEmISO(), {
      estado: 'recebido',
      reaberturas: pedido.reaberturas + 1,
      prazoEm: somarDiasUteis(quem.hoje, tipos[pedido.tipo].prazoDias),
      decididoEm: null,
      // A de antes continua na linha do tempo; a que conta ainda não chegou.
      resposta: null,
      motivo: null,
    })
  })
}

/** Fecha o portal em todos os aparelhos. Repetido com a mesma chave, responde o mesmo, ainda que o acesso já não exista. */
async function bloquear(contexto: Contexto, chave: string): Promise<{ bloqueado: true }> {
  const { ator, banco, contas, sessao } = contexto
  const { orgId: ambiente, uid, portal, funcionarioId } = ator
  const config = await lerConfigDosPedidos(banco, ambiente)
  // The access check sits inside `umaVez`: a repeat with the same key gets the stored answer
  // without reaching it, while a new key is refused once the access is off.
  const resposta = await contexto.umaVez(chave, async t => {
    if (!portal || !funcionarioId)
      throw new ErroDaNuvem('permission-denied', 'O seu acesso ao portal já está desligado.')
    const ficha = await t.ler<Funcionario>(caminhoDaFicha(ambiente, funcionarioId))
    if (!ficha) throw recusa('A sua ficha não existe mais. Fale com o RH.')
    // In the same transaction as the order, so the access is never shut without an order telling
    // the company, nor the reverse.
    await desligarAcesso(t, contexto, ambiente, funcionarioId, uid)
    const em = agoraEmISO()
    // The `linha` given here replaces the usual single step, so the history opens with the request
    // and the block at the same instant.
    await criarPedido(
      t,
      { ambiente, ficha, tipo: 'perda_do_celular', dados: {}, anexos: [], quem: PESSOA, config },
      {
        linha: [
          { ...PESSOA, evento: 'criou', em },
          { lado: 'sistema', evento: 'bloqueio', em },
        ],
      },
    )
    return { bloqueado: true as const }
  })
  // Runs after the transaction, and on a repeat too, so a failure here is made good by trying
  // again with the same key.
  await contas.revogar(uid, sessao)
  return resposta
}

/**
 * Every entry takes the person and the whole input; the short ones only unpack the id for their
 * handler.
 */
const ACOES = {
  criar,
  responder,
  anexar,
  reabrir,
  ver: (quem: QuemPedeNoPortal, { id }: DaAcao<'ver'>) => ver(quem, id),
  cancelar: (quem: QuemPedeNoPortal, { id }: DaAcao<'cancelar'>) => cancelar(quem, id),
  // Ownership is settled before the file is looked up, so the file of another person's order is
  // answered with not-found.
  verAnexo: async (quem: QuemPedeNoPortal, { id, anexoId }: DaAcao<'verAnexo'>) =>
    abrirAnexo(quem.contexto, await doProprio(quem, id, quem.contexto.banco), anexoId),
}

type Resposta = PedidoEnviado | PedidoNoPortal | AnexoAberto | { bloqueado: true } | { ok: true }

/** O que o colaborador faz com os seus pedidos. Quem acabou de bloquear o acesso ainda pode repetir o bloqueio. */
export default funcao({
  entrada: Entrada,
  // Asks only for the kind of account, not whether the access is still active; otherwise the
  // repeated block would be stopped here.
  quem: ator => ator.tipo === 'portal',
  async executar(pedido, contexto): Promise<Resposta> {
    // Must come before `quemPedeNoPortal`, which turns away a person whose access is already off.
    if (pedido.acao === 'bloquearAcesso') return bloquear(contexto, pedido.chaveDoCliente)
    const quem = await quemPedeNoPortal(contexto)
    // The compiler can't link `acao` to the handler's own input type, but the schema has already
    // matched the two.
    const fazer = ACOES[pedido.acao] as (quem: QuemPedeNoPortal, pedido: Entrada) => Promise<Resposta | undefined>
    // Handlers that only change the order return nothing, and the page gets { ok: true }.
    return (await fazer(quem, pedido)) ?? { ok: true }
  },
})
