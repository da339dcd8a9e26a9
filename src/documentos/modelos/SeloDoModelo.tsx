/*
 * Shows a model's situation as a badge; the Record type makes a situation without a tone fail to
 * compile.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { SITUACOES_DO_MODELO, type SituacaoDoModelo } from './modelo'

const TOM: Record<SituacaoDoModelo, Tom> = { rascunho: 'atencao', publicado: 'ok', arquivado: 'neutro' }

export const SeloDoModelo = ({ situacao }: { situacao: SituacaoDoModelo }) => (
  <Selo tom={TOM[situacao]}>{SITUACOES_DO_MODELO[situacao]}</Selo>
)
