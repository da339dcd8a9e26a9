/*
 * Carries out one of three actions on diárias in a single transaction: correct one value with a
 * reason, realign whole nights, or return diárias to the queue. The acao field picks the branch,
 * and each branch answers with a sentence for the user. Correcting and realigning also gather the
 * night as it was and as it becomes, and avisosDoDinheiro turns those pairs into text added to the
 * answer.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { abrirMesa } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { primeiroNome } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { podeAlinhar } from '../../alinhar/alinharDiarias'
import { alinharNoite } from '../../alinhar/servidor/alinharNoite'
import { avisosDoDinheiro } from '../../livros/servidor/avisosDoDinheiro'
import type { NoiteMudada } from '../../livros/servidor/custoNoMesFechado'
import { lerNoiteDaPessoa, porANoiteNaMesa } from '../../noite/servidor/noiteNaMesa'
import { mudarPresenca } from '../../noite/servidor/presencasDaNoite'
import { aoSairDaRemessa, remessaQueSegura } from '../../remessas/estadoDasDiarias'
import type { PresencaDeEvento, RemessaDeEvento } from '../../tiposDaNoite'
import { porqueNaoCorrige } from '../porqueNaoCorrige'

/**
 * A correction takes whole centavos from 0 to 100,000,000, that is, up to R$ 1.000.000,00. The
 * reason is trimmed before its length is checked, so blanks alone are refused.
 */
const acao = z.discriminatedUnion('acao', [
  z.object({
    acao: z.literal('corrigir'),
    presencaId: umId,
    diariaCentavos: z.int().min(0).max(100_000_000),
    motivo: z.string().trim().min(1, 'Explique o motivo da correção.').max(300),
  }),
  z.object({ acao: z.literal('alinhar'), eventoIds: z.array(umId).min(1).max(500) }),
  z.object({ acao: z.literal('soltar'), presencaIds: z.array(umId).min(1).max(5000) }),
])

const lerDiarias = (t: Transacao, { orgId }: Ator, ids: readonly string[]): Promise<PresencaDeEvento[]> =>
  t.buscar<PresencaDeEvento>(`orgs/${orgId}/eventos_presencas`, { filtros: [[CAMPO_ID, 'in', [...ids]]] })

async function lerRemessasDelas(t: Transacao, { orgId }: Ator, presencas: readonly PresencaDeEvento[]) {
  // A presence without a remessaId yields [], which flatMap drops, and the Set asks for a shared
  // remessa once. With no ids left the query is skipped.
  const ids = [...new Set(presencas.flatMap(({ remessaId }) => remessaId || []))]
  const lidas = ids.length
    ? await t.buscar<RemessaDeEvento>(`orgs/${orgId}/eventos_remessas`, { filtros: [[CAMPO_ID, 'in', ids]] })
    : []
  return mapaPorId(lidas)
}

/** O que o financeiro corrige nas diárias antes de pagar; a resposta é a frase a dizer. */
export default funcao({
  entrada: acao,
  quem: ator => veValores(ator) && atorPode(ator, 'editar'),
  executar: (pedido, { banco, ator }): Promise<string> =>
    banco.transacao(async t => {
      const mesa = abrirMesa(t, ator)
      const { agora } = mesa
      if (pedido.acao === 'corrigir') {
        const [presenca] = await lerDiarias(t, ator, [pedido.presencaId])
        if (!presenca) throw recusa('Diária não encontrada.')
        const evento = await lerNoiteDaPessoa(t, ator, presenca.eventoId)
        // Has to come before the change: a diária already paid or in a remessa must keep the value
        // that went into it.
        recusarSe(porqueNaoCorrige(presenca))
        const { diariaCentavos, motivo } = pedido
        // Keeps only the value just before this correction, with a missing one recorded as 0.
        // Going from 10000 to 12000 and then to 15000 leaves 12000 as the previous value.
        mudarPresenca(t, ator, presenca, {
          diariaCentavos,
          diariaCorrigidaEm: agora,
          diariaCorrigidaMotivo: motivo,
          diariaAnteriorCentavos: presenca.diariaCentavos ?? 0,
        })
        const era = { evento, presencas: [presenca] }
        const fica = { evento, presencas: [{ ...presenca, diariaCentavos }] }
        const noMes = await avisosDoDinheiro(mesa, [{ era, fica }])
        return `Diária de ${primeiroNome(presenca.prestadorNome)} corrigida para ${formatarCentavos(diariaCentavos)}.${noMes}`
      }
      if (pedido.acao === 'alinhar') {
        let quantas = 0
        const mudadas: NoiteMudada[] = []
        // The Set handles a repeated night once, so its adjustments are not counted twice.
        for (const eventoId of new Set(pedido.eventoIds)) {
          const noite = await porANoiteNaMesa(t, ator, eventoId)
          // A night that can't be aligned is skipped without an error, and the others still go
          // ahead.
          if (!podeAlinhar(noite.evento).pode) continue
          const { ajustes, presencas } = alinharNoite(noite)
          quantas += ajustes.length
          mudadas.push({ era: noite, fica: { ...noite, presencas } })
        }
        const nosMeses = await avisosDoDinheiro(mesa, mudadas)
        return `${quantas} diária(s) alinhada(s) pela vaga — a remessa já sai com o valor novo.${nosMeses}`
      }
      const presencas = await lerDiarias(t, ator, pedido.presencaIds)
      const remessas = await lerRemessasDelas(t, ator, presencas)
      // Só as que nenhuma remessa segura: as outras seriam pagas duas vezes.
      const presas = presencas.filter(p => p.pagamento === 'em_remessa' && !remessaQueSegura(p, remessas))
      // The nights returned are not used. The calls finish before the first change, so if one of
      // them rejects, no presence has been touched yet.
      for (const eventoId of new Set(presas.map(p => p.eventoId))) await lerNoiteDaPessoa(t, ator, eventoId)
      for (const presenca of presas) mudarPresenca(t, ator, presenca, aoSairDaRemessa(presenca, agora))
      // The second number is the count of ids sent, so "3 de 5" also covers ids that were not
      // found, are not in a remessa or are still held by one.
      return `Diárias devolvidas à fila: ${presas.length} de ${pedido.presencaIds.length}.`
    }),
})
