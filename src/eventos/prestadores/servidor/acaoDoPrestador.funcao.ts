/*
 * Single entry point for the provider actions that change several records together. A request must
 * fit the schema, pass a general permission and, for every action but `antesDeExcluir`, a
 * permission of its own; then one function does the work inside a single transaction. What that
 * function answers also steers the clean-up: `fotos` and `ids` say which files and folders to
 * delete once the transaction is over.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { caminhoProtegidoDe } from '@/data/arquivos/nomes'
import { apagarPasta } from '@/data/servidor/apagarPasta'
import { umId } from '@/data/servidor/umId'
import { mudaRostos } from '@/ponto/rosto/regraDosRostos'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { trocaPix } from '@/sessao/permissoes/direitos'
import { cuidaDosPrestadores } from '../pixDoPrestador'
import { ativarRosto } from './ativarRosto'
import { aceitarBloqueio, aprovarPedido, liberarBloqueio, recusarBloqueio, recusarPedido } from './decisoes'
import { diariasSemPagar, excluirPrestador } from './excluirPrestador'
import { pastasDoPrestador } from './fotosDoPrestador'
import { juntarPrestadores } from './juntarPrestadores'
import { removerFoto } from './removerFoto'

/**
 * `pedidoEm` goes back exactly as the screen received it: `lerPedido` compares it as text with the
 * pending request.
 */
const decisao = { prestadorId: umId, pedidoEm: z.string().max(60) }

/**
 * `sairIds` takes 1 to 20 ids, so with `manterId` a merge puts at most 21 ids in its `in` filters.
 */
const pedido = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('antesDeExcluir'), prestadorId: umId }),
  z.object({ acao: z.literal('excluir'), prestadorId: umId }),
  z.object({
    acao: z.literal('juntar'),
    manterId: umId,
    sairIds: z.array(umId).min(1).max(20),
    rostoDe: umId,
    pixDe: umId,
    ensaio: z.boolean(),
  }),
  z.object({ acao: z.enum(['removerFoto', 'ativarRosto']), prestadorId: umId }),
  z.object({ acao: z.literal('aprovarPedido'), ...decisao }),
  z.object({ acao: z.literal('recusarPedido'), ...decisao, motivo: z.string().max(500) }),
  z.object({ acao: z.literal('aceitarBloqueio'), bloqueioId: umId }),
  z.object({ acao: z.literal('recusarBloqueio'), bloqueioId: umId }),
  z.object({ acao: z.literal('liberarBloqueio'), bloqueioId: umId }),
])

const negado = (frase: string) => new ErroDaNuvem('permission-denied', frase)

/** O que o cadastro de prestadores faz em vários registros ao mesmo tempo. */
export default funcao({
  entrada: pedido,
  // Both conditions hold for all the actions; the checks inside the switch only narrow them
  // further.
  quem: ator => leColecaoInteira('prestadores', ator) && cuidaDosPrestadores(ator),
  async executar(feito, { banco, ator, arquivos }) {
    const resposta = await banco.transacao(async t => {
      const raiz = `orgs/${ator.orgId}`
      switch (feito.acao) {
        case 'antesDeExcluir':
          // This one only reads and counts, which is why it does not ask for the delete
          // permission.
          return { semPagar: await diariasSemPagar(t, raiz, feito.prestadorId) }
        case 'excluir':
          if (!atorPode(ator, 'excluir')) throw negado('Seu acesso não permite excluir prestadores.')
          return excluirPrestador(t, ator, feito.prestadorId)
        case 'juntar':
          if (!atorPode(ator, 'excluir')) throw negado('Seu acesso não permite juntar fichas.')
          return juntarPrestadores(t, ator, feito)
        case 'removerFoto':
        case 'ativarRosto':
          if (!mudaRostos('biometria_eventos', ator) || !atorPode(ator, 'editar'))
            throw negado('Seu acesso não permite mudar rostos.')
          return feito.acao === 'ativarRosto'
            ? { ativou: await ativarRosto(t, ator, feito.prestadorId) }
            : { fotos: await removerFoto(t, ator, feito.prestadorId) }
        case 'aprovarPedido':
        case 'recusarPedido':
          if (!trocaPix(ator)) throw negado('Seu acesso não permite decidir trocas de PIX.')
          return { fotos: await (feito.acao === 'aprovarPedido' ? aprovarPedido : recusarPedido)(t, ator, feito) }
        case 'aceitarBloqueio':
          if (!atorPode(ator, 'inserir')) throw negado('Seu acesso não permite cadastrar.')
          return { prestadorId: await aceitarBloqueio(t, ator, feito.bloqueioId) }
        case 'recusarBloqueio':
        case 'liberarBloqueio':
          if (!atorPode(ator, 'inserir')) throw negado('Seu acesso não permite decidir cadastros barrados.')
          // Refusing answers the photo to delete; releasing has no file to drop and answers a
          // plain ok.
          if (feito.acao === 'recusarBloqueio') return { fotos: await recusarBloqueio(t, ator, feito.bloqueioId) }
          await liberarBloqueio(t, ator, feito.bloqueioId)
          return { ok: true }
      }
    })
    // Files are not covered by the transaction, so they go only after it has returned: a refusal
    // thrown above leaves them in place.
    if ('fotos' in resposta) for (const foto of resposta.fotos ?? []) await arquivos.apagar(caminhoProtegidoDe(foto))
    // Only `excluirPrestador` answers `ids`, the record itself plus those merged into it. Each
    // person has three folders, so 2 ids mean 6 folders.
    if ('ids' in resposta)
      for (const pasta of resposta.ids.flatMap(prestadorId => pastasDoPrestador(ator.orgId, prestadorId)))
        await apagarPasta({ arquivos }, pasta)
    return resposta
  },
})
