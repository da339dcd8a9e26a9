import { ChevronDown, ChevronRight } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import type { EventoEsocial } from '../../tipos'
import { rotuloDoEvento } from '../../vocabulario'
import { LinkDeCorrecao } from '../LinkDeCorrecao'
import type { GrupoDeEventos } from '../mensagens'

const CITADOS = 3

interface PropsDaLista {
  grupos: readonly GrupoDeEventos[]
  aoAbrir: (evento: EventoEsocial) => void
  acoes?: (grupo: GrupoDeEventos) => ReactNode
}

interface PropsDoGrupo extends Omit<PropsDaLista, 'grupos'> {
  grupo: GrupoDeEventos
  aberto: boolean
  alternar: () => void
}

function cabecalho({ quantos, eventos }: GrupoDeEventos): string {
  const citados = eventos.slice(0, CITADOS).map(({ rotulo, codigo }) => `${rotulo || '—'} (${codigo})`)
  const resto = quantos > CITADOS ? ` e mais ${quantos - CITADOS}` : ''
  return `${pluralizar(quantos, 'evento', 'eventos')} · ${citados.join(', ')}${resto}`
}

function GrupoDeMensagens({ grupo, aberto, alternar, aoAbrir, acoes }: PropsDoGrupo) {
  const Seta = aberto ? ChevronDown : ChevronRight
  return (
    <li className="py-2.5 text-sm">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <button
          type="button"
          aria-expanded={aberto}
          onClick={alternar}
          className="flex min-w-56 flex-1 gap-2 text-left"
        >
          <Seta aria-hidden size={16} className="mt-0.5 shrink-0 text-slate-500" />
          <span>
            <span className="block font-medium text-slate-900">{cabecalho(grupo)}</span>
            <span className="text-slate-700">{grupo.mensagem}</span>
          </span>
        </button>
        {grupo.ondeCorrigir && <LinkDeCorrecao atalho={grupo.ondeCorrigir} />}
        {acoes?.(grupo)}
      </div>
      {aberto && (
        <ul className="mt-1 ml-6 max-h-80 overflow-y-auto">
          {grupo.eventos.map(evento => (
            <li key={evento.id}>
              <button
                type="button"
                onClick={() => aoAbrir(evento)}
                className="py-1 text-left text-marca-700 hover:underline"
              >
                {rotuloDoEvento(evento.codigo)} — {evento.rotulo || '—'}
              </button>
            </li>
          ))}
        </ul>
      )}
    </li>
  )
}

export function ListaDeMensagens({ grupos, ...resto }: PropsDaLista) {
  const [aberto, setAberto] = useState<string | null>(null)
  return (
    <ul className="divide-y divide-slate-100">
      {grupos.map(grupo => {
        const chave = `${grupo.codigo}|${grupo.mensagem}`
        const alternar = () => setAberto(aberto === chave ? null : chave)
        return <GrupoDeMensagens key={chave} {...resto} grupo={grupo} aberto={aberto === chave} alternar={alternar} />
      })}
    </ul>
  )
}
