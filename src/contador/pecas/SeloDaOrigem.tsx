/*
 * Draws the badge that says where a value comes from, looking up its text, tone and optional icon
 * in one table.
 */
import { Check, CircleDashed, type LucideIcon, TriangleAlert } from 'lucide-react'
import { diaBr } from '@/data/calendario/textos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'

/**
 * `satisfies` checks each row yet keeps the exact keys, from which TipoDeOrigem is derived: a new
 * row here extends the type too.
 */
const ORIGENS = {
  confirmado: ['Confirmado na norma', 'ok', Check],
  orientacao: ['Orientação oficial (não é lei)', 'aCaminho'],
  sugestao: ['Sugestão — confirme', 'neutro'],
  estimado: ['Estimado — falta informar', 'atencao', TriangleAlert],
  decisao: ['Decisão do contador', 'info', Check],
  herdado: ['Herdado — ainda não conferido', 'atencao', TriangleAlert],
  congelado: ['Última publicação do contador — Central desligada', 'neutro'],
  a_confirmar: ['Fonte a confirmar — não é usado em cálculo', 'atencao', TriangleAlert],
  rascunho: ['No seu rascunho', 'info', CircleDashed],
} satisfies Record<string, Aparencia>

type Aparencia = [texto: string, tom: Tom, marca?: LucideIcon]
export type TipoDeOrigem = keyof typeof ORIGENS

/**
 * hasOwn looks at own keys only, so an inherited name such as 'toString' is refused.
 */
export const ehTipoDeOrigem = (tipo: string): tipo is TipoDeOrigem => Object.hasOwn(ORIGENS, tipo)

export function SeloDaOrigem({ tipo, dia }: { tipo: TipoDeOrigem; dia?: string }) {
  // The wider Aparencia type lets rows with two entries be read as three, with Marca undefined.
  // The capital letter makes JSX treat it as a component.
  const [texto, tom, Marca]: Aparencia = ORIGENS[tipo]
  return (
    <span className={tipo === 'rascunho' ? '*:bg-violet-50 *:text-violet-800' : undefined}>
      <Selo tom={tom} semPonto quebra>
        {Marca && <Marca aria-hidden size={12} className="mr-1 inline align-[-1px]" />}
        {tipo === 'decisao' && dia ? `${texto} em ${diaBr(dia)}` : texto}
      </Selo>
    </span>
  )
}
