import { agoraEmISO } from '@/data/calendario/fuso'
import type { ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Contrato } from '../tipos'
import type { EncerramentoDeContrato } from './contratoSituacao'

type Ato = Pick<EncerramentoDeContrato, 'tipo' | 'motivo' | 'dataEfeito' | 'postosQueFecham'>

/** O que se diz do fim de um contrato, para entrar no mesmo commit que o que muda nele; `era` é o que está guardado. */
export function registroDoEncerramento(
  { id, clienteId }: Pick<Contrato, 'id' | 'clienteId'>,
  ato: Ato,
  quem: Pick<Ator, 'uid' | 'nome'> | null,
  era: Pick<Contrato, 'status' | 'vigenciaFim'> | null,
): ItemDoLote {
  const por = { porUid: quem?.uid ?? '', porNome: quem?.nome ?? '' }
  const contratoEra = { status: era?.status ?? 'Ativo', vigenciaFim: era?.vigenciaFim ?? '' }
  return {
    name: 'contratos_encerramentos',
    id: novoDocumento('contratos_encerramentos').id,
    data: {
      contratoId: id,
      clienteId,
      ...ato,
      ...(ato.tipo === 'concluido' && { contratoEra }),
      quando: agoraEmISO(),
      ...por,
    },
    criar: true,
  }
}
