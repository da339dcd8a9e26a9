/*
 * Lists a posto's movements in the order received, each with a coloured dot, a word for its kind,
 * the person and the moment, plus detail and authorship when there are any. It neither reads nor
 * sorts: the caller supplies the array, and a table turns the type of each movement into its
 * colour and word.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import type { MovimentoDoPosto } from '../tipos'
import { autoriaDoMovimento } from './foraHoje'
import { type CorDoPonto, PontoDeCor } from './PontoDeCor'

/**
 * Being a Record over the type union, it stops compiling when a new kind of movement has no colour
 * and word here.
 */
const TIPOS: Record<MovimentoDoPosto['tipo'], [CorDoPonto, string]> = {
  acrescimo: ['verde', 'Entrou'],
  reducao: ['vermelho', 'Saiu'],
  transferencia: ['ambar', 'Transferência'],
  afastamento: ['violeta', 'Afastamento'],
  alteracao: ['cinza', 'Alteração'],
}

/**
 * Drops the century from the year: "/2026" becomes "/26".
 */
const comAnoCurto = (instante: string) => dataHoraBr(instante).replace(/\/\d\d(\d\d)/, '/$1')

function Movimento({ movimento }: { movimento: MovimentoDoPosto }) {
  // The fallback is for stored records whose type the table lacks, which the compiler can't rule
  // out; destructuring undefined would throw and take the list down.
  const [cor, palavra] = TIPOS[movimento.tipo] ?? TIPOS.alteracao
  const autoria = autoriaDoMovimento(movimento)
  return (
    <li className="py-2 text-sm">
      <div className="flex items-baseline justify-between gap-3">
        <p className="min-w-0 text-slate-900">
          <PontoDeCor cor={cor} />
          <span className="font-medium">{palavra}</span> {movimento.funcionarioNome || 'Colaborador'}
        </p>
        <span className="shrink-0 text-xs text-slate-600 tabular-nums">{comAnoCurto(movimento.em) || '—'}</span>
      </div>
      {movimento.detalhe && <p className="pl-3.5 text-slate-700">{movimento.detalhe}</p>}
      {autoria && <p className="pl-3.5 text-xs break-words text-slate-600">{autoria}</p>}
    </li>
  )
}

export const HistoricoDoPosto = ({ movimentos }: { movimentos: readonly MovimentoDoPosto[] }) => (
  <>
    <NotaDoFormulario>
      O sistema escreve sozinho, aconteça por onde acontecer (ficha, escalas, importação). Ninguém edita e ninguém
      apaga.
    </NotaDoFormulario>
    {movimentos.length === 0 && (
      <NotaDoFormulario>Nada registrado ainda. O histórico começa na próxima movimentação.</NotaDoFormulario>
    )}
    <ul className="divide-y divide-slate-200">
      {movimentos.map(movimento => (
        <Movimento key={movimento.id} movimento={movimento} />
      ))}
    </ul>
  </>
)
