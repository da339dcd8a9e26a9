import { Copy } from 'lucide-react'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAto } from './useAto'

export function BotaoCopiarLink({ link, deQue }: { link: string; deQue: string }) {
  const { fazer } = useAto()
  const copiar = () =>
    fazer(
      () => navigator.clipboard.writeText(link),
      'Link copiado!',
      () => 'Não consegui copiar.',
    )
  return (
    <BotaoIcone title="Copiar link" aria-label={`Copiar o link de ${deQue}`} onClick={copiar}>
      <Copy aria-hidden size={18} />
    </BotaoIcone>
  )
}
