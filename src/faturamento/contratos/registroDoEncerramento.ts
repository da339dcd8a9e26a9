import { agoraEmISO } from '@/data/calendario/fuso'
import type { ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Contrato } from '../tipos'
import type { EncerramentoDeContrato } from './contratoSituacao'

type Ato = Pick<EncerramentoDeContrato, 'tipo' | 'motivo' | 'dataEfeito' | 'postosQueFecham' | 'vigenciaFimEra'>

/** O que se diz do fim de um contrato, para entrar no mesmo commit que o que muda nele. */
export function registroDoEncerramento(
  { id, clienteId }: Pick<Contrato, 'id' | 'clienteId'>,
  ato: Ato,
  quem: Pick<Ator, 'uid' | 'nome'> | null,
): ItemDoLote {
  const por = { porUid: quem?.uid ?? '', porNome: quem?.nome ?? '' }
  return {
    name: 'contratos_encerramentos',
    id: novoDocumento('contratos_encerramentos').id,
    data: { contratoId: id, clienteId, ...ato, quando: agoraEmISO(), ...por },
    criar: true,
  }
}
