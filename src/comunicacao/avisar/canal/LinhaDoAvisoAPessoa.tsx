/*
 * Shows one notice as a row that expands into its text, the plan of channels and the attempts
 * made. The stored state first goes through `estadoDoAviso`, and the result selects both the label
 * and the colour. Whether the row is open is known only to the row itself, and nothing is written
 * from here.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import {
  ESTADOS_DO_AVISO,
  type EstadoDoAviso,
  estadoDoAviso,
  ROTULO_DA_TENTATIVA,
  ROTULOS_DO_CANAL,
} from '../avisoAPessoa'
import { avisosPorId } from '../catalogoDeAvisos'
import type { AvisoAPessoa, TentativaDeAviso } from '../tipos'

/**
 * Typed over every state, so adding one to `ESTADOS_DO_AVISO` without a tone here does not
 * compile.
 */
const TONS: Record<EstadoDoAviso, Tom> = { nova: 'neutro', saindo: 'aCaminho', enviada: 'ok', 'sem-canal': 'grave' }

function PlanoDoAviso({ plano }: Pick<AvisoAPessoa, 'plano'>) {
  // A notice with no outcome recorded may have no plan; `comODesfecho` always returns one.
  if (!plano) return <p>Ainda sem plano.</p>
  return (
    <div>
      <p>{`Plano: ${plano.descricao}`}</p>
      <ul>
        {plano.descartes.map(({ canal, motivo }) => (
          <li key={canal} className="text-slate-600">{`${ROTULOS_DO_CANAL[canal]}: ${motivo}`}</li>
        ))}
      </ul>
    </div>
  )
}

/**
 * For attempt 2 on "whatsapp" with `forma` "modelo" and state "enviada", the text is "2. WhatsApp
 * oficial (modelo aprovado) — enviada", followed by the time and, if there is one, the reason.
 */
function textoDaTentativa({ n, canal, forma, estado, em, resultadoEm, motivo }: TentativaDeAviso): string {
  const porOnde = `${n}. ${ROTULOS_DO_CANAL[canal]}${forma === 'modelo' ? ' (modelo aprovado)' : ''}`
  // Only the pending states have a label of their own; the others are already readable and appear
  // as stored. The time is that of the result, or of the start while there is no result.
  const houve = [ROTULO_DA_TENTATIVA[estado] ?? estado, dataHoraBr(resultadoEm ?? em), motivo]
  return `${porOnde} — ${houve.filter(Boolean).join(' · ')}`
}

/**
 * The title comes from the catalogue by the notice's id, and falls back to the reason stored in
 * the notice when the id is not there. The smaller line drops empty parts before joining, so a
 * sent notice, whose `motivoDoEstado` is blank, does not end in a loose dot.
 */
export function LinhaDoAvisoAPessoa({ aviso }: { aviso: AvisoAPessoa }) {
  const [aberto, abrir] = useState(false)
  const { pessoa, plano, criadoEm, motivoDoEstado, canal, conteudo, tentativas } = aviso
  // Used in place of `aviso.estado` below, so an unknown stored state still finds a label and a
  // tone and appears as "Nova".
  const estado = estadoDoAviso(aviso)
  return (
    <li>
      <button
        type="button"
        aria-expanded={aberto}
        onClick={() => abrir(!aberto)}
        className="alvo flex w-full items-start gap-2 rounded-md px-1 py-2.5 text-left text-sm hover:bg-slate-50"
      >
        <ChevronDown
          aria-hidden
          size={16}
          className={juntarClasses('mt-0.5 shrink-0 text-slate-500', !aberto && '-rotate-90')}
        />
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
            <span className="font-medium text-slate-900">{pessoa.nome || 'Sem nome'}</span>
            <Selo tom={TONS[estado]}>{ESTADOS_DO_AVISO[estado]}</Selo>
            <span className="text-slate-700">{avisosPorId.get(aviso.aviso)?.nome ?? aviso.motivo}</span>
            {canal && <Selo semPonto>{ROTULOS_DO_CANAL[canal]}</Selo>}
          </span>
          <span className="block text-xs text-slate-600">
            {[dataHoraBr(criadoEm), plano?.descricao, motivoDoEstado].filter(Boolean).join(' · ')}
          </span>
        </span>
      </button>
      {aberto && (
        <div className="mb-3 ml-7 flex flex-col gap-3 text-sm text-slate-800">
          <p className="whitespace-pre-line">{conteudo.texto}</p>
          <PlanoDoAviso plano={plano} />
          {tentativas.length > 0 && (
            <div>
              <p className="font-medium">Tentativas</p>
              <ul>
                {tentativas.map(tentativa => (
                  <li key={tentativa.n}>{textoDaTentativa(tentativa)}</li>
                ))}
              </ul>
            </div>
          )}
        </div>
      )}
    </li>
  )
}
