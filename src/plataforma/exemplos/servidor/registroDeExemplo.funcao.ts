/*
 * Writes or deletes one example record in the collections a page may not fill, each request inside
 * a single transaction. Writing takes the content from the fixed table and accepts from the caller
 * only the id, the position and the owners; deleting first reads the stored record and checks that
 * it is an example. Both load the chain of cited owners beforehand, because the test for an
 * example looks them up synchronously. A change and its entry in the trail are made in the same
 * transaction.
 */
import { serveDeId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Dados } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { apagarItemTrazido } from '@/almoxarifado/servidor/apagarItemTrazido'
import { type Despesa, estaEmRemessa } from '@/data/lancamentos/despesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { recusaPelasNotas } from '@/faturamento/aprovar/recusaDoCancelamento'
import type { NotaFiscalServico } from '@/faturamento/tipos'
import { estornarNoCaixa } from '@/financeiro/servidor/caixaNaMesa'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Ambiente } from '@/sessao/tipos'
import { type AcharDono, type CampoDoDono, DONOS, ehDeExemplo } from '../ehDeExemplo'
import { COLECOES_DO_SERVIDOR, REGISTROS_DO_SERVIDOR } from '../registrosDoServidor'

const registro = { colecao: z.enum(COLECOES_DO_SERVIDOR), id: umId }

const Gravar = z.object({
  acao: z.literal('gravar'),
  ...registro,
  /** Qual dos exemplos desta coleção. */
  qual: z.int().min(0),
  donos: z.object({ clienteId: umId, postoId: umId, funcionarioId: umId }).partial(),
})
const Apagar = z.object({ acao: z.literal('apagar'), ...registro })

type Pedido<P extends z.ZodType> = z.output<P> & { t: Transacao; ator: Ator }

/** Os registros que este cita, e os que eles citam: quem pergunta se é de exemplo não pode esperar por eles. */
async function lerDonos(t: Transacao, raiz: string, registro: Dados): Promise<AcharDono> {
  const lidos = new Map<string, Dados>()
  async function lerOsDe(citado: Dados): Promise<void> {
    for (const [campo, colecao] of Object.entries(DONOS)) {
      const id = citado[campo]
      const caminho = `${colecao}/${id}`
      // A path already read is not followed again, which also ends the recursion when two records
      // cite each other. An owner that does not exist stays out of the map, so the lookup gives
      // undefined for it.
      const dono = serveDeId(id) && !lidos.has(caminho) ? await t.ler<Dados>(`${raiz}/${caminho}`) : null
      if (!dono) continue
      // Stored before going deeper; the other way round, a cycle would never find it in the map.
      lidos.set(caminho, dono)
      await lerOsDe(dono)
    }
  }
  await lerOsDe(registro)
  return (colecao, id) => lidos.get(`${colecao}/${id}`)
}

async function gravar({ t, ator, colecao, id, qual, donos }: Pedido<typeof Gravar>): Promise<void> {
  // The schema sets no upper limit for `qual`, so a position past the end is caught here:
  // `chamados` has one builder, so 0 works and 1 is refused.
  const montar = REGISTROS_DO_SERVIDOR[colecao].registros[qual]
  if (!montar) throw recusa('Este exemplo não existe.')
  const campos: readonly CampoDoDono[] = REGISTROS_DO_SERVIDOR[colecao].donos
  // Just the owners this collection declares are kept: for `despesas`, a `clienteId` sent along is
  // dropped and only `postoId` is written.
  const citados = Object.fromEntries(campos.map(campo => [campo, donos[campo] ?? '']))
  const achar = await lerDonos(t, `orgs/${ator.orgId}`, citados)
  // Each declared owner must exist and be an example itself, so an example is not attached to a
  // real client, post or employee. Collections without owners, such as `estoque`, pass straight
  // through.
  for (const campo of campos) {
    const dono = achar(DONOS[campo], citados[campo])
    if (!dono || !ehDeExemplo(DONOS[campo], dono, achar)) throw recusa('Um exemplo só pode falar de outros exemplos.')
  }
  const agora = new Date()
  // The owners and `demo` are spread last, so a builder cannot override them.
  const dados = { ...montar(agora), ...citados, demo: true }
  t.criar(`orgs/${ator.orgId}/${colecao}/${id}`, { ...dados, criadoEm: agora, atualizadoEm: agora })
  anotarNaTrilha(t, ator, { acao: 'criacao', colecao, docId: id, antes: null, depois: dados })
}

/** O que já é do banco ou do fisco não se apaga com os exemplos. Numa demonstração, também isso é inventado. */
async function recusaDoTitulo({ t, ator, id }: Pedido<typeof Apagar>, titulo: Dados): Promise<string | null> {
  const raiz = `orgs/${ator.orgId}`
  if ((await t.ler<Ambiente>(raiz))?.demonstracao) return null
  if (titulo.conciliacao) return 'está casada com uma linha do extrato — desfaça a conciliação antes.'
  if (titulo.agrupamento) return 'está numa cobrança agrupada — desfaça a cobrança antes.'
  if (estaEmRemessa(titulo as unknown as Despesa)) return 'está num arquivo do banco — tire-a da remessa antes.'
  return recusaPelasNotas(
    await t.buscar<NotaFiscalServico>(`${raiz}/notas_fiscais`, { filtros: [['faturaId', '==', id]] }),
  )
}

/** O que se recebeu ou pagou ao experimentar um exemplo volta ao caixa: o saldo dele só existe nos movimentos. */
async function soltarTitulo(pedido: Pedido<typeof Apagar>, titulo: Dados): Promise<void> {
  const { t, ator, colecao, id } = pedido
  const recusado = await recusaDoTitulo(pedido, titulo)
  recusarSe(recusado && `${titulo.descricao || id}: ${recusado}`)
  const motivo = 'era um dado de exemplo'
  await estornarNoCaixa(t, ator, colecao === 'faturas' ? { faturaId: id } : { despesaId: id }, motivo)
}

async function apagar(pedido: Pedido<typeof Apagar>): Promise<void> {
  const { t, ator, colecao, id } = pedido
  const caminho = `orgs/${ator.orgId}/${colecao}/${id}`
  const guardado = await t.ler<Dados>(caminho)
  // A record already gone ends the request quietly, so a cleanup that is repeated does not fail on
  // what it removed before.
  if (!guardado) return
  if (!ehDeExemplo(colecao, guardado, await lerDonos(t, `orgs/${ator.orgId}`, guardado)))
    throw recusa('Este registro não é de exemplo: não se apaga por aqui.')
  // Comes before the delete because it can refuse: the error then leaves the transaction with the
  // record and its cash movements as they were.
  if (colecao === 'faturas' || colecao === 'despesas') await soltarTitulo(pedido, guardado)
  t.apagar(caminho)
  anotarNaTrilha(t, ator, { acao: 'exclusao', colecao, docId: id, antes: guardado, depois: null })
  if (colecao === 'estoque') await apagarItemTrazido(t, ator, id)
}

/** Grava ou apaga um registro de exemplo onde uma página não o pode fazer. Num de verdade, nunca toca. */
export default funcao({
  entrada: z.discriminatedUnion('acao', [Gravar, Apagar]),
  // The paths are built from the actor's own `orgId`, so a super admin who is in no environment
  // has nowhere to write.
  quem: ({ isSuperAdmin, orgId }) => isSuperAdmin && orgId !== '',
  executar: (pedido, { ator, banco }) =>
    banco.transacao(async t =>
      pedido.acao === 'gravar' ? gravar({ ...pedido, t, ator }) : apagar({ ...pedido, t, ator }),
    ),
})
