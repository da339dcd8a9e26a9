import { Copy } from 'lucide-react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'

interface Props {
  link: string
  deQue: string
  /** Escrito no botão, no lugar do ícone. */
  rotulo?: string
}

export function BotaoCopiarLink({ link, deQue, rotulo }: Props) {
  const { gravar } = useGravacao({ frase: () => 'Não consegui copiar.' })
  const copiar = () =>
    gravar(async () => {
      await navigator.clipboard.writeText(link)
      return 'Link copiado!'
    })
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
