/*
 * Creates and edits purchase requisitions. Both paths pass through conferida, which checks the
 * items, the cost destination, the user's limits and the stock links, then adds the posto name and
 * the item descriptions. Creation also takes a yearly number and writes the document and its audit
 * entry in the caller's transaction; editing merges the request with the stored purchase and hands
 * the result to mudarACompra.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { juntarEdicao } from '@/data/servidor/juntarEdicao'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { Posto } from '@/escalas/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import { aindaSeEdita, errosDosItens, itensDescritos, MUDOU_DE_ETAPA, numeroDaCompra } from '../compras'
import type { Compra, RequisicaoDeCompra } from '../tipos'
import { type CompraNaMesa, mudarACompra } from './compraNaMesa'
import { conferirItensDoEstoque } from './entradaNoEstoque'

const texto = (maximo: number) => z.string().trim().max(maximo)

// Preço e quantidade recebida não entram: vêm da cotação escolhida e das entregas.
const item = z.object({
  id: umId,
  descricao: texto(250),
  quantidade: z.number().max(1e9),
  unidade: texto(20).default(''),
  almoxItemId: umId.optional(),
  almoxTamanho: texto(40).optional(),
  estoqueId: umId.optional(),
})

/**
 * Also used by editar to read the stored purchase: parsing drops the keys not listed, such as
 * estado, and fills in the defaults, so both sides have the same shape. A new requisition field
 * has to be added here, or it is lost on the way. Two items with the same id give a Set of size 1
 * against a length of 2 and are refused.
 */
const requisicao = z.object({
  itens: z
    .array(item)
    .max(200)
    .refine(itens => new Set(itens.map(um => um.id)).size === itens.length, 'Um item veio duas vezes.'),
  solicitanteNome: texto(200).default(''),
  justificativa: texto(2000).default(''),
  observacao: texto(2000).default(''),
  postoId: umIdOuVazio.default(''),
  centroCustoId: umIdOuVazio.default(''),
  categoriaId: umIdOuVazio.default(''),
  urgente: z.boolean().default(false),
})

export const entradaDaCriacao = z.object({ acao: z.literal('criar'), requisicao, empresaId: umIdOuVazio.default('') })

export const entradaDaEdicao = z.object({
  acao: z.literal('editar'),
  compraId: umId,
  requisicao,
  /** A requisição como a pessoa a abriu. */
  aoAbrir: requisicao.optional(),
})

/**
 * Throws on the first broken rule, so callers can write whatever it returns.
 */
async function conferida(
  t: Transacao,
  contexto: Contexto,
  pedida: RequisicaoDeCompra,
): Promise<RequisicaoDeCompra & Pick<Compra, 'postoNome'>> {
  recusarSe(primeiroErro(errosDosItens(pedida.itens)))
  if (pedida.postoId && pedida.centroCustoId)
    throw recusa('O custo vai para um posto ou para um centro de custo, não para os dois.')
  await conferirLimites(contexto, { posto: pedida.postoId })
  await conferirItensDoEstoque(contexto, pedida.itens)
  const posto = pedida.postoId
    ? await t.ler<Pick<Posto, 'nome'>>(`orgs/${contexto.ator.orgId}/postos/${pedida.postoId}`)
    : null
  // The spread comes first so that the described items replace the ones sent. Without a posto the
  // name becomes empty, which clears the old one when an edit removes the posto.
  return { ...pedida, postoNome: posto?.nome ?? '', itens: itensDescritos(pedida.itens) }
}

export async function criar(
  t: Transacao,
  contexto: Contexto,
  pedido: z.output<typeof entradaDaCriacao>,
): Promise<Compra> {
  const { ator } = contexto
  const { empresaId } = pedido
  await conferirLimites(contexto, { empresa: empresaId })
  const compraId = novoId()
  // The same year picks the counter and goes into the number, so numbering runs separately for
  // each organisation and year.
  const ano = hoje().slice(0, 4)
  const compra: Omit<Compra, 'id'> = {
    ...(await conferida(t, contexto, pedido.requisicao)),
    numero: numeroDaCompra(ano, await t.proximoNumero(`orgs/${ator.orgId}/compras_numeros/${ano}`)),
    estado: 'requisicao',
    empresaId,
    cotacoes: [],
    recebimentos: [],
    criadoPorUid: ator.uid,
    criadoPorNome: ator.nome,
  }
  // criadoEm goes into the stored document alone; the audit entry and the returned purchase do
  // without it.
  t.criar(`orgs/${ator.orgId}/compras/${compraId}`, { ...compra, criadoEm: new Date() })
  anotarNaTrilha(t, ator, { acao: 'criacao', colecao: 'compras', docId: compraId, antes: null, depois: compra })
  return { id: compraId, ...compra }
}

export async function editar(mesa: CompraNaMesa, pedido: z.output<typeof entradaDaEdicao>): Promise<void> {
  if (!aindaSeEdita(mesa.compra)) throw recusa(MUDOU_DE_ETAPA)
  // Takes three versions: as opened, as sent and as stored now. The checks then run on the merged
  // result, because combining two valid versions could leave both a posto and a cost centre.
  const juntada = juntarEdicao(pedido.aoAbrir, pedido.requisicao, requisicao.parse(mesa.compra))
  mudarACompra(mesa, await conferida(mesa.t, mesa.contexto, juntada))
}
