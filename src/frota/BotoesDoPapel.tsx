import { FileDown, Printer } from 'lucide-react'
import type { Papel } from '@/data/papel/documentoLayout'
import { Botao } from '@/data/ui/pagina/Botao'
import { useSaidaDoPapel } from './useSaidaDoPapel'

interface Props {
  oQue: string
  montar: () => Papel | Promise<Papel>
  arquivo: string
  /** Onde há mais de um papel na tela, o que se lê nos botões. */
  nome?: string
  disabled?: boolean
}

export function BotoesDoPapel({ oQue, montar, arquivo, nome, disabled }: Props) {
  const { imprimir, baixarPdf, ocupado } = useSaidaDoPapel(oQue)
  const parado = disabled || ocupado !== null
  const com = (verbo: string) => (nome ? `${verbo} ${nome}` : verbo)
  return (
    <>
      <Botao
        variante="secundario"
        icone={<Printer aria-hidden size={16} />}
        disabled={parado}
        onClick={() => imprimir(montar)}
      >
        {ocupado === 'imprimir' ? 'Montando…' : com('Imprimir')}
      </Botao>
      <Botao
        variante="secundario"
        icone={<FileDown aria-hidden size={16} />}
        disabled={parado}
        onClick={() => baixarPdf(montar, arquivo)}
      >
        {ocupado === 'pdf' ? 'Montando…' : nome ? `PDF ${nome}` : 'Baixar PDF'}
      </Botao>
    </>
  )
}
