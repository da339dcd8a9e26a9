/*
 * Turns a fuel record and its reimbursement request into a coloured badge with an optional line
 * below. situacaoDoReembolso decides the state and texts; this code only picks the tone.
 */
import { diaBr } from '@/data/calendario/textos'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { Abastecimento } from '../tipos'
import { type EstadoDoReembolso, situacaoDoReembolso } from './abastecimento'

const TONS: Readonly<Record<EstadoDoReembolso, Tom>> = {
  'nao-se-aplica': 'neutro',
  'sem-lancamento': 'atencao',
  recusado: 'grave',
  cancelado: 'neutro',
  'aguardando-aprovacao': 'atencao',
  'a-pagar': 'info',
  reembolsado: 'ok',
}

/** Quem pagou e, do próprio bolso, onde está o reembolso. */
export function SeloDoReembolso({ abastecimento }: { abastecimento: Abastecimento }) {
  const { estado, texto, motivo, pagoEm, deOnde } = situacaoDoReembolso(abastecimento, abastecimento.pedidoDeReembolso)
  // A reason replaces the payment details entirely. Without one, the date and origin are joined by
  // " · ", and an absent part leaves no stray separator.
  const apoio = motivo ?? [pagoEm && `em ${diaBr(pagoEm)}`, deOnde].filter(Boolean).join(' · ')
  return (
    <span className="flex flex-col items-start gap-0.5">
      <Selo tom={TONS[estado]} quebra>
        {texto}
      </Selo>
      {apoio && <span className="text-xs text-slate-600">{apoio}</span>}
    </span>
  )
}
