import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { marcaDaInclusao, veredictoDeInclusaoForaDaHora } from '@/noites/lancar/foraDaHora'
import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { veValores } from '../../acesso'
import { autorDoHistorico, gravarNoite, lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import type { Evento, Prestador } from '../../tipos'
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
  z.object({ acao: z.literal('aceitarDisponivel'), prestadorId: id, motivo: z.string().max(300).optional() }),
  z.object({ acao: z.literal('descartarDisponivel'), prestadorId: id }),
])

/** Pôr alguém numa noite que já começou cria uma diária: pede quem possa, e o motivo. */
function marcaDeQuemEntra(evento: Evento, justificativa = '', quem: Ator, agora: string) {
  const veredicto = veredictoDeInclusaoForaDaHora({ evento, agora: Date.parse(agora), quem, justificativa })
  if (!veredicto.pode) throw recusa(veredicto.frase)
  return marcaDaInclusao(veredicto, quem, agora)
}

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
      const agora = agoraEmISO()
      const feita = mudarEquipe(evento, pedida, {
        autor: autorDoHistorico(ator),
        agora,
        pessoa,
        ...(pedida.acao === 'aceitarDisponivel' && {
          foraDaHora: marcaDeQuemEntra(evento, pedida.motivo, ator, agora),
        }),
      })
      if (!feita.ok) throw recusa(feita.motivo)
      if (feita.evento !== evento) {
        const campoHistorico = [...(evento.campoHistorico ?? []), ...feita.entradas]
        gravarNoite(t, ator, evento, { ...feita.evento, campoHistorico })
      }
      return { ok: true }
    }),
})
