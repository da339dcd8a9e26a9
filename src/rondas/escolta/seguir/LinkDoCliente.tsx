/*
 * Asks the server for the client's link, tries to copy it and also leaves it on screen, so a
 * failed copy still gives the user something to use.
 */
import { Link2 } from 'lucide-react'
import { useState } from 'react'
import { copiarQuandoChegar } from '@/data/aparelho/copiar'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { acaoDeEscolta } from '../acaoDeEscolta'
import { useAcoesDaMissao } from './useAcoesDaMissao'

export function LinkDoCliente({ escoltaId }: { escoltaId: string }) {
  const notify = useToast()
  const { agir, ocupado } = useAcoesDaMissao()
  const [link, setLink] = useState('')

  const criar = () =>
    agir(
      'link',
      async () => {
        // Not awaited here: copiarQuandoChegar gets the pending promise right after the click,
        // since browsers may refuse a clipboard write that starts long after the user's gesture.
        const endereco = acaoDeEscolta<typeof import('../servidor/linkCliente.acao')>({
          acao: 'linkCliente',
          escoltaId,
        }).then(resposta => resposta.link)
        const copiou = await copiarQuandoChegar(endereco)
        // Awaits the same promise, so no second request is made, and a failed request cannot leave
        // a link in state.
        setLink(await endereco)
        if (copiou) notify('Link do cliente copiado. Ele abre com um código enviado ao e-mail do cliente.')
        else notify('Não consegui copiar sozinho — o link está na tela para copiar.', 'error')
      },
      'Link do cliente pronto.',
    )

  return (
    <>
      <Botao
        variante="secundario"
        icone={<Link2 aria-hidden size={16} />}
        disabled={ocupado === 'link'}
        onClick={() => void criar()}
      >
        Link do cliente
      </Botao>
      {link && (
        <a href={link} target="_blank" rel="noreferrer" className="min-w-0 text-sm break-all text-marca-700 underline">
          {link}
        </a>
      )}
    </>
  )
}
