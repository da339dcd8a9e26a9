/*
 * Draws one event as a list item: name, date, times and a badge of confirmed over needed, then the
 * crew's coverage and the action buttons. A cancelled event keeps just the heading, with no
 * coverage and no buttons. The parent decides which buttons exist by passing a callback or null,
 * and each callback gets the whole event back. Coverage is worked out against the current time, so
 * its urgency isn't stored in the event.
 */
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { comInicialMaiuscula, juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { eventoCobertura } from '../noite/equipe'
import type { Vaga } from '../tipos'
import type { EventoNoCampo } from './eventoNoCampo'

/**
 * One colour for each urgency that still lacks people. 'completo' has none because Cobertura
 * returns before looking here.
 */
const TOM = { critico: 'text-red-700', atencao: 'text-amber-700', tranquilo: 'text-slate-700' }

/** O que falta na equipe, e em quanto tempo. */
function Cobertura({ evento }: { evento: EventoNoCampo }) {
  const agora = useAgora()
  // The event's own vagas are taken as the type eventoCobertura expects; the cast is unchecked, so
  // the two shapes must stay compatible.
  const vagas = evento.vagas as Vaga[]
  const { urgencia, frase, porFuncao } = eventoCobertura({ ...evento, vagas }, agora)
  // This early return also narrows the type: past it, urgencia is sure to be a key of TOM.
  if (urgencia === 'completo') return <p className="text-sm text-emerald-700">✓ Equipe fechada</p>
  // The split by function appears from two functions up, since with one the sentence stands alone.
  // Two missing of one and one of another read as "2 Garçom · 1 Copa".
  return (
    <p className={juntarClasses('text-sm', TOM[urgencia])}>
      {urgencia === 'critico' ? '🚨 ' : '⏳ '}
      {comInicialMaiuscula(frase)}
      {porFuncao.length > 1 && (
        <span className="block">{porFuncao.map(({ faltam, funcao }) => `${faltam} ${funcao}`).join(' · ')}</span>
      )}
    </p>
  )
}

export interface GestosDoCartao {
  /** Nulos, quando a pessoa não pode. */
  aoAbrir: ((evento: EventoNoCampo) => void) | null
  aoEditar: ((evento: EventoNoCampo) => void) | null
  aoVerEquipe: ((evento: EventoNoCampo) => void) | null
  aoConvidar: ((evento: EventoNoCampo) => void) | null
}

interface Props extends GestosDoCartao {
  evento: EventoNoCampo
  /**
   * True while this event's invitation is being copied; it disables the button against a second
   * tap.
   */
  convidando: boolean
}

export function CartaoDoEvento({ evento, convidando, aoAbrir, aoEditar, aoVerEquipe, aoConvidar }: Props) {
  const { nome, localNome, data, horaChegada, horaInicio, confirmados, precisa, cancelado, disponiveis } = evento
  // People set aside don't count: five available with two descartado give 3, shown as "Equipe
  // (3)". At zero the number is left out of both the text and the spoken label.
  const naFila = disponiveis.filter(({ descartado }) => !descartado).length
  // The badge checks cancelado first, then the numbers: 4/6 asks for attention, while 6/6 and 7/6
  // are ok. Missing times leave no stray separator, because empty pieces are filtered out before
  // the join.
  return (
    <li className={juntarClasses('cartao flex flex-col gap-2 p-4', cancelado && 'apagado')}>
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <h3 className="font-semibold text-slate-900">{nome || localNome}</h3>
          <p className="text-sm text-slate-600">
            {[diaBr(data), localNome, horaChegada && `equipe às ${horaChegada}`, horaInicio && `abre ${horaInicio}`]
              .filter(Boolean)
              .join(' · ')}
          </p>
        </div>
        <span className="shrink-0">
          <Selo tom={cancelado ? 'neutro' : confirmados >= precisa ? 'ok' : 'atencao'}>
            {cancelado ? 'cancelado' : `${confirmados}/${precisa}`}
          </Selo>
        </span>
      </div>
      {!cancelado && (
        <>
          <Cobertura evento={evento} />
          <div className="flex flex-wrap gap-2">
            {aoAbrir && (
              <Botao variante="secundario" onClick={() => aoAbrir(evento)}>
                Abrir a noite
              </Botao>
            )}
            {aoEditar && (
              <Botao variante="secundario" onClick={() => aoEditar(evento)}>
                Editar
              </Botao>
            )}
            {aoVerEquipe && (
              <Botao
                variante="secundario"
                aria-label={naFila ? `Equipe — ${naFila} na fila esperando resposta` : 'Equipe'}
                onClick={() => aoVerEquipe(evento)}
              >
                Equipe{naFila > 0 && ` (${naFila})`}
              </Botao>
            )}
            {aoConvidar && (
              <Botao variante="secundario" disabled={convidando} onClick={() => aoConvidar(evento)}>
                Convite
              </Botao>
            )}
          </div>
        </>
      )}
    </li>
  )
}
