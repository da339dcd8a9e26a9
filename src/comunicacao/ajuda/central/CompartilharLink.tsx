/*
 * Offers one address in two ways: a button that copies it and a WhatsApp link that carries the
 * text and the address. When copying fails, the same address appears in a read-only field, already
 * selected, for the person to copy by hand.
 */
import { Copy, MessageCircle } from 'lucide-react'
import { useState } from 'react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'

interface PropsDoLink {
  caminho: string
  /** O que se diz antes do endereço, no WhatsApp. */
  texto: string
  rotuloCopiar?: string
}

export function CompartilharLink({ caminho, texto, rotuloCopiar = 'Copiar o link' }: PropsDoLink) {
  const notify = useToast()
  const [aMao, setAMao] = useState(false)
  const endereco = new URL(caminho, location.origin).href

  async function copiar() {
    const copiou = await copiarTexto(endereco)
    // A failed copy opens the manual field, and a later one that works closes it again.
    setAMao(!copiou)
    if (copiou) notify('Link copiado.')
  }

  return (
    <div className="flex min-w-0 flex-col gap-2">
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" icone={<Copy aria-hidden size={16} />} onClick={() => void copiar()}>
          {rotuloCopiar}
        </Botao>
        <BotaoDeLink icone={<MessageCircle aria-hidden size={16} />} href={linkDoWhatsApp(`${texto}\n${endereco}`)}>
          WhatsApp
          <span className="sr-only"> (abre em nova aba)</span>
        </BotaoDeLink>
      </div>
      {aMao && (
        <CampoForm label="Não deu para copiar sozinho. Segure o link abaixo e copie:">
          <input
            readOnly
            value={endereco}
            ref={campo => {
              // React also calls this ref with null when the field goes away, hence the `?.`.
              // Being a new function on each render, it focuses and selects again whenever the
              // component re-renders.
              campo?.focus()
              campo?.select()
            }}
            className="campo"
          />
        </CampoForm>
      )}
    </div>
  )
}
