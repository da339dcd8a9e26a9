/*
 * Asks the server to measure the operation again, allowing the call ten minutes (10 × 60,000 ms),
 * and gives the screen a trigger and a busy flag.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useGravacao } from '@/data/ui/avisos/useGravacao'

const medirOperacaoAgora = noServidor<typeof import('./servidor/medirOperacaoAgora.funcao')>('medirOperacaoAgora', {
  prazoMs: 10 * 60_000,
})

/** O "Atualizar agora" dos números medidos. */
export function useMedirAgora() {
  const { gravar, gravando } = useGravacao()
  const atualizar = () =>
    gravar(async () => {
      await medirOperacaoAgora({})
      return 'Números atualizados.'
    }, 'medir a operação')
  return { atualizar, atualizando: gravando }
}
