/*
 * Puts the WhatsApp connection card of one client in a dialog, showing the id where the client has
 * no name and passing the parent's callbacks on.
 */
import { CartaoDaConexao } from '@/comunicacao/atender/conexao/CartaoDaConexao'
import { Janela } from '@/data/ui/janelas/Janela'
import type { Ambiente } from '@/sessao/tipos'

interface Props {
  cliente: Ambiente
  aoMudar: () => void
  aoFechar: () => void
}

export const JanelaDoWhatsapp = ({ cliente: { id, nome }, aoMudar, aoFechar }: Props) => (
  <Janela open size="lg" title={`WhatsApp de ${nome || id}`} aoFechar={aoFechar}>
    <CartaoDaConexao orgId={id} empresa={nome || id} aoMudar={aoMudar} />
  </Janela>
)
