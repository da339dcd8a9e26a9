/*
 * Draws the top of a report on screen: the logo when the brand has one, the company, the title, a
 * line of details and a print button.
 */
import { Printer } from 'lucide-react'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  marca: MarcaDoPapel
  titulo: string
  /**
   * Falsy entries are dropped before joining, so a caller can pass a condition with its text
   * without leaving a stray separator.
   */
  detalhes: readonly (string | false | null | undefined)[]
  aoImprimir: () => void
}

export const CabecaDoRelatorio = ({ marca, titulo, detalhes, aoImprimir }: Props) => (
  <header className="flex flex-wrap items-center gap-4 border-b border-slate-200 pb-4">
    {marca.logoDataUrl && <img src={marca.logoDataUrl} alt="" className="h-12 max-w-40 object-contain" />}
    <div className="min-w-0 flex-1">
      <p className="text-sm text-slate-600">{marca.empresa}</p>
      <h1 className="text-xl font-semibold text-slate-900">{titulo}</h1>
      <p className="text-sm text-slate-600">{detalhes.filter(Boolean).join(' · ')}</p>
    </div>
    <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={aoImprimir}>
      Imprimir
    </Botao>
  </header>
)
