/*
 * Offers printing and PDF download for one document. The montar callback is passed on uncalled to
 * the functions from useSaidaDoPapel, so nothing is built during render, and the hook's ocupado
 * value drives both the labels and the disabled state.
 */
import { FileDown, Printer } from 'lucide-react'
import type { Papel } from '@/data/papel/documentoLayout'
import { Botao } from '@/data/ui/pagina/Botao'
import { useSaidaDoPapel } from './useSaidaDoPapel'

interface Props {
  oQue: string
  montar: () => Papel | Promise<Papel>
  arquivo: string
  /** Onde há mais de um papel na tela, o que se lê antes dos botões. */
  nome?: string
}

export function BotoesDoPapel({ oQue, montar, arquivo, nome }: Props) {
  const { imprimir, baixarPdf, ocupado } = useSaidaDoPapel(oQue)
  // One running job disables both buttons, whichever of them started it.
  const parado = ocupado !== null
  const botoes = (
    <>
      <Botao
        variante="secundario"
        icone={<Printer aria-hidden size={16} />}
        disabled={parado}
        onClick={() => imprimir(montar)}
      >
        {ocupado === 'imprimir' ? 'Montando…' : 'Imprimir'}
      </Botao>
      <Botao
        variante="secundario"
        icone={<FileDown aria-hidden size={16} />}
        disabled={parado}
        onClick={() => baixarPdf(montar, arquivo)}
      >
        {ocupado === 'pdf' ? 'Montando…' : 'Baixar PDF'}
      </Botao>
    </>
  )
  // Without a name the bare fragment goes back, so the parent's own layout places the two buttons.
  if (!nome) return botoes
  return (
    <fieldset className="flex flex-wrap items-center gap-2">
      <legend className="float-left pr-1 text-sm text-slate-700 max-sm:w-full">{nome}</legend>
      {botoes}
    </fieldset>
  )
}
