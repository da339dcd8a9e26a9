/*
 * Shows an invoice's situation as a coloured badge, with the days late when it is overdue and a
 * question mark when its status is not recognised.
 */
import type { Dia } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { Fatura } from '../tipos'
import { lerSituacaoDaFatura, ROTULOS_DA_SITUACAO, type SituacaoMostrada, situacaoMostrada } from './situacaoDaFatura'

/**
 * The Record type demands a tone for each situation, so a new one does not compile until it gets
 * its own.
 */
export const TONS_DA_SITUACAO: Readonly<Record<SituacaoMostrada, Tom>> = {
  prevista: 'neutro',
  emitida: 'aCaminho',
  parcial: 'info',
  paga: 'ok',
  cancelada: 'neutro',
  vencida: 'grave',
  contestada: 'atencao',
}

/**
 * An overdue invoice with `diasAtraso` 3 gets " há 3 dias" after its label. An unknown status
 * still gets a label, and the tooltip quotes the raw value.
 */
export function SeloDaFatura({ fatura, hoje }: { fatura: Fatura; hoje: Dia }) {
  const { diasAtraso, statusConhecido } = lerSituacaoDaFatura(fatura, hoje)
  const situacao = situacaoMostrada(fatura, hoje)
  const rotulo = ROTULOS_DA_SITUACAO[situacao]
  return (
    <Selo
      tom={TONS_DA_SITUACAO[situacao]}
      title={statusConhecido ? undefined : `Status "${fatura.status ?? ''}" desconhecido: conta como em aberto.`}
    >
      {situacao === 'cancelada' ? <s>{rotulo}</s> : rotulo}
      {situacao === 'vencida' && ` há ${pluralizar(diasAtraso, 'dia', 'dias')}`}
      {!statusConhecido && ' ?'}
    </Selo>
  )
}
