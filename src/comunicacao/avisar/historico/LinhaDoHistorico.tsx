/*
 * Draws one entry of the history from a LinhaDoEnvio that is already worked out. It decides no
 * outcome itself: optional fields such as the subject, the origin and the reason simply add their
 * piece when they are filled.
 */
import { Mail, MessageCircle } from 'lucide-react'
import { dataHoraBr } from '@/data/calendario/textos'
import { areasDeComunicacao } from '@/data/salas/aviso'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { type LinhaDoEnvio, SITUACOES } from './linhasDoHistorico'

/**
 * An area that is not in the list is shown by its id, so the title does not end in an empty space.
 */
const nomeDaArea = (area: string): string => areasDeComunicacao.find(({ id }) => id === area)?.nome ?? area

function paraQuem({ grupos, para, de }: LinhaDoEnvio): string {
  // Without groups the plain recipient is used: 'Ana' and a sender 'x' give "Para: Ana · de x",
  // and with neither the line is "Para: —".
  if (!grupos.length) return [`Para: ${para || '—'}`, de && `de ${de}`].filter(Boolean).join(' · ')
  // With groups, para is left out and each sector lists its own addresses, as in "Setor: a, b · de
  // x".
  const porSetor = grupos.map(({ setor, emails }) => `${setor}: ${emails.join(', ')}`)
  return [...porSetor, de && `de ${de}`].filter(Boolean).join(' · ')
}

export function LinhaDoHistorico({ linha }: { linha: LinhaDoEnvio }) {
  // motivo is the text to read, while detalhe appears only as its tooltip. A detalhe without a
  // motivo would therefore not be shown.
  const { canal, em, situacao, titulo, area, assunto, motivo, detalhe, reserva, origem } = linha
  const Icone = canal === 'email' ? Mail : MessageCircle
  return (
    <div className="flex gap-3 text-sm">
      <Icone
        role="img"
        aria-label={canal === 'email' ? 'E-mail' : 'WhatsApp'}
        size={16}
        className="mt-0.5 shrink-0 text-slate-500"
      />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="min-w-0 font-medium break-words text-slate-900">{`${titulo} · ${nomeDaArea(area)}`}</span>
          <Selo tom={SITUACOES[situacao].tom}>{SITUACOES[situacao].rotulo}</Selo>
          <span className="text-xs text-slate-600 tabular-nums">{dataHoraBr(em)}</span>
        </p>
        {assunto && (
          <p title={assunto} className="truncate text-slate-700">
            {assunto}
          </p>
        )}
        <p className="flex flex-wrap gap-x-2 text-xs text-slate-600">
          <span className="min-w-0 break-words">{paraQuem(linha)}</span>
          {origem && (
            <LinkDeRota to={`/app/${origem.tela}`} className="font-medium text-marca-700 hover:underline">
              {origem.rotulo}
            </LinkDeRota>
          )}
        </p>
        {motivo && (
          <p
            title={detalhe}
            className={juntarClasses('text-xs', situacao === 'falha' ? 'text-red-700' : 'text-slate-700')}
          >
            {motivo}
          </p>
        )}
        {reserva && <p className="text-xs text-amber-800">{reserva}</p>}
      </div>
    </div>
  )
}
