import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import type { Banco, Registro, Transacao } from '@nuvem/servidor/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { type CanaisGuardados, DOCUMENTO_DOS_CANAIS, numeroLeva } from '../../avisar/canais'
import type { ConvidadoDoGrupo, GrupoDoWhatsAppQr, ItemDeSaidaDoConector } from '../tipos'
import type { Convidados } from '../waQrMotor/convidados'
import { lugarDe } from './lugares'

export type Grupo = Registro<GrupoDoWhatsAppQr>
export type ItemNovo = Pick<ItemDeSaidaDoConector, 'tipo'> &
  Partial<Omit<ItemDeSaidaDoConector, 'id' | 'gestoresId' | 'estado'>>

/** Põe na fila do computador do escritório. O que alguém pediu não espera pelo horário; um convite, sim. */
export function porNaFila(t: Pick<Transacao, 'gravar'>, ambiente: string, item: ItemNovo): string {
  const id = novoId()
  t.gravar(lugarDe(ambiente, 'wa_qr_fila', id), {
    gestoresId: 'atual',
    estado: 'pendente',
    envio: 'critica',
    criadoEm: agoraEmISO(),
    ...item,
  } satisfies Omit<ItemDeSaidaDoConector, 'id'>)
  return id
}

export const convitesLigados = async (banco: Pick<Banco, 'ler'>, ambiente: string): Promise<boolean> =>
  numeroLeva(await banco.ler<CanaisGuardados>(`orgs/${ambiente}/config/${DOCUMENTO_DOS_CANAIS}`), 'qr', 'massa')

export async function exigirConvitesLigados(banco: Pick<Banco, 'ler'>, ambiente: string): Promise<void> {
  if (!(await convitesLigados(banco, ambiente)))
    throw recusa('O número do escritório está proibido de mandar mensagens a muitas pessoas, em "Canais de envio".')
}

/** Os convidados de sempre, com estes a caminho: na fila, ou à espera de um grupo que ainda não tem link. */
export function chamar(
  t: Transacao,
  ambiente: string,
  { id: grupoId, link }: Pick<Grupo, 'id' | 'link'>,
  aChamar: Convidados,
  automatico = false,
): void {
  const convidados: Convidados = {}
  const agora = Date.now()
  for (const [i, [chave, convidado]] of Object.entries(aChamar).entries()) {
    const itemId = link
      ? porNaFila(t, ambiente, {
          tipo: 'convite',
          envio: 'massa',
          nome: convidado.nome,
          grupoId,
          convidado: chave,
          // Pela ordem da lista.
          criadoEm: new Date(agora + i).toISOString(),
          ...(automatico && { automatico }),
        })
      : null
    convidados[chave] = { ...convidado, situacao: link ? 'na_fila' : 'aguardando', motivo: null, itemId }
  }
  t.mesclar(lugarDe(ambiente, 'wa_qr_grupos', grupoId), { convidados })
}

/** O grupo acabou de ganhar um link: quem esperava por ele entra na fila. */
export function chamarQuemEspera(t: Transacao, ambiente: string, grupo: Grupo): void {
  const esperam = Object.entries(grupo.convidados).filter(([, { situacao }]) => situacao === 'aguardando')
  chamar(t, ambiente, grupo, Object.fromEntries(esperam))
}

export const mudarConvidado = (
  t: Transacao,
  ambiente: string,
  grupoId: string,
  chave: string,
  mudanca: Partial<ConvidadoDoGrupo>,
): unknown => t.mesclar(lugarDe(ambiente, 'wa_qr_grupos', grupoId), { convidados: { [chave]: mudanca } })
