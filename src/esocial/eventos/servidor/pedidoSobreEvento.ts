/*
 * Shared checks for actions aimed at one event: its written reason, its display name, the person's
 * reach and whether the event may proceed. eventoPedido loads the event and narrows empresaId to a
 * string, so callers can use it without testing again.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { MINIMO_DO_MOTIVO } from '@/cadastro/esocial/situacoes'
import { conferirLimites } from '@/sessao/servidor/limites'
import { bloqueioDaConvivencia } from '../../empregador/convivencia'
import type { EventoEsocial } from '../../tipos'
import { situacoesDoEvento } from '../../vocabulario'
import type { MesaDoEsocial } from './mesa'

/**
 * Trimming comes before the length test, so spaces cannot fill up the minimum.
 */
export const motivoEscrito = z.string().trim().min(MINIMO_DO_MOTIVO).max(500)

export const nomeDoEvento = ({ codigo, rotulo }: EventoEsocial<object>): string => `${codigo} de ${rotulo ?? '—'}`

/** O evento que alguém apontou, se é de uma empresa ao alcance dessa pessoa. */
export async function eventoPedido(mesa: MesaDoEsocial, id: string): Promise<EventoEsocial & { empresaId: string }> {
  const evento = await mesa.evento(id)
  const empresaId = evento?.empresaId
  if (!empresaId) throw new RecusaDoEsocial('Este evento não existe mais.')
  // Remembered per company, so many events of one company cost one check per transaction; a
  // refusal is remembered as well. It needs a mesa with an ator, as naMesa gives, not one from
  // naMesaDoServidor.
  await mesa.lembrar(`limites ${empresaId}`, () =>
    conferirLimites({ banco: mesa.banco, ator: mesa.ator! }, { empresa: empresaId }),
  )
  return { ...evento, empresaId }
}

export const recusaPelaSituacao = (evento: EventoEsocial, regra: string): RecusaDoEsocial =>
  new RecusaDoEsocial(`${regra} O ${nomeDoEvento(evento)} está como "${situacoesDoEvento[evento.situacao].rotulo}".`)

/** Recusa o evento de um ambiente em que a empresa não está, e o que ainda cabe ao sistema anterior mandar. */
export async function conferirQuePodeSeguir(mesa: MesaDoEsocial, evento: EventoEsocial<object>): Promise<void> {
  // A missing empresaId becomes an empty string.
  const { codigo, competencia, empresaId = '' } = evento
  const ambiente = await mesa.ambienteLigado(empresaId)
  // The event keeps the environment it was created in, so a draft made before the company switched
  // is refused.
  if (evento.ambiente !== ambiente)
    throw new RecusaDoEsocial(
      `O ${nomeDoEvento(evento)} é de outro ambiente do eSocial, e a empresa não está mais nele.`,
    )
  const { esocial } = await mesa.empresa(empresaId)
  const bloqueio = bloqueioDaConvivencia({ ambiente, esocialDaEmpresa: esocial, codigo, competencia })
  if (bloqueio) throw new RecusaDoEsocial(bloqueio)
}
