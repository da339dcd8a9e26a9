/*
 * Handles three requests about the source reading: saving its settings, dismissing a reading that
 * awaits checking, and starting a run now. The first two finish inside a transaction before the
 * answer goes out. The third is left running, so its failure reaches the log and not the caller.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { tetosDoAgente } from '@/contador/valores/agente'
import { umId } from '@/data/servidor/umId'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import type { LeituraDaFonte } from '../leitura'
import { LEITURAS } from '../tipos'
import { AJUSTES_DO_AGENTE, lerAsFontes } from './lerAsFontes'

const teto = z.number().int().min(0).max(100_000_000)

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({
      acao: z.literal('ajustar'),
      agendamentoLigado: z.boolean(),
      tetos: z.partialRecord(z.enum(tetosDoAgente), teto),
    }),
    z.object({ acao: z.literal('ler') }),
    z.object({ acao: z.literal('dispensar'), extracaoId: umId }),
  ]),
  quem: cuidaDaPlataforma,
  async executar(pedido, contexto) {
    const { banco, registro } = contexto
    if (pedido.acao === 'ajustar') {
      const { agendamentoLigado, tetos } = pedido
      // O que ficou em branco volta ao de sempre.
      await banco.transacao(async t => {
        // The other saved fields are carried over, lendoDesde among them, so saving during a run
        // keeps its turn marker. The ceilings are replaced as a whole.
        const { id: _, ...guardados } = (await t.ler<object>(AJUSTES_DO_AGENTE)) ?? { id: '' }
        t.gravar(AJUSTES_DO_AGENTE, { ...guardados, agendamentoLigado, tetos })
      })
    } else if (pedido.acao === 'dispensar')
      await banco.transacao(async t => {
        const caminho = `${LEITURAS}/${pedido.extracaoId}`
        const leitura = await t.ler<LeituraDaFonte>(caminho)
        // A reading that does not exist is refused too, since its situacao comes out undefined.
        recusarSe(leitura?.situacao !== 'a_conferir' && 'Esta leitura já não espera conferência.')
        t.atualizar(caminho, { situacao: 'dispensada' })
      })
    // São dezenas de páginas: quem pediu não espera por elas.
    else
      void lerAsFontes(contexto).catch((erro: Error) =>
        registro.error({ erro: erro.message }, 'a leitura das fontes oficiais parou'),
      )
    return {}
  },
})
