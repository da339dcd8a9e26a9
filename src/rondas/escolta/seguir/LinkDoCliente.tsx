import { Link2 } from 'lucide-react'
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { acaoDeEscolta } from '../acaoDeEscolta'
import { useAcoesDaMissao } from './useAcoesDaMissao'

export function LinkDoCliente({ escoltaId }: { escoltaId: string }) {
  const notify = useToast()
  const { agir, ocupado } = useAcoesDaMissao()
  const [link, setLink] = useState('')

  async function criar() {
    const resposta = await agir(
      'link',
      () => acaoDeEscolta<typeof import('../servidor/linkCliente.acaoDaEscolta')>({ acao: 'linkCliente', escoltaId }),
      'Link do cliente pronto.',
    )
    if (!resposta || !URL.canParse(resposta.link)) return
    setLink(resposta.link)
    try {
      await navigator.clipboard.writeText(resposta.link)
      notify('Link do cliente copiado. Ele abre com um código enviado ao e-mail do cliente.')
    } catch {
      notify('Não consegui copiar sozinho — o link está na tela para copiar.', 'error')
    }
  }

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
