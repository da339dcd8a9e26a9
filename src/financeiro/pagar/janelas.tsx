/*
 * Two dialogs act on one expense: one moves its planned payment day, the other undoes its
 * payments. Each hands an async function to a shared dialog; that function does the write and
 * returns the sentence that reports success. Postponing goes through the batch change with a batch
 * of one, the reversal through the expense action call. Both only read the expense they receive.
 */
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type Despesa, nomeDaDespesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { pagoDaDespesa } from '../saldoDaDespesa'
import { despesaAcao } from './chamadas'
import { mudarEmLote } from './mudarEmLote'
import { recusaDoEstorno } from './recusaDaBaixa'

export interface PropsDaJanelaDaDespesa {
  despesa: Despesa
  aoFechar: () => void
}

export function JanelaDeAdiar({ despesa, aoFechar }: PropsDaJanelaDaDespesa) {
  const [previstoPara, setPrevistoPara] = useState(despesa.previstoPara ?? '')

  // Each entry is false when the field is fine and a message when it is not, so `cobrarErros` can
  // tell whether to stop.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    previstoPara: !ehDiaIso(previstoPara) && 'Escolha a nova data.',
  }))

  async function adiar() {
    // Stops before the write and returns no success sentence.
    if (cobrarErros()) return
    // Only `previstoPara` is sent, which keeps the due date as the hint on the field promises.
    await mudarEmLote([{ id: despesa.id, campos: { previstoPara } }], 'Não consegui adiar.')
    return `${nomeDaDespesa(despesa)}: pagamento programado para ${diaBr(previstoPara)}.`
  }

  return (
    <JanelaDeAcao
      title="Adiar o pagamento"
      subtitulo={nomeDaDespesa(despesa)}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Adiar', oQueSeFazia: 'adiar', fazer: adiar }}
    >
      <CampoForm
        label="Pagar em"
        required
        error={erros.previstoPara}
        hint={`Muda só a previsão do caixa: o vencimento continua ${diaBr(vencimentoDaDespesa(despesa))}.`}
      >
        <CampoData value={previstoPara} aoMudar={setPrevistoPara} />
      </CampoForm>
    </JanelaDeAcao>
  )
}

const fraseDoEstorno = (erro: unknown) =>
  `Não consegui desfazer o pagamento. ${mensagemDeErro(erro, 'desfazer o pagamento')}`

export function JanelaDoEstorno({ despesa, aoFechar }: PropsDaJanelaDaDespesa) {
  const { fechadoAte } = useParametrosDP().config
  // The same figure appears in the summary and travels with the request, so the action carries the
  // total the person saw when confirming.
  const pagoVistoCentavos = pagoDaDespesa(despesa)
  async function estornar(motivo: string) {
    // A rejection leaves here before the success sentence; `fraseDoEstorno` words that failure.
    await despesaAcao({ acao: 'estornar', despesaId: despesa.id, motivo, pagoVistoCentavos })
    return 'Pagamento desfeito — a despesa voltou para pendente.'
  }

  return (
    <JanelaDeMotivo
      aberto
      titulo="Desfazer o pagamento?"
      resumo={`${nomeDaDespesa(despesa)}: saem todos os pagamentos (${formatarCentavos(pagoVistoCentavos)}), a marca do extrato e a aprovação.`}
      rotulo="Motivo do estorno"
      botao="Desfazer o pagamento"
      conferir={motivo => recusaDoEstorno(despesa, motivo, fechadoAte)}
      fraseDoErro={fraseDoEstorno}
      aoFechar={aoFechar}
      aoConfirmar={estornar}
    />
  )
}
