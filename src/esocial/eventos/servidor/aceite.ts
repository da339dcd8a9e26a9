import { estaFora } from '@/cadastro/esocial/situacoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { EventoEsocial } from '../../tipos'
import type { MesaDoEsocial } from './mesa'
import { lerCorrente } from './rascunhos'
import { tipoSeHouver } from './tipoDeEvento'

/** O governo aceitou: guarda o recibo, põe de lado a versão substituída ou excluída, e avisa o dono do código. */
export async function aceitarEvento(
  mesa: MesaDoEsocial,
  evento: EventoEsocial,
  resposta: Partial<EventoEsocial> & { recibo: string },
): Promise<void> {
  const aceite = {
    situacao: 'aceito',
    aceitoEm: agoraEmISO(),
    emDuvida: false,
    proximaTentativaEm: null,
    ultimoErro: null,
    ...resposta,
  } as const
  const aceito: EventoEsocial = { ...evento, ...aceite }
  mesa.mudarEvento(evento.id, aceite)
  if (evento.substitui) mesa.mudarEvento(evento.substitui.eventoId, { situacao: 'substituido' })
  await (await tipoSeHouver(evento.codigo))?.aoAceitar?.(aceito, mesa)
  const excluidoId = evento.referencia?.eventoExcluidoId
  const excluido = excluidoId && (await mesa.evento(excluidoId))
  if (!excluido) return
  mesa.mudarEvento(excluido.id, { situacao: 'excluido' })
  // O que se registrou de novo durante a exclusão corrigia um evento que já não existe.
  for (const novo of excluido.chave ? await lerCorrente(mesa, excluido.chave) : [])
    if (novo.substitui?.eventoId === excluido.id && estaFora(novo))
      mesa.mudarEvento(novo.id, { operacao: 'original', substitui: null })
  await (await tipoSeHouver(excluido.codigo))?.aoExcluir?.(excluido, mesa, aceito)
}
