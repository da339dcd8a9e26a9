/*
 * Draws one event of an asset's timeline: when it happened, its title, its proof, its details and
 * who recorded it. The texts come from the helpers in eventoNaTela, and an empty text leaves its
 * paragraph out. Whether the event still counts comes from efetivos, and that decides the
 * strike-through and which buttons remain.
 */
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { rotulosDosEventosDoAtivo } from '../../bens/vocabulario'
import { FotoDoMomento } from '../../comprovar/FotoDoMomento'
import type { EventoDoAtivo } from '../../tipos'
import { detalheDoEvento, provaDoEvento, termoDoEvento, tituloDoEvento } from './eventoNaTela'

interface Props {
  evento: EventoDoAtivo
  /** Os ids dos que valem. */
  efetivos: ReadonlySet<string>
  /** Ausente, quem vê não o pode estornar. */
  aoEstornar?: (evento: EventoDoAtivo) => void
  aoImprimirTermo: (evento: EventoDoAtivo) => void
}

export function LinhaDoEvento({ evento, efetivos, aoEstornar, aoImprimirTermo }: Props) {
  const { id, tipo, quando, registradoPorNome, retroativo, fotoComprovacao } = evento
  // An event that is absent from the effective ids has been undone: it is struck through and loses
  // both buttons. An 'estorno' is exempt, so its own absence from the set never strikes it.
  const estornado = tipo !== 'estorno' && !efetivos.has(id)
  const rotulo = rotulosDosEventosDoAtivo[tipo]
  const prova = provaDoEvento(evento)
  const detalhe = detalheDoEvento(evento)
  // Does two jobs: it is the suffix of the title and, when not empty, the sign that there is a
  // term to print.
  const termo = termoDoEvento(evento)
  // Even with aoEstornar given, an 'estorno' and the initial 'entrada' have no undo button.
  return (
    <li className="flex gap-3 py-2.5 text-sm">
      <div className="w-20 shrink-0 text-xs text-slate-600 tabular-nums">
        <div>{diaBr(quando)}</div>
        <div>{horaDoInstante(quando)}</div>
      </div>
      <div className="min-w-0 flex-1">
        <p className={juntarClasses('font-medium', estornado ? 'text-slate-500 line-through' : 'text-slate-900')}>
          {tituloDoEvento(evento)}
          {termo}
        </p>
        {prova && <p className="text-slate-600">{prova}</p>}
        {fotoComprovacao?.caminho && (
          <FotoDoMomento caminho={fotoComprovacao.caminho} alt={`Foto do momento — ${rotulo}`} />
        )}
        {detalhe && <p className="break-words text-slate-700">{detalhe}</p>}
        <p className="text-xs text-slate-600">
          {registradoPorNome || 'Sistema'}
          {retroativo && ' · registro atrasado'}
          {estornado && ' · estornado'}
        </p>
        {termo && !estornado && (
          <Botao variante="escritorio" className="mt-1.5" onClick={() => aoImprimirTermo(evento)}>
            Imprimir o termo
          </Botao>
        )}
      </div>
      {aoEstornar && !estornado && tipo !== 'estorno' && tipo !== 'entrada' && (
        <Botao
          variante="escritorio"
          className="self-start"
          aria-label={`Estornar ${rotulo}`}
          onClick={() => aoEstornar(evento)}
        >
          Estornar
        </Botao>
      )}
    </li>
  )
}
