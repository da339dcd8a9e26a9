/*
 * Activates or deactivates a batch of rubrics in one transaction, with a separate verdict for
 * each. Reactivating asks only that the row be inactive. Deactivating demands a reason and must
 * pass podeDesativarLinha, which weighs the row's events and the usage read by lerUsos.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { umId } from '@/data/servidor/umId'
import { podeDesativarLinha } from '../podeDesativarLinha'
import { codigosPedidos, paraCadaRubrica } from './emLote'
import { lerUsos } from './lerUsos'
import { naTabelaDaEmpresa } from './tabelaDaEmpresa'

export default acaoDoEsocial({
  entrada: z.object({
    empresaId: umId,
    codigos: codigosPedidos,
    ativa: z.boolean(),
    motivo: z.string().trim().max(500).default(''),
  }),
  executar: ({ empresaId, codigos, ativa, motivo }, contexto) =>
    naTabelaDaEmpresa(contexto, empresaId, async tabela => {
      if (ativa)
        return paraCadaRubrica(tabela, codigos, ({ desativada, ...linha }) => {
          if (!desativada) return { motivo: 'Já está ativa.' }
          // The destructuring above already removed desativada, so storing the rest is what
          // reactivates the row.
          tabela.guardar(linha)
          return null
        })
      if (!motivo) throw new RecusaDoEsocial('Diga por que a rubrica deixa de ser usada.')
      // Read once for the whole batch, before the loop, so the per-row check needs no further
      // queries.
      const usosDe = await lerUsos(tabela, contexto.ator.orgId, codigos)
      return paraCadaRubrica(tabela, codigos, (linha, eventos) => {
        const veredito = podeDesativarLinha(linha, eventos, usosDe(linha))
        if (!veredito.pode) return veredito
        tabela.guardar({ ...linha, desativada: { em: tabela.agora, por: contexto.ator.nome, motivo } })
        return null
      })
    }),
})
