/*
 * Lists the panel's alerts, each one a link to its document, with the first few in view and the
 * rest behind a button. The alerts are shown in the order received, with no sorting here, so the
 * caller decides which come first. The type of each alert picks its icon, colour and name from
 * `MARCAS`.
 */
import { CircleX, Clock, FileWarning, type LucideIcon, MessageSquareWarning, Send } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { linkDoEnvelope } from '../../envelope/situacao'
import type { AlertaDoModulo, TipoDeAlerta } from './contagensEAlertas'

const GRAVE = 'text-red-700'

/**
 * The `Record` requires an entry for each `TipoDeAlerta`. `nome` becomes the icon's label, so the
 * kind of alert does not depend on shape and colour alone. The 7 days of 'parado' are just wording
 * here; nothing in this component measures them.
 */
const MARCAS: Readonly<Record<TipoDeAlerta, { Icone: LucideIcon; cor: string; nome: string }>> = {
  'falha-no-envio': { Icone: Send, cor: GRAVE, nome: 'O link não saiu' },
  'final-nao-saiu': { Icone: FileWarning, cor: GRAVE, nome: 'O PDF final não saiu' },
  recusa: { Icone: CircleX, cor: GRAVE, nome: 'Recusa' },
  espelho: { Icone: MessageSquareWarning, cor: 'text-amber-700', nome: 'Espelho com ressalva' },
  parado: { Icone: Clock, cor: 'text-slate-500', nome: 'Parado há mais de 7 dias' },
}

/**
 * Both the cut and the threshold of the button: eight alerts show no button, eleven show "Mostrar
 * mais 3".
 */
const A_VISTA = 8

export function AlertasDoPainel({ alertas }: { alertas: readonly AlertaDoModulo[] }) {
  // Stays above the early return so that the hook runs even with no alerts. Once expanded, the
  // list remains so when the alerts change.
  const [todos, setTodos] = useState(false)
  if (!alertas.length) return <p className="text-sm text-slate-600">Nada espera por você agora.</p>
  return (
    <>
      <ul className="-my-1 divide-y divide-slate-200">
        {(todos ? alertas : alertas.slice(0, A_VISTA)).map(({ tipo, envelopeId, titulo, quando, texto }, i) => {
          // `Icone` needs its capital letter: JSX would take a lowercase name for an HTML tag.
          const { Icone, cor, nome } = MARCAS[tipo]
          // The index is part of the key because one document may have two alerts of the same
          // type, and the keys would otherwise repeat.
          return (
            <li key={`${tipo}:${envelopeId}:${i}`}>
              <LinkDeRota
                to={linkDoEnvelope(envelopeId)}
                className="-mx-2 flex gap-3 rounded-md px-2 py-2.5 text-sm hover:bg-slate-50"
              >
                <Icone aria-label={nome} size={17} className={juntarClasses('mt-0.5 shrink-0', cor)} />
                <span className="min-w-0 flex-1">
                  <span className="block font-medium break-words text-slate-900">{titulo}</span>
                  <span className="block break-words text-slate-700">{texto}</span>
                  <span className="block text-xs text-slate-600 tabular-nums">{dataHoraBr(quando)}</span>
                </span>
              </LinkDeRota>
            </li>
          )
        })}
      </ul>
      {alertas.length > A_VISTA && (
        <Botao variante="fantasma" className="mt-2" onClick={() => setTodos(!todos)}>
          {todos ? 'Mostrar menos' : `Mostrar mais ${alertas.length - A_VISTA}`}
        </Botao>
      )}
    </>
  )
}
