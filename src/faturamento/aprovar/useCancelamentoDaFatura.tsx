/*
 * Takes a fatura from the click on cancel or delete to its outcome. The hook first reads the notes
 * of the fatura and asks recusaDoCancelamento whether something stands in the way; a refusal
 * becomes a toast, and otherwise the fatura is kept in state and the dialog appears. When the
 * reason is confirmed, the dialog either acts at once or files an approval request, depending on
 * precisaDeAprovacao. Cancelling and deleting share this path and differ by the exclusao flag.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { acaoDaFatura } from '../fatura/acaoDaFatura'
import { brutoDaFatura, creditoDaFatura, recebidoDaFatura } from '../fatura/dinheiroDaFatura'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { useTravas } from '../fechamento/useTravas'
import type { Fatura } from '../tipos'
import { precisaDeAprovacao, recusaDoMotivo } from './alcadaDoFaturamento'
import { pedirAprovacaoDoFaturamento } from './pedidos'
import { pedidoDeCancelamento, recusaDoPedidoRepetido } from './pedidosDaFatura'
import { recusaDoCancelamento } from './recusaDoCancelamento'

interface Alvo {
  fatura: Fatura
  exclusao: boolean
}

/**
 * The keys are the same words sent as acao to acaoDaFatura, so one value picks both the texts and
 * the operation.
 */
const TEXTOS = {
  cancelar: {
    verbo: 'Cancelar',
    oQue: 'o cancelamento',
    efeito: 'Ela sai do "a receber" e continua na lista, como cancelada.',
  },
  excluir: {
    verbo: 'Excluir',
    oQue: 'a exclusão',
    efeito: 'Ela sai de todas as contas e fica em Financeiro → Lançamentos excluídos.',
  },
}

function JanelaDoCancelamento({ fatura, exclusao, aoFechar }: Alvo & { aoFechar: () => void }) {
  const { alcadaBruta, quem, pedidos } = useControlesDoFaturamento()
  // Undefined until the client is read: the summary then says "Cliente", and a request made at
  // that moment carries no client name.
  const cliente = useDoc('clientes', fatura.clienteId).data?.nome
  const acao = exclusao ? 'excluir' : 'cancelar'
  const { verbo, oQue, efeito } = TEXTOS[acao]
  // Both operations are weighed as 'cancelar-fatura', so deleting can't be used to get round the
  // limit set for cancelling.
  const { precisa } = precisaDeAprovacao('cancelar-fatura', fatura, alcadaBruta)
  const recebido = recebidoDaFatura(fatura)
  const abatido = creditoDaFatura(fatura)

  async function pedirCancelamentoDaFatura(motivo: string) {
    const pedido = pedidoDeCancelamento(fatura, motivo, exclusao, cliente)
    // Compared with the requests already loaded on this screen. The refusal is thrown, not
    // returned, because a returned string is the success message.
    const repetido = recusaDoPedidoRepetido(pedido, pedidos)
    if (repetido) throw new Error(repetido)
    await pedirAprovacaoDoFaturamento(pedido, quem)
    return 'Pedido enviado: a fatura continua como está até outra pessoa aprovar (fila "Aguardando aprovação" no Faturamento).'
  }

  // Both branches resolve to the sentence shown on success. The direct one also sends the received
  // amount this dialog displayed: with R$ 200,00 received, recebidoVistoCentavos is 20000, the
  // same figure the user read in the warning.
  const confirmar = async (motivo: string) =>
    precisa
      ? pedirCancelamentoDaFatura(motivo)
      : (await acaoDaFatura({ acao, faturaId: fatura.id, motivo, recebidoVistoCentavos: recebido })).texto

  return (
    <JanelaDeMotivo
      aberto
      titulo={`${verbo} a fatura ${fatura.numero || 'prevista'}?`}
      rotulo="Motivo"
      dica="Fica no histórico da fatura, com o seu nome."
      botao={precisa ? 'Pedir aprovação' : `${verbo} a fatura`}
      conferir={recusaDoMotivo}
      oQueSeFazia={precisa ? 'o pedido de aprovação' : oQue}
      fraseDoErro={mensagemDeErroDaFatura}
      aoFechar={aoFechar}
      aoConfirmar={confirmar}
      resumo={
        <>
          <p>
            <strong className="font-semibold text-slate-900">{cliente ?? 'Cliente'}</strong> —{' '}
            {fatura.descricao || 'fatura'}, {formatarCentavos(brutoDaFatura(fatura))}. {efeito}
          </p>
          {recebido > 0 && (
            <Aviso>
              Os {formatarCentavos(recebido)} já recebidos por ela saem dos totais.
              {fatura.conciliacao &&
                ' A linha do extrato que os trouxe fica sem fatura: diga em Financeiro → Conciliação bancária o que é esse dinheiro.'}
            </Aviso>
          )}
          {abatido > 0 && (
            <Aviso>
              Os {formatarCentavos(abatido)} de nota de crédito saem com ela: se a emitir de novo, lance-os na outra.
            </Aviso>
          )}
          {precisa && <Aviso gravidade="info">Passa da alçada do faturamento: outra pessoa precisa aprovar.</Aviso>}
        </>
      }
    />
  )
}

/** Confere antes de abrir a janela; quem usa desenha `janela`. */
export function useCancelamentoDaFatura() {
  const notificar = useToast()
  const travas = useTravas()
  // Null means no dialog. Closing sets it back to null and unmounts the dialog, so the next fatura
  // starts with a fresh one.
  const [alvo, setAlvo] = useState<Alvo | null>(null)

  // Called once per operation below, giving two handlers that take just the fatura. A failed read
  // of the notes counts as an empty list, so the dialog can still open.
  const preparar = (exclusao: boolean) => async (fatura: Fatura) => {
    // Se a leitura falhar, o servidor ainda confere as notas ao gravar.
    const notas = await lerUmaVez('notas_fiscais', onde('faturaId', '==', fatura.id)).catch(() => [])
    // travas comes from the hook and notas from the read just made, so the refusal weighs the
    // notes as they stand at the click.
    const recusa = recusaDoCancelamento(fatura, exclusao, { ...travas, notas })
    if (recusa) notificar(recusa, 'error')
    else setAlvo({ fatura, exclusao })
  }

  return {
    prepararCancelamentoDaFatura: preparar(false),
    prepararExclusaoDaFatura: preparar(true),
    janela: alvo && <JanelaDoCancelamento {...alvo} aoFechar={() => setAlvo(null)} />,
  }
}
