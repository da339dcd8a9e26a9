/*
 * Draws the button that sums up one operator: name, readiness, date of the accepted test and how
 * much it is used. It keeps no state; whether it is open and what a press does come from the
 * parent.
 */
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { EstadoDaOperadora, UsoDaOperadora } from '../estadoDaOperadora'
import { OPERADORAS } from '../operadoras'
import type { CodigoDaOperadora } from '../tipos'

/**
 * Record demands a tone for each state, so a new state fails type checking until it gets one here.
 */
const TONS: Record<EstadoDaOperadora['estado'], Tom> = {
  falta: 'grave',
  'nao-usada': 'neutro',
  pronta: 'ok',
  confirmar: 'atencao',
}

/**
 * A zero count is falsy and drops out: 12 people and 0 orders show just the people, and 0 of both
 * falls through to the fixed sentence.
 */
const textoDoUso = ({ pessoas, pedidos }: UsoDaOperadora): string =>
  [
    pessoas && quantidadeComNome(pessoas, 'pessoa', 'pessoas'),
    pedidos && quantidadeComNome(pedidos, 'pedido', 'pedidos'),
  ]
    .filter(Boolean)
    .join(' · ') || 'Ninguém usa ainda'

interface Props {
  layout: CodigoDaOperadora
  estado: EstadoDaOperadora
  aberto: boolean
  mudou: boolean
  aoApertar: () => void
}

export function CartaoDaOperadora({
  layout,
  estado: { estado, rotulo, faltas, homologadoEm, uso },
  aberto,
  mudou,
  aoApertar,
}: Props) {
  const { nome, resumo, canal } = OPERADORAS[layout]
  // The missing items become the badge's tooltip, one per line; with none, undefined removes the
  // attribute. A null usage hides its line altogether, which differs from a usage of zero.
  return (
    <button
      type="button"
      title={canal}
      aria-expanded={aberto}
      onClick={aoApertar}
      className="flex flex-col items-start gap-1 rounded-lg border border-slate-200 p-3 text-left text-xs text-slate-600 transition-colors enabled:hover:border-marca-400 aria-expanded:border-marca-600 aria-expanded:bg-marca-50"
    >
      <span className="flex w-full flex-wrap items-center justify-between gap-x-2 text-sm font-semibold text-slate-900">
        {nome} {mudou && <Selo tom="info">Não salvo</Selo>}
      </span>
      {resumo}
      <Selo quebra tom={TONS[estado]} title={faltas.map(({ texto }) => texto).join('\n') || undefined}>
        {rotulo}
      </Selo>
      {estado === 'pronta' && <span>teste aceito em {diaBr(homologadoEm)}</span>}
      {uso && <span>{textoDoUso(uso)}</span>}
    </button>
  )
}
