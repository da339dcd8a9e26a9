/*
 * Draws a correction as one large button, with its item, its details, its situation and its
 * deadline. The situation is worked out from the correction and today's date at each render, and
 * it decides the icon, the colours, the label and the deadline text. The card changes nothing
 * itself: a click only calls the function it was given.
 */
import { CircleCheck, Clock } from 'lucide-react'
import { diasEntre } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { type AcaoDoChecklist, localDaAcao, ROTULOS_DA_ACAO, type SituacaoDaAcao, situacaoDaAcao } from '../acoes'

/**
 * Being a full record, it makes the type check fail if a new situation is added without a tone.
 */
const TOM_DA_ACAO: Record<SituacaoDaAcao, Tom> = {
  aberta: 'atencao',
  atrasada: 'grave',
  resolvida: 'ok',
  cancelada: 'neutro',
}

/** "até 14/09", ou "2 dias de atraso"; só enquanto a correção espera. */
function prazoDaAcao(acao: AcaoDoChecklist): string {
  const dia = hoje()
  const situacao = situacaoDaAcao(acao, dia)
  if (situacao === 'atrasada') {
    // With a deadline of 28/09 and today 30/09 this gives "2 dias de atraso"; one day drops the
    // plural. If the difference cannot be calculated, it counts as 0.
    const dias = diasEntre(acao.prazo, dia) ?? 0
    return `${dias} dia${dias === 1 ? '' : 's'} de atraso`
  }
  // An open correction without a deadline gives empty text, as do resolved and cancelled ones.
  return situacao === 'aberta' && acao.prazo ? `até ${diaEMes(acao.prazo)}` : ''
}

interface Props {
  acao: AcaoDoChecklist
  comResponsavel?: boolean
  aoAbrir: () => void
}

export function CartaoDaAcao({ acao, comResponsavel, aoAbrir }: Props) {
  const situacao = situacaoDaAcao(acao, hoje())
  // The clock also serves cancelled corrections; only resolved ones get the check mark.
  const Icone = situacao === 'resolvida' ? CircleCheck : Clock
  // Empty parts are filtered out before joining, so no separator is left hanging. Without
  // comResponsavel the last part is falsy and disappears; with it, a correction nobody holds says
  // "sem responsável".
  const detalhes = [
    localDaAcao(acao),
    acao.checklistNome,
    diaBr(acao.data),
    comResponsavel && (acao.responsavelNome || 'sem responsável'),
  ]
  return (
    <button
      type="button"
      onClick={aoAbrir}
      className={juntarClasses(
        'cartao flex w-full items-start gap-3 text-left hover:bg-slate-50',
        situacao === 'atrasada' && 'border-red-400',
      )}
    >
      <Icone
        aria-hidden
        size={20}
        className={juntarClasses(
          'mt-0.5 shrink-0',
          situacao === 'resolvida' ? 'text-emerald-700' : situacao === 'atrasada' ? 'text-red-700' : 'text-amber-700',
        )}
      />
      <span className="min-w-0 flex-1">
        <span className="block font-medium text-slate-900">
          {acao.critico && <Selo tom="grave">Crítico</Selo>} {acao.itemNome}
        </span>
        <span className="block text-sm text-slate-600">{detalhes.filter(Boolean).join(' · ')}</span>
      </span>
      <span className="flex shrink-0 flex-col items-end gap-1 text-xs text-slate-600">
        <Selo tom={TOM_DA_ACAO[situacao]}>{ROTULOS_DA_ACAO[situacao]}</Selo>
        {prazoDaAcao(acao)}
      </span>
    </button>
  )
}
