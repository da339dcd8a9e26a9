import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { veValores } from '../../acesso'
import { autorDoHistorico, gravarNoite, lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import type { Prestador } from '../../tipos'
import { mudarEquipe } from '../mudancasNaEquipe'

const id = z.string().regex(/^[^/]{1,128}$/)

const mudanca = z.discriminatedUnion('acao', [
  z.object({
    acao: z.literal('responder'),
    prestadorId: id,
    resposta: z.enum(['confirmado', 'recusado', 'convidado']),
    motivo: z.string().max(500).optional(),
  }),
  z.object({ acao: z.literal('marcarConvidados') }),
  z.object({ acao: z.literal('trocarFuncao'), prestadorId: id, funcao: z.string().max(60) }),
  z.object({ acao: z.literal('aceitarDisponivel'), prestadorId: id }),
  z.object({ acao: z.literal('descartarDisponivel'), prestadorId: id }),
])

export default funcao({
  entrada: z.object({ eventoId: id, mudanca }),
  quem: ator => leColecaoInteira('eventos', ator) && atorPode(ator, 'editar'),
  executar: ({ eventoId, mudanca: pedida }, { banco, ator }): Promise<{ ok: true }> =>
    banco.transacao(async t => {
      if (pedida.acao === 'trocarFuncao' && !veValores(ator))
        throw recusa('Trocar função mexe na diária — peça a alguém do Financeiro/Admin.')
      const evento = await lerNoiteDaPessoa(t, ator, eventoId)
      const pessoa =
        'prestadorId' in pedida
          ? await t.ler<Prestador>(`orgs/${ator.orgId}/prestadores/${pedida.prestadorId}`)
          : undefined
      const feita = mudarEquipe(evento, pedida, { autor: autorDoHistorico(ator), agora: agoraEmISO(), pessoa })
      if (!feita.ok) throw recusa(feita.motivo)
      if (feita.evento !== evento) {
        const campoHistorico = [...(evento.campoHistorico ?? []), ...feita.entradas]
        gravarNoite(t, ator, evento, { ...feita.evento, campoHistorico })
      }
      return { ok: true }
    }),
})
