/*
 * Draws one row of the batch choice: tick box, title, a line of details and the button that shows
 * the document. The row keeps no state: whether it is marked or opened comes from the parent, and
 * its two actions go back there.
 */
import { Check, Eye } from 'lucide-react'
import { mesBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import type { LinhaDoLote as Linha } from '../contratos'
import { prazoNoMeio } from './caixa'

function detalhesDa(linha: Linha, agora: number): string {
  const { pelaEmpresa, setor, cargo, posto, cliente, competencia, remetente, prazoEm } = linha
  // An empty setor or cargo adds nothing to the sentence. Both have to be strings, since a null
  // inside the template would be printed as "null".
  const quem = pelaEmpresa
    ? `Você assina pela empresa${setor && ` — ${setor}`}${cargo && ` (${cargo})`}`
    : 'Para assinar'
  // Empty parts are dropped before joining, so no separator is left hanging: "Para assinar", ""
  // and "Loja 2" give "Para assinar · Loja 2".
  return [
    quem,
    posto,
    cliente,
    competencia && `competência ${mesBr(competencia)}`,
    remetente && `enviado por ${remetente}`,
    prazoNoMeio(prazoEm, agora),
  ]
    .filter(Boolean)
    .join(' · ')
}

interface Props {
  linha: Linha
  agora: number
  marcada: boolean
  aberta: boolean
  aoMarcar: () => void
  aoVer: () => void
}

/**
 * The labels carry the title because the same controls repeat in each row. On narrow screens
 * "aberto" stays readable to assistive technology, while the button shrinks to its icon.
 */
export const LinhaDoLote = ({ linha, agora, marcada, aberta, aoMarcar, aoVer }: Props) => (
  <div className={juntarClasses('flex items-center gap-3 px-4 py-2.5', marcada && 'bg-marca-50')}>
    <input
      type="checkbox"
      aria-label={`Marcar ${linha.titulo}`}
      checked={marcada}
      onChange={aoMarcar}
      className="size-6 shrink-0 accent-emerald-700"
    />
    <div className="min-w-0 flex-1">
      <p className="font-medium break-words text-slate-900">{linha.titulo}</p>
      <p className="text-sm break-words text-slate-600">{detalhesDa(linha, agora)}</p>
    </div>
    {aberta && (
      <span className="flex items-center gap-1 text-sm text-emerald-800 max-sm:sr-only">
        <Check aria-hidden size={16} />
        aberto
      </span>
    )}
    <Botao
      variante="secundario"
      icone={<Eye aria-hidden size={16} />}
      aria-label={`Ver ${linha.titulo}`}
      onClick={aoVer}
    >
      <span className="max-sm:hidden">Ver</span>
    </Botao>
  </div>
)
