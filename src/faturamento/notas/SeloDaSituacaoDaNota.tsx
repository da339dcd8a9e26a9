/*
 * Turns the situation of a note into a coloured badge, with a second badge when the note was
 * simulated or issued in homologation.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import type { NotaFiscalServico } from '../tipos'
import { ROTULO_DA_SITUACAO } from './situacaoDaNota'
import type { QuemNegou, SituacaoDaNota } from './tipos'

/**
 * Being a Record, this needs a tone for each situation: a new one in SituacaoDaNota does not
 * compile until it gets its own.
 */
const TOM: Record<SituacaoDaNota, Tom> = {
  na_fila: 'aCaminho',
  processando: 'aCaminho',
  erro_transitorio: 'atencao',
  autorizada: 'ok',
  rejeitada: 'grave',
  cancelamento_solicitado: 'aCaminho',
  em_analise_fiscal: 'atencao',
  cancelamento_indeferido: 'info',
  cancelada: 'neutro',
  substituida: 'neutro',
}

const NEGADO: Record<QuemNegou, string> = {
  sefin: 'Cancelamento recusado pela Sefin',
  prefeitura: 'Cancelamento negado pela prefeitura',
}

type Props = Pick<NotaFiscalServico, 'situacao' | 'simulada' | 'ambiente' | 'negadoPor'>

/**
 * A denied cancellation names who denied it, and falls back to the general label when negadoPor is
 * empty. Simulated wins over homologation, so a note that is both gets only the "simulada" badge.
 */
export const SeloDaSituacaoDaNota = ({ situacao, simulada, ambiente, negadoPor }: Props) => (
  <span className="inline-flex flex-wrap items-center gap-1">
    <Selo tom={TOM[situacao]} quebra>
      {(situacao === 'cancelamento_indeferido' && negadoPor && NEGADO[negadoPor]) || ROTULO_DA_SITUACAO[situacao]}
    </Selo>
    {simulada && (
      <Selo semPonto title="Provedor de teste: nada foi à prefeitura">
        simulada
      </Selo>
    )}
    {!simulada && ambiente === 'homologacao' && (
      <Selo semPonto title="Emitida em HOMOLOGAÇÃO: sem valor fiscal, não vai ao cliente">
        teste (homologação)
      </Selo>
    )}
  </span>
)
