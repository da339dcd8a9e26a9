/*
 * Handles the draft stage of a lot: saving and removing items, keeping accounts another office
 * published, importing a baseline and discarding. The action in the request picks the branch, and
 * the chosen branch runs in a single transaction. Saving and keeping accounts create the lot if it
 * is missing, through abrirRascunho; removing and discarding need one that exists. Outside the
 * import, a lot that is no longer a draft is refused by soRascunho.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { eChaveDeDePara, PREFIXO_DO_DE_PARA } from '@/data/contador/dePara'
import { valoresPublicados } from '@/data/contador/servidor/publicados'
import { type ItemDoRascunho, TIPOS_DE_ESCOPO } from '@/data/contador/valorDoContador'
import { identidadeDoValor } from '@/data/contador/vigencia'
import { umId } from '@/data/servidor/umId'
import { responsaveisDaEmpresa } from '../../convidar/servidor/responsaveisDaEmpresa'
import { ehContadorAdmitido } from '../../direitos'
import { contasDeOutros } from '../../exportar/contasDoMes'
import { SOLICITACOES } from '../../pedidos/solicitacao'
import { conferirEmpresa, funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { novoRascunho } from '../lote'
import type { ItemDoLote, LoteDoContador } from '../tipos'
import { abrirLinhaDeBase } from './linhaDeBase'
import { abrirConferencia, caminhoDoLote, itensDoLote, lerLote, retratoDoLote } from './lotes'
import { gravarLote } from './publicar'

/**
 * Absent, null and blank text end up as null: '  ' is trimmed to '' and then replaced. The limit
 * counts the trimmed text.
 */
const opcional = (maximo: number) =>
  z
    .string()
    .trim()
    .max(maximo)
    .nullish()
    .transform(texto => texto || null)

const curto = z.string().trim().max(200)
const conta = z.object({
  categoria_tarvo: curto.optional(),
  conta_do_escritorio: curto.optional(),
  natureza_ecd: curto.optional(),
  referencial_lr_lp: curto.optional(),
})

/**
 * Only the shape is checked here. valor stays unknown because its type depends on chave; problema
 * judges it in gravarItem.
 */
const item = z.object({
  chave: z.string().max(120),
  dimensoes: z.record(z.string().max(40), z.union([curto, z.number()])).default({}),
  escopo: z.object({ tipo: z.enum(TIPOS_DE_ESCOPO), id: umId }),
  valor: z.unknown().optional(),
  unidade: z.string(),
  vigencia: z.object({ inicio: z.string(), fim: opcional(10) }),
  justificativa: opcional(2_000),
  evidencia: opcional(2_000),
  fonte: z.object({ url: z.string().trim().max(2_000) }).nullish(),
})

const gravacao = z.object({
  acao: z.literal('gravar'),
  loteId: umId,
  empresaId: umId,
  titulo: z.string().trim().min(1).max(300),
  item,
  itemId: umId.nullish(),
})

const manutencao = gravacao
  .pick({ loteId: true, empresaId: true, titulo: true })
  .extend({ acao: z.literal('manter-contas') })

function soRascunho(lote: LoteDoContador): LoteDoContador {
  if (lote.situacao !== 'rascunho') throw recusa('Este lote já foi enviado: só um rascunho pode mudar.')
  return lote
}

function itemDoPedido({ empresaId, item }: z.output<typeof gravacao>): ItemDoRascunho {
  // For an account key the category is taken from the key itself, and the fields that valor brings
  // are laid over it. If valor doesn't fit conta, data is undefined and the spread adds nothing.
  const daConta = eChaveDeDePara(item.chave) && {
    categoria_tarvo: item.chave.slice(PREFIXO_DO_DE_PARA.length),
    ...conta.safeParse(item.valor).data,
  }
  // The ?? matters: false and 0 are real values and must survive, while undefined becomes null.
  const valor = daConta || (typeof item.valor === 'string' ? item.valor.trim() : (item.valor ?? null))
  return { ...item, empresaId, valor, fonte: item.fonte ?? null } as ItemDoRascunho
}

/** O que ainda não existe nasce aqui. */
async function abrirRascunho(
  t: Transacao,
  contexto: Contexto,
  { loteId, empresaId, titulo }: Pick<z.output<typeof gravacao>, 'loteId' | 'empresaId' | 'titulo'>,
): Promise<LoteDoContador> {
  const { ator } = contexto
  const guardado = await t.ler<LoteDoContador>(caminhoDoLote(ator.orgId, loteId))
  // Lots with these prefixes are not started by saving an item. Without this check, saving to a
  // discarded baseline would bring it back as an ordinary draft under the same id.
  if (!guardado && /^(linha-de-base|desfazer)__/.test(loteId)) throw recusa('Este lote não existe mais.')
  const lote = guardado ?? { id: loteId, ...novoRascunho({ empresaId, titulo }, ator.uid, agoraEmISO()) }
  // Access is checked against the stored company, before the comparison with the one in the
  // request; naming another company in the request doesn't get past it.
  await conferirEmpresa(contexto, lote.empresaId)
  if (soRascunho(lote).empresaId !== empresaId) throw recusa('Este rascunho é de outra empresa.')
  // planejar doesn't read the items of an undo lot, so anything saved here would be ignored.
  if (lote.desfazLoteId) throw recusa('Um pedido de desfazer não leva valores.')
  return lote
}

async function gravarItem(t: Transacao, contexto: Contexto, pedido: z.output<typeof gravacao>): Promise<void> {
  const { ator } = contexto
  const { loteId, empresaId } = pedido
  const lote = await abrirRascunho(t, contexto, pedido)
  const novo = itemDoPedido(pedido)
  const { problema, rotulo } = await abrirConferencia(contexto.banco, ator.orgId)
  const frase = await problema(novo)
  if (frase) throw recusa(frase)
  // Dois itens do mesmo lugar sairiam com a mesma sequência, e nenhum venceria o outro.
  const itens = itensDoLote(ator.orgId, loteId)
  // The query narrows by key; identidadeDoValor then tells apart items of the same key in
  // different places, such as the company and one of its contracts.
  const iguais = (await t.buscar<ItemDoLote>(itens, { filtros: [['chave', '==', novo.chave]] })).filter(
    outro => identidadeDoValor(outro) === identidadeDoValor(novo),
  )
  // The id in the request wins, then an existing item for the same place, then a new id. Saving
  // the same place twice without an id therefore overwrites the first item.
  const itemId = pedido.itemId ?? iguais[0]?.id ?? novoId()
  for (const { id } of iguais) if (id !== itemId) t.apagar(`${itens}/${id}`)
  t.gravar(`${itens}/${itemId}`, { ...novo, atualizadoPorUid: ator.uid, atualizadoEm: agoraEmISO() })
  gravarLote(t, ator, lote)
  anotarNaCentral(t, ator, { acao: 'rascunhar', empresaId, alvo: rotulo(novo.chave) })
}

/** As contas que outro escritório publicou, e que este ainda não disse, passam ao rascunho dele como estão. */
async function manterContas(t: Transacao, contexto: Contexto, pedido: z.output<typeof manutencao>): Promise<void> {
  const { ator, banco } = contexto
  const { loteId, empresaId } = pedido
  const lote = await abrirRascunho(t, contexto, pedido)
  const colecao = itensDoLote(ator.orgId, loteId)
  const [publicados, responsaveis, itens, { problema }] = await Promise.all([
    valoresPublicados(banco, ator.orgId),
    responsaveisDaEmpresa(banco, ator.orgId, empresaId),
    t.buscar<ItemDoLote>(colecao),
    abrirConferencia(banco, ator.orgId),
  ])
  const daEmpresa = publicados.filter(valor => valor.empresaId === empresaId)
  for (const antiga of contasDeOutros(daEmpresa, responsaveis, hoje())) {
    const { chave, escopo, dimensoes, valor, unidade } = antiga
    // Kept accounts count from the first day of the current month: on 2026-11-26, inicio is
    // 2026-11-01, with no end.
    const vigencia = { inicio: `${hoje().slice(0, 7)}-01`, fim: null }
    const justificativa = 'Conta do plano do escritório, mantida de antes.'
    const item = {
      empresaId,
      chave,
      escopo,
      dimensoes,
      valor,
      unidade,
      vigencia,
      justificativa,
      evidencia: null,
      fonte: null,
    }
    // A categoria pode já não estar no plano do cliente.
    if (itens.some(um => um.chave === chave) || (await problema(item))) continue
    // Reached only for a key the draft didn't hold when itens was read, whatever the scope or
    // dimensions, so what the office already entered is kept.
    t.criar(`${colecao}/${novoId()}`, { ...item, atualizadoPorUid: ator.uid, atualizadoEm: agoraEmISO() })
  }
  gravarLote(t, ator, lote)
  anotarNaCentral(t, ator, { acao: 'rascunhar', empresaId, alvo: 'Plano de contas: as contas de antes' })
}

async function descartar(t: Transacao, { ator }: Contexto, lote: LoteDoContador): Promise<void> {
  const { orgId } = ator
  const itens = itensDoLote(orgId, lote.id)
  // Items and the retrato sit under paths of their own below the lot, so they are deleted
  // explicitly along with it.
  for (const { id } of await t.buscar(itens)) t.apagar(`${itens}/${id}`)
  t.apagar(caminhoDoLote(orgId, lote.id)).apagar(retratoDoLote(orgId, lote.id))
  anotarNaCentral(t, ator, { acao: 'descartar-rascunho', empresaId: lote.empresaId, alvo: lote.titulo })
  if (!lote.solicitacaoId) return
  const caminho = `orgs/${orgId}/${SOLICITACOES}/${lote.solicitacaoId}` as const
  const pedido = await t.ler<{ situacao: string; loteId?: string }>(caminho)
  // The request is released only if it still points to this lot. One in em_analise goes back to
  // aberta; other states stay as they were.
  if (pedido?.loteId === lote.id)
    t.atualizar(caminho, { loteId: null, situacao: pedido.situacao === 'em_analise' ? 'aberta' : pedido.situacao })
}

export default funcaoDaCentral({
  entrada: z.discriminatedUnion('acao', [
    gravacao,
    manutencao,
    z.object({ acao: z.literal('remover'), loteId: umId, itemId: umId }),
    z.object({ acao: z.literal('descartar'), loteId: umId }),
    z.object({ acao: z.literal('importar'), empresaId: umId }),
  ]),
  quem: ehContadorAdmitido,
  executar: (pedido, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator, banco } = contexto
      if (pedido.acao === 'importar') {
        await conferirEmpresa(contexto, pedido.empresaId)
        return { loteId: await abrirLinhaDeBase(t, banco, ator, pedido.empresaId) }
      }
      const { loteId } = pedido
      if (pedido.acao === 'gravar') {
        await gravarItem(t, contexto, pedido)
        return { loteId }
      }
      if (pedido.acao === 'manter-contas') {
        await manterContas(t, contexto, pedido)
        return { loteId }
      }
      // Only remover and descartar get here. lerLote refuses a missing lot, so neither can create
      // one by accident.
      const lote = soRascunho(await lerLote(t, contexto, loteId))
      if (pedido.acao === 'descartar') await descartar(t, contexto, lote)
      else {
        t.apagar(`${itensDoLote(ator.orgId, loteId)}/${pedido.itemId}`)
        gravarLote(t, ator, lote)
        anotarNaCentral(t, ator, { acao: 'rascunhar', empresaId: lote.empresaId, alvo: lote.titulo })
      }
      return { loteId }
    }),
})
