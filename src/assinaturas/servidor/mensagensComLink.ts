import type { Banco, Registro } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { trocarBotao } from '@/comunicacao/avisar/servidor/conteudoNaFila'
import { chaveDaConversa } from '@/comunicacao/conversas/telefone'
import type { ItemDaFilaWhatsApp } from '@/comunicacao/tipos'
import type { Signatario } from '../tipos'
import { tokenDoLink } from './links'
import type { DocumentoNaMesa } from './naMesa'

const COM_LINK: ReadonlySet<string> = new Set(['assinaturas.link', 'assinaturas.lembrete'])

/** As que levam o link de um documento pelo WhatsApp, também as que já saíram. */
export async function mensagensComLink(
  banco: Pick<Banco, 'buscar'>,
  ambiente: string,
  envelopeId: string,
): Promise<Registro<ItemDaFilaWhatsApp>[]> {
  const doDocumento = await banco.buscar<ItemDaFilaWhatsApp>(`orgs/${ambiente}/wa_fila`, {
    filtros: [['refId', '==', envelopeId]],
  })
  return doDocumento.filter(({ aviso }) => COM_LINK.has(aviso))
}

/** O que espera pela manhã, ou pelo número, levaria à pessoa um link que entretanto parou de funcionar. */
export async function porLinkNoQueEspera(
  meios: Pick<Meios, 'cofre'>,
  ambiente: string,
  { envelope, t }: Pick<DocumentoNaMesa, 'envelope' | 't'>,
  { celular }: Signatario,
  link: string,
): Promise<void> {
  for (const { id, estado, chave } of await mensagensComLink(t, ambiente, envelope.id))
    if (estado === 'pendente' && chave === chaveDaConversa(celular))
      await trocarBotao(meios, ambiente, id, tokenDoLink(link), t)
}
