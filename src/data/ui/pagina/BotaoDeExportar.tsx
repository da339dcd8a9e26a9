/*
 * Runs the export it is given and reports the result in a toast. The button stays disabled from
 * the click until the promise settles, so a second export cannot start meanwhile.
 */
import { Download } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useToast } from '../avisos/toasts'
import { Botao } from './Botao'

interface Props {
  /** Baixa o arquivo; falso quando não havia o que pôr nele. */
  exportar: () => unknown
  feito?: string
  vazio?: string
  disabled?: boolean
  children?: ReactNode
}

/** A lista que está na tela, numa planilha. */
export function BotaoDeExportar({
  exportar,
  feito,
  vazio = 'Nada para exportar neste filtro.',
  disabled,
  children = 'Exportar CSV',
}: Props) {
  const notificar = useToast()
  const [exportando, setExportando] = useState(false)
  async function aoClicar() {
    setExportando(true)
    try {
      // Only an exact false means there was nothing to export; a function that returns undefined
      // counts as done.
      const saiu = (await exportar()) !== false
      if (!saiu) notificar(vazio, 'error')
      else if (feito) notificar(feito)
    } catch (erro) {
      notificar(mensagemDeErro(erro, 'exportar'), 'error')
    } finally {
      // Runs after a failure too; otherwise the button would stay disabled.
      setExportando(false)
    }
  }
  return (
    <Botao
      variante="secundario"
      icone={<Download aria-hidden size={16} />}
      disabled={disabled || exportando}
      onClick={aoClicar}
    >
      {children}
    </Botao>
  )
}
