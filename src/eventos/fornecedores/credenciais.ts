/*
 * Builds the links and the message that take a credential to its holder, and decides whether a
 * person may receive one. The link enters mensagemDaCredencial already built, and
 * motivoDeNaoCredenciar judges facts its caller has gathered beforehand.
 */
import { diaBr } from '@/data/calendario/textos'
import { enderecoNoSite } from '@/data/texto/site'
import type { CredencialDeTerceiro, Evento, PessoaDeTerceiro, Terceiro } from '../tipos'
import { temCarteira } from './pessoaDeTerceiro'

export const enderecoDaEquipe = (orgId: string, linkToken: string): string =>
  enderecoNoSite(`/equipe-do-fornecedor/${orgId}/${linkToken}`)
export const enderecoDaCredencial = (orgId: string, credencialId: string, token: string): string =>
  enderecoNoSite(`/credencial/${orgId}/${credencialId}/${token}`)

export const mensagemDaCredencial = (
  { pessoaNome, eventoNome, localNome, eventoData }: CredencialDeTerceiro,
  endereco: string,
): string =>
  [
    `Oi ${pessoaNome.split(' ')[0]}! Esta é a sua credencial para ${[eventoNome, localNome].filter(Boolean).join(' — ')}, em ${diaBr(eventoData)}.`,
    'Abra o link no celular e mostre o QR na entrada. O código muda a cada 30 segundos: uma foto da tela não serve.',
    endereco,
  ].join('\n\n')

interface Conferencia {
  pessoa: PessoaDeTerceiro | undefined
  empresa: Terceiro | null | undefined
  evento: Pick<Evento, 'status'>
  exigeCarteira: boolean
  jaTem: boolean
}

/** Por que esta pessoa não recebe a credencial; nulo quando recebe. */
export function motivoDeNaoCredenciar({ pessoa, empresa, evento, exigeCarteira, jaTem }: Conferencia): string | null {
  // The first reason that applies wins: a cancelled event is reported even if the person already
  // has a credential. A missing person or company counts as inactive, and the person check must
  // come before temCarteira, which is given that person.
  if (evento.status === 'Cancelado') return 'o evento foi cancelado'
  if (!pessoa?.ativo) return 'não está mais na equipe'
  if (!empresa?.ativo) return 'a empresa está desativada'
  if (exigeCarteira && !temCarteira(pessoa)) return 'sem carteira assinada declarada'
  return jaTem ? 'já tem credencial para este evento' : null
}
