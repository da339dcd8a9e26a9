/*
 * Draws a Faixa as one wide link: the tone picks the background, the support line appears when it
 * has text, and the strip pulses when asked to.
 */
import { ChevronRight } from 'lucide-react'
import { Link } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import type { Faixa, TomDaFaixa } from './faixas'

/** Cores fixas: o que elas dizem não muda com o tema da empresa. */
const CORES: Readonly<Record<TomDaFaixa, string>> = {
  andamento: 'bg-[#4338ca]',
  atencao: 'bg-[#b45309]',
  feito: 'bg-[#047857]',
  problema: 'bg-[#b91c1c]',
  neutro: 'bg-[#475569]',
}

/**
 * CORES is a Record over TomDaFaixa, so a new tone does not compile until it is given a colour
 * there.
 */
export const FaixaDoCampo = ({ faixa, para }: { faixa: Faixa; para: string }) => (
  <Link
    to={para}
    className={juntarClasses(
      'flex min-h-16 items-center gap-3 rounded-lg px-4 py-3 text-[#ffffff]',
      CORES[faixa.tom],
      faixa.pulsa && 'animate-pulse',
    )}
  >
    <span className="min-w-0 flex-1">
      <span className="block text-base font-semibold text-balance">{faixa.titulo}</span>
      {faixa.apoio && <span className="block text-sm">{faixa.apoio}</span>}
    </span>
    <ChevronRight aria-hidden size={20} className="shrink-0" />
  </Link>
)
