import { Copy } from 'lucide-react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BotaoIcone } from '@/data/ui/pagina/Botao'

export function BotaoCopiarLink({ link, deQue }: { link: string; deQue: string }) {
  const { gravar } = useGravacao({ frase: () => 'Não consegui copiar.' })
  const copiar = () =>
    gravar(async () => {
      await navigator.clipboard.writeText(link)
      return 'Link copiado!'
    })
  return (
    <BotaoIcone title="Copiar link" aria-label={`Copiar o link de ${deQue}`} onClick={copiar}>
      <Copy aria-hidden size={18} />
    </BotaoIcone>
  )
}
