/*
 * Copies a link to the clipboard and tells the person, through a toast, whether it worked. One
 * handler serves two looks: a labelled button, or a bare icon.
 */
import { Copy } from 'lucide-react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'

interface Props {
  link: string
  /**
   * Reaches only the aria-label of the icon form, which has no visible text to say which link it
   * copies.
   */
  deQue: string
  /** Escrito no botão, no lugar do ícone. */
  rotulo?: string
}

export function BotaoCopiarLink({ link, deQue, rotulo }: Props) {
  const notify = useToast()
  async function copiar() {
    // Failure arrives as a false result, and it gets an error toast so nobody pastes old clipboard
    // content unaware.
    if (await copiarTexto(link)) notify('Link copiado!')
    else notify('Não consegui copiar.', 'error')
  }
  // An empty rotulo also falls through to the icon form.
  if (rotulo)
    return (
      <Botao variante="escritorio" icone={<Copy aria-hidden size={16} />} onClick={copiar}>
        {rotulo}
      </Botao>
    )
  return (
    <BotaoIcone title="Copiar link" aria-label={`Copiar o link de ${deQue}`} onClick={copiar}>
      <Copy aria-hidden size={18} />
    </BotaoIcone>
  )
}
