/*
 * Draws one tax regime as a button with its monthly total, the sum behind its rate, an explanation
 * and, if there is one, the impediment. The parent decides which card is chosen and whether the
 * choice is locked; the card only reports a click. An impediment changes the look and adds the
 * reason, but does not disable the button.
 */
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import type { RegimeComparado } from '@/faturamento/tributos/tributosDoRegime'

/** Onde o cartão travado diz quem mantém o regime. */
export const ID_DO_SELO_DOS_TRIBUTOS = 'selo-tributos-proposta'

/**
 * Uses the Brazilian comma and at most two decimals: 8.5 becomes '8,5%' and 5 becomes '5%'.
 */
const emPct = (pct: number): string => `${pct.toLocaleString('pt-BR', { maximumFractionDigits: 2 })}%`

/**
 * Parts of 5 and 0.65 labelled A and B, with a total of 5.65, read 'A 5% · B 0,65% = 5,65%'. When
 * rates vary by function, each function's total is listed and no overall sum is given. With no
 * parts the line is empty.
 */
function conta({ porFuncao, parcelas, totalPct }: RegimeComparado): string {
  if (porFuncao) return porFuncao.map(funcao => `${emPct(funcao.totalPct)} ${funcao.rotulo}`).join(' · ')
  if (!parcelas.length) return ''
  return `${parcelas.map(({ rotulo, pct }) => `${rotulo} ${emPct(pct)}`).join(' · ')} = ${emPct(totalPct)}`
}

interface Props {
  regime: RegimeComparado
  /** O valor do mês neste regime; nulo enquanto falta o preço de alguma coisa. */
  totalCentavos: number | null
  escolhido: boolean
  /**
   * Locking disables the cards that are not chosen. The chosen one stays enabled, so it can still
   * take focus, but its click does nothing; both point to the seal that explains the lock.
   */
  travado: boolean
  aoEscolher: () => void
}

export function CartaoDeRegime({ regime, totalCentavos, escolhido, travado, aoEscolher }: Props) {
  const { rotulo, explicacao, impedimento } = regime
  return (
    <button
      type="button"
      aria-pressed={escolhido}
      disabled={travado && !escolhido}
      aria-describedby={travado ? ID_DO_SELO_DOS_TRIBUTOS : undefined}
      onClick={() => !travado && aoEscolher()}
      className={juntarClasses(
        'flex flex-col gap-1 rounded-lg border p-3 text-left text-sm transition-colors disabled:cursor-not-allowed disabled:opacity-60',
        escolhido ? 'border-marca-600 bg-marca-50' : 'border-slate-200 enabled:hover:bg-slate-50',
        impedimento && !escolhido && 'border-red-200 bg-red-50',
      )}
    >
      <span className="font-medium text-slate-900">{rotulo}</span>
      <span className="text-base font-semibold text-slate-900 tabular-nums">
        {totalCentavos === null ? '—' : formatarCentavos(totalCentavos)}
      </span>
      <span className="text-xs text-slate-700">{conta(regime)}</span>
      <span className="text-xs text-slate-600">{explicacao}</span>
      {impedimento && (
        <span className="flex items-start gap-1.5 text-xs text-red-800">
          <IconeDeGravidade gravidade="impede" />
          {impedimento}
        </span>
      )}
    </button>
  )
}
