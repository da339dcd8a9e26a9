/*
 * Draws the top of an employee's record: picture, name, status, subtitle, a row of facts and
 * action buttons. It is purely presentational: the caller passes everything in, and `ficha` is
 * narrowed to the three form fields the header reads. Blank values lead to fallback texts that
 * depend on whether the record is new.
 */
import { CircleUserRound } from 'lucide-react'
import type { ReactNode } from 'react'
import { Avatar } from '@/data/ui/pagina/Avatar'
import type { FormularioDaFicha } from './tipos'

/**
 * `rotulo` doubles as the React key in the list, so two facts of the same header must not share a
 * label.
 */
export interface FatoDaFicha {
  rotulo: string
  valor: ReactNode
}

interface PropsDoCabecalho {
  ficha: Pick<FormularioDaFicha, 'nome' | 'matricula' | 'cargo'>
  /** O endereço da foto, ou vazio. */
  foto: string
  nova: boolean
  empresa?: string
  situacao?: ReactNode
  fatos: readonly FatoDaFicha[]
  acoes?: ReactNode
}

/**
 * In pixels, and equal to the `size-14` class on the image (3.5rem, 56px at the default root
 * size). Change both together, or the picture and its fallbacks will differ in size.
 */
const TAMANHO_DA_FOTO = 56

function Foto({ nome, foto }: { nome: string; foto: string }) {
  if (foto)
    return (
      <img
        src={foto}
        alt={nome ? `Foto de ${nome}` : 'Foto do colaborador'}
        width={TAMANHO_DA_FOTO}
        height={TAMANHO_DA_FOTO}
        className="size-14 shrink-0 rounded-full bg-slate-100 object-cover"
      />
    )
  // Without a photo the name is enough for an avatar; with neither, a neutral icon keeps the same
  // space occupied.
  if (nome) return <Avatar nome={nome} tamanho={TAMANHO_DA_FOTO} />
  return <CircleUserRound aria-hidden size={TAMANHO_DA_FOTO} strokeWidth={1} className="shrink-0 text-slate-400" />
}

function subtitulo({ ficha, nova, empresa }: PropsDoCabecalho): string {
  // Only a new record whose name is still blank gets the instruction. Otherwise the filled parts
  // are joined and empty ones leave no stray separator: matrícula 12, no cargo and company X give
  // "Matrícula 12 · X".
  if (nova && !ficha.nome.trim()) return 'Ficha de Registro — preencha as abas e conclua a admissão'
  return [ficha.matricula && `Matrícula ${ficha.matricula}`, ficha.cargo, empresa].filter(Boolean).join(' · ')
}

export function CabecalhoDaFicha(props: PropsDoCabecalho) {
  const { ficha, foto, nova, situacao, fatos, acoes } = props
  // Trimmed first, so a name made only of spaces falls back like an empty one in both the picture
  // and the title.
  const nome = ficha.nome.trim()
  return (
    <header className="flex flex-wrap items-start gap-x-4 gap-y-3">
      <Foto nome={nome} foto={foto} />
      <div className="min-w-0 flex-1 basis-60">
        <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
          <h2 className="min-w-0 text-xl font-semibold tracking-tight break-words text-slate-900">
            {nome || (nova ? 'Novo colaborador' : <span className="text-slate-500">Colaborador sem nome</span>)}
          </h2>
          {situacao}
        </div>
        <p className="mt-0.5 text-sm text-slate-600">{subtitulo(props)}</p>
        {fatos.length > 0 && (
          <dl className="mt-2 flex flex-wrap gap-x-6 gap-y-1 text-sm">
            {fatos.map(({ rotulo, valor }) => (
              <div key={rotulo} className="flex gap-1.5">
                <dt className="text-slate-500">{rotulo}</dt>
                <dd className="text-slate-800">{valor}</dd>
              </div>
            ))}
          </dl>
        )}
      </div>
      {acoes && <div className="flex flex-wrap items-center gap-2">{acoes}</div>}
    </header>
  )
}
