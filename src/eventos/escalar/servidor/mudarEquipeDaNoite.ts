/*
 * Applies a change of team to the stored night, within the caller's transaction. It reads the
 * night and the person, lets `mudarEquipe` work out the new team, compares the outcome with the
 * check-ins where that matters, and only then saves the night with its new history entries. The
 * refusals here are thrown before `gravarNoite`, so a refused change saves nothing.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import type { Ator } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { marcaDaInclusao, veredictoDeInclusaoForaDaHora } from '../../lancar/foraDaHora'
import { autorDoHistorico, gravarNoite, lerNoiteDaPessoa } from '../../noite/servidor/noiteNaMesa'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import { porFuncaoNaFicha } from '../../prestadores/servidor/porFuncaoNaFicha'
import type { Evento } from '../../tipos'
import { trocaDepoisDeEntrar } from '../lugarNaEquipe'
import { mudarEquipe } from '../mudancasNaEquipe'

/**
 * 'substituir' isn't accepted here, so an exchange at the door can't be requested through this
 * schema.
 */
export const mudancaPedida = z.discriminatedUnion('acao', [
  z.object({
    acao: z.literal('responder'),
    prestadorId: umId,
    resposta: z.enum(['confirmado', 'recusado', 'convidado']),
    motivo: z.string().max(500).optional(),
  }),
  z.object({ acao: z.literal('marcarConvidados') }),
  z.object({ acao: z.literal('trocarFuncao'), prestadorId: umId, funcao: z.string().max(60) }),
  z.object({ acao: z.literal('aceitarDisponivel'), prestadorId: umId, motivo: z.string().max(300).optional() }),
  z.object({ acao: z.literal('descartarDisponivel'), prestadorId: umId }),
])

/** Pôr alguém numa noite que já começou cria uma diária: pede quem possa, e o motivo. */
function marcaDeQuemEntra(evento: Evento, justificativa = '', quem: Ator, agora: string) {
  // Parsed from the same `agora` that stamps the change, so the verdict and the recorded dates
  // can't disagree.
  const veredicto = veredictoDeInclusaoForaDaHora({ evento, agora: Date.parse(agora), quem, justificativa })
  if (!veredicto.pode) throw recusa(veredicto.frase)
  return marcaDaInclusao(veredicto, quem, agora)
}

/** Muda a equipe guardada; responde a noite como ficou. */
export async function mudarEquipeDaNoite(
  t: Transacao,
  ator: Ator,
  eventoId: string,
  pedida: z.output<typeof mudancaPedida>,
): Promise<Evento> {
  if (pedida.acao === 'trocarFuncao' && !veValores(ator))
    throw recusa('Trocar função mexe na diária — peça a alguém do Financeiro/Admin.')
  const evento = await lerNoiteDaPessoa(t, ator, eventoId)
  const pessoa =
    'prestadorId' in pedida ? await t.ler<Prestador>(`orgs/${ator.orgId}/prestadores/${pedida.prestadorId}`) : undefined
  const agora = agoraEmISO()
  // `marcaDeQuemEntra` runs while this argument is built, so a late inclusion is refused before
  // the queue or the vacancies are looked at.
  const feita = mudarEquipe(evento, pedida, {
    autor: autorDoHistorico(ator),
    agora,
    pessoa,
    ...(pedida.acao === 'aceitarDisponivel' && {
      foraDaHora: marcaDeQuemEntra(evento, pedida.motivo, ator, agora),
    }),
  })
  if (!feita.ok) throw recusa(feita.motivo)
  // Same reference, nothing changed: no history entry and no write.
  if (feita.evento === evento) return evento
  const recusou = pedida.acao === 'responder' && pedida.resposta === 'recusado'
  // A refusal or a new function can affect someone who has already come in; the other changes skip
  // this read.
  if (recusou || pedida.acao === 'trocarFuncao') {
    const presencas = await lerPresencas(t, ator.orgId, eventoId)
    recusarSe(trocaDepoisDeEntrar(evento.escalados, feita.evento.escalados, presencas))
    // Recusada, a vaga abria-se a outro, com ela a trabalhar.
    recusarSe(
      recusou &&
        presencas.some(({ prestadorId }) => prestadorId === pedida.prestadorId) &&
        'Esta pessoa já fez o check-in nesta noite: já não se marca que recusou.',
    )
  }
  const mudado = { ...feita.evento, campoHistorico: [...(evento.campoHistorico ?? []), ...feita.entradas] }
  gravarNoite(t, ator, evento, mudado)
  // Searched in the team as it ended up, so the function passed on is the new one. Without a
  // record, `pessoa?.id` is undefined and matches nobody.
  const dela = mudado.escalados.find(e => e.prestadorId === pessoa?.id)
  if (dela) porFuncaoNaFicha(t, ator.orgId, pessoa, dela.funcao)
  return mudado
}
