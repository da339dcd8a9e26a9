import type { Envelope } from '@/assinaturas/tipos'
import type { CartaDeApresentacao } from '../tipos'

type Fim = NonNullable<CartaDeApresentacao['assinatura']>['fim']

/** Numa ciência, a recusa de uma pessoa não acaba o documento; a carta é que já não serve. */
export function fimDoEnvio({ canceladoEm, situacao, signatarios = [] }: Envelope): Fim {
  if (canceladoEm || situacao === 'cancelado') return 'cancelada'
  return signatarios.some(({ resposta }) => resposta === 'recusou') ? 'recusada' : null
}
