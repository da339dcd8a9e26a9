import { passaNosFiltros } from '@nuvem/comum/consulta'
import { recusa } from '@nuvem/comum/erros'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Banco, Registro } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { conversasQueVe } from '../../conversas/visibilidade'
import type { ConversaWhatsApp } from '../../tipos'
import { caminhoDaConversa } from './mandarMensagem'

/** A conversa, se esta pessoa a vê: a que não existe e a que é de outros têm a mesma recusa. */
export async function conversaAVista(
  banco: Pick<Banco, 'ler'>,
  ator: Ator,
  id: string,
): Promise<Registro<ConversaWhatsApp>> {
  const conversa = id && (await banco.ler<ConversaWhatsApp>(caminhoDaConversa(ator.orgId, id)))
  if (conversa && passaNosFiltros(conversasQueVe(ator), { id, dados: conversa as unknown as DadosCrus }))
    return conversa
  throw recusa('Esta conversa não existe, ou não está com você nem com o seu setor.')
}
