/*
 * Carries out one requested step in the life of a night report inside a single transaction. The
 * report is read once, the rules in `../relatorio` accept the step or give a reason to refuse, and
 * the resulting patch is saved. Closing, reopening and concluding also store a copy of the
 * version, whose content differs by step: with the patch applied when closing or concluding, as it
 * stood when reopening.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { lerEmissora } from '../../noite/servidor/lerEmissora'
import { preencheRelatorio } from '../direitos'
import { porqueNaoEntrega } from '../entrega'
import {
  concluirCorrecao,
  conferirRelatorio,
  fecharRelatorio,
  normalizarRelatorio,
  type Resultado,
  reabrirParaCorrecao,
} from '../relatorio'
import {
  congelarVersao,
  DIAS_DO_LINK,
  FINALIDADE_DO_LINK,
  gravarRelatorio,
  lerVersao,
  relatorioNaMesa,
} from './relatorioNaMesa'

/**
 * The upper limit on the reason is set here; the lower one is checked by `reabrirParaCorrecao`.
 */
const acao = z.discriminatedUnion('acao', [
  /** O papel foi aberto. */
  z.object({ acao: z.literal('gerar') }),
  z.object({ acao: z.literal('fechar') }),
  z.object({ acao: z.literal('reabrir'), motivo: z.string().max(1_000) }),
  z.object({ acao: z.literal('concluir') }),
  z.object({ acao: z.literal('link') }),
  /** O link saiu do aparelho de quem o pediu. */
  z.object({ acao: z.literal('entregue') }),
])

/**
 * Turns a refusal into an exception, which leaves the step before anything is frozen or saved.
 */
function mudancaOuRecusa(resultado: Resultado) {
  if (!resultado.ok) throw recusa(resultado.motivo)
  return resultado.patch
}

export interface RespostaDoRelatorio {
  versao: number
  mudancas?: number
  token?: string
}

/**
 * A situação do relatório de uma noite. A versão se guarda na mesma gravação que a fecha: não há uma fechada sem cópia,
 * nem uma cópia do que nunca se fechou.
 */
export default funcao({
  entrada: z.object({ eventoId: umId, pedido: acao }),
  quem: preencheRelatorio,
  executar: ({ eventoId, pedido }, { banco, links, ator }): Promise<RespostaDoRelatorio> =>
    banco.transacao(async t => {
      const mesa = await relatorioNaMesa(t, ator, eventoId)
      const { f, fotos } = mesa
      const versao = f.versao ?? 1
      const agora = agoraEmISO()
      const por = ator.nome

      switch (pedido.acao) {
        case 'gerar':
          // Opening the paper moves a complete draft on to "gerado". In any other state, or with
          // something blocking, nothing is written and the current version is still returned
          // without an error.
          if (f.status === 'rascunho' && !conferirRelatorio(mesa).bloqueiam.length)
            gravarRelatorio(t, ator, mesa, { status: 'gerado', geradoEm: agora, geradoPor: por })
          return { versao }
        case 'fechar': {
          // The blocking items are worked out again from what the transaction has just read, not
          // taken from the request.
          const patch = {
            ...mudancaOuRecusa(fecharRelatorio(f, { ...conferirRelatorio(mesa), por, agora })),
            emissora: await lerEmissora(t, ator.orgId),
          }
          await congelarVersao(t, ator, mesa, { ...f, ...patch })
          gravarRelatorio(t, ator, mesa, patch)
          return { versao }
        }
        case 'reabrir': {
          const { motivo } = pedido
          const patch = mudancaOuRecusa(reabrirParaCorrecao(f, { motivo, por, porId: ator.uid, agora }))
          // Stores `f` without the patch, so the copy shows the closed version and not the
          // correction that is starting.
          await congelarVersao(t, ator, mesa, f, motivo.trim())
          gravarRelatorio(t, ator, mesa, patch)
          return { versao }
        }
        case 'concluir': {
          // `versao` is still the old number here: when concluding version 2, this reads version 1
          // to compare against.
          const anterior = await lerVersao(t, ator.orgId, eventoId, versao)
          const concluido = mudancaOuRecusa(
            concluirCorrecao(
              f,
              anterior && normalizarRelatorio(anterior.fechamento, eventoId),
              { antes: anterior?.fotoIds ?? [], depois: fotos.map(({ id }) => id) },
              agora,
            ),
          )
          // Passes on the issuer id the report already has, unlike the first closing, which has
          // none to give.
          const patch = { ...concluido, emissora: await lerEmissora(t, ator.orgId, f.emissora?.id) }
          await congelarVersao(t, ator, mesa, { ...f, ...patch })
          gravarRelatorio(t, ator, mesa, patch)
          return { versao: patch.versao!, mudancas: patch.alteracoes!.at(-1)!.mudancas!.length }
        }
        case 'link': {
          recusarSe(porqueNaoEntrega(f, 'link'))
          const token = await links.criar(
            { ambiente: ator.orgId, finalidade: FINALIDADE_DO_LINK, alvo: eventoId },
            DIAS_DO_LINK,
            t,
          )
          // Creating the link is not a delivery. The `enviado` fields wait for the separate
          // "entregue" request.
          gravarRelatorio(t, ator, mesa, { tokenCriadoEm: agora })
          return { versao, token }
        }
        case 'entregue':
          recusarSe(porqueNaoEntrega(f, 'link'))
          gravarRelatorio(t, ator, mesa, { enviadoVia: 'link', enviadoEm: agora, enviadoPor: por })
          return { versao }
      }
    }),
})
