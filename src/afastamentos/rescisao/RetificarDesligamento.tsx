/*
 * Offers the two buttons that end a rectification: go back, or generate a corrected S-2299 as a
 * draft. The term on screen is frozen with its input and the time, sent to the server action, and
 * the parent is told to leave rectifying mode once that succeeds.
 */
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { termoDeRescisaoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import { usePedido } from '@/esocial/pessoas/usePedido'
import { PAGAMENTO_INVALIDO } from '@/folha/rescisao/rescisaoConfirmada'
import type { PropsDeConfirmar } from './ConfirmarDesligamento'

type Props = Pick<PropsDeConfirmar, 'func' | 'entrada' | 'termo' | 'bloqueio'> & { aoRetificar: () => void }

export function RetificarDesligamento({ func, entrada, termo, bloqueio, aoRetificar }: Props) {
  const avisar = useToast()
  const { ocupado, pedir } = usePedido()

  function retificar() {
    const { pagamentoEm } = entrada
    const origem = termoDeRescisaoCongelado(termo, entrada, agoraEmISO(), { pagamentoEm })
    // Nothing is sent while there is a block or the term could not be frozen. The block's own
    // message wins; without one, the missing result is reported as an invalid payment date.
    if (bloqueio || !origem) return avisar(bloqueio ?? PAGAMENTO_INVALIDO, 'error')
    void pedir(async () => {
      await pedirAoEsocial<typeof import('./servidor/retificarDesligamento.acao')>({
        acao: 'retificarDesligamento',
        funcionarioId: func.id,
        origem,
        pagamentoEm,
      })
      // Runs only after the awaited request, so a failure leaves the person on the form with the
      // choices intact.
      aoRetificar()
      return 'Retificação gerada como rascunho na Central do eSocial. Aprove em Pede ação para enviar.'
    })
  }

  return (
    <>
      <p className="order-first basis-full text-xs text-slate-600">
        Este termo só corrige o que foi ao governo. A conta a pagar não muda: a diferença se acerta com a pessoa à
        parte.
      </p>
      <Botao variante="secundario" disabled={ocupado} onClick={aoRetificar}>
        Voltar
      </Botao>
      <Botao disabled={ocupado} onClick={retificar}>
        Gerar a retificação (S-2299)
      </Botao>
    </>
  )
}
