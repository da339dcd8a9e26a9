import { Download } from 'lucide-react'
import type { ReactNode } from 'react'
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
  async function aoClicar() {
    const saiu = (await exportar()) !== false
    if (!saiu) notificar(vazio, 'error')
    else if (feito) notificar(feito)
  }
  return (
    <Botao variante="secundario" icone={<Download aria-hidden size={16} />} disabled={disabled} onClick={aoClicar}>
      {children}
    </Botao>
  )
}
