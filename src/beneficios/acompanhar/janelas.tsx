/*
 * Dialogs that gather what a movement of the order needs: payment method, sending, credit and the
 * adjustment of one line. Each keeps its fields in local state, rebuilds the movement on every
 * render and hands it to JanelaDoMovimento, which validates, calls tela.mover and closes on
 * success. The dialogs write nothing themselves; everything goes through tela.
 */
import { type ReactNode, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import type { FormaDePagamento } from '../operadoras/fornecedoras'
import { MINIMO_DO_MOTIVO } from '../pedidos/estados'
import { errosDoAjuste } from '../pedidos/linhas'
import { FORMAS_DE_PAGAMENTO, prazoDaOperadora } from '../pedidos/prazos'
import type { LinhaDoPedido } from '../pedidos/tipos'
import { errosDoCredito, errosDoEnvio } from '../pedidos/transicoes'
import { diasComprados, valorComprado } from '../pedidos/valorDaLinha'
import type { Movimento, PedidoNaTela } from './usePedidoNaTela'

export interface PropsDaJanela {
  tela: PedidoNaTela
  aoFechar: () => void
}

/**
 * movimento is the finished request, not a callback, so the caller must rebuild it from its
 * current state. cobrarErros returns true when there are errors that must stop the save; leaving
 * it out means there is nothing to check.
 */
interface PropsDoMovimento extends PropsDaJanela {
  titulo: string
  movimento: Movimento
  cobrarErros?: () => boolean
  children: ReactNode
}

/** Recusado, o movimento deixa a janela aberta com o que se digitou. */
function JanelaDoMovimento({ tela, aoFechar, titulo, movimento, cobrarErros, children }: PropsDoMovimento) {
  async function gravar() {
    // Checked before mover, so an invalid form never reaches the server and the dialog stays open
    // showing its errors.
    if (cobrarErros?.()) return
    if (await tela.mover(movimento)) aoFechar()
  }
  return (
    <Janela
      open
      title={titulo}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Gravar', fazendo: 'Gravando…', gravando: tela.ocupado, aoClicar: gravar }}
    >
      <div className="flex flex-col gap-3">{children}</div>
    </Janela>
  )
}

/**
 * Shared by the payment and the sending dialogs; only the first passes dica.
 */
const CampoDaForma = (campo: { valor: FormaDePagamento; mudar: (forma: FormaDePagamento) => void; dica?: string }) => (
  <CampoForm label="Forma de pagamento" hint={campo.dica}>
    <Selecao value={campo.valor} aoEscolher={valor => campo.mudar(valor)} opcoes={FORMAS_DE_PAGAMENTO} />
  </CampoForm>
)

/**
 * The hint is recomputed from the chosen forma, so the operator's deadline follows the selection
 * before anything is saved.
 */
export function JanelaDaForma(props: PropsDaJanela) {
  const { beneficio, operadora, formaPagamento } = props.tela.pedido
  const [forma, setForma] = useState(formaPagamento)
  return (
    <JanelaDoMovimento {...props} titulo="Como pagar à operadora" movimento={{ acao: 'editar-rascunho', forma }}>
      <CampoDaForma valor={forma} mudar={setForma} dica={prazoDaOperadora(beneficio, operadora, forma).texto} />
    </JanelaDoMovimento>
  )
}

export function JanelaDoEnvio(props: PropsDaJanela) {
  const { pedido } = props.tela
  // The initial values are read on the first render only: if tela.pedido changes while the dialog
  // is open, what the user typed is not overwritten.
  const [numeroOperadora, setNumero] = useState(pedido.envio?.numeroOperadora ?? '')
  const [formaPagamento, setForma] = useState(pedido.formaPagamento)
  const [vencimento, setVencimento] = useState(pedido.datas?.pagarAte ?? '')
  // The same object feeds both the validation and the movement, so what was checked is what gets
  // sent. A new field belongs here to be covered by both.
  const envio = { numeroOperadora, formaPagamento, vencimento }
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoEnvio(envio))
  return (
    <JanelaDoMovimento
      {...props}
      titulo="Marcar como enviado"
      movimento={{ acao: 'marcar-enviado', ...envio }}
      cobrarErros={cobrarErros}
    >
      <CampoForm label="Número do pedido na operadora" required error={erros.numeroOperadora}>
        <CampoTexto maxLength={80} value={numeroOperadora} aoMudar={setNumero} />
      </CampoForm>
      <CampoDaForma valor={formaPagamento} mudar={setForma} />
      <CampoForm label="Vencimento" required error={erros.vencimento} hint="Passa a ser o da conta a pagar.">
        <CampoData value={vencimento} aoMudar={setVencimento} />
      </CampoForm>
    </JanelaDoMovimento>
  )
}

/**
 * The chosen day is the whole movement: errosDoCredito checks the same value that
 * 'marcar-creditado' carries.
 */
export function JanelaDoCredito(props: PropsDaJanela) {
  const [dia, setDia] = useState(hoje)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoCredito(dia))
  return (
    <JanelaDoMovimento
      {...props}
      titulo="Marcar como creditado"
      movimento={{ acao: 'marcar-creditado', dia }}
      cobrarErros={cobrarErros}
    >
      <CampoForm label="Dia em que o crédito caiu" required error={erros.dia}>
        <CampoData value={dia} aoMudar={setDia} />
      </CampoForm>
    </JanelaDoMovimento>
  )
}

/**
 * linha is taken out of the props so that the rest, tela and aoFechar, can be spread into
 * JanelaDoMovimento.
 */
export function JanelaDoAjuste({ linha, ...props }: PropsDaJanela & { linha: LinhaDoPedido }) {
  const { funcionarioId, nome, dias, carregarCentavos } = linha
  // Starts from the days now being bought, which an earlier adjustment may have changed, while the
  // hint shows the calculated ones. Kept as text because the field may be blank or half typed.
  const [paraDias, setDias] = useState(String(diasComprados(linha)))
  const [paraCentavos, setCentavos] = useState(valorComprado(linha))
  const [justificativa, setJustificativa] = useState('')
  // VT is adjusted in days and any other benefit in centavos; both states exist, but just one is
  // sent.
  const emDias = props.tela.pedido.beneficio === 'VT'
  // ' 12 ' becomes 12, while '1,5', '-3' and a blank field become null. The pattern matters
  // because Number('') is 0, which would turn a blank field into a request for zero days.
  const para = emDias ? { paraDias: /^\d+$/.test(paraDias.trim()) ? Number(paraDias) : null } : { paraCentavos }
  // Shows the figures of linha itself, dias or carregarCentavos, and not the adjusted ones, so the
  // user knows which value undoes the adjustment.
  const dica = `Calculado: ${emDias ? dias : formatarCentavos(carregarCentavos)}. Voltar a ele desfaz o ajuste.`
  // Receives the same para that goes into the movement, so the unit checked always matches the one
  // sent. Its error comes back under the single key para, whether the field holds days or money.
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    errosDoAjuste(props.tela.pedido, { justificativa, ...para }),
  )
  return (
    <JanelaDoMovimento
      {...props}
      titulo={`Ajustar ${nome}`}
      movimento={{ acao: 'ajustar', funcionarioId, justificativa, ...para }}
      cobrarErros={cobrarErros}
    >
      <CampoForm label={emDias ? 'Dias a carregar' : 'Valor a carregar'} hint={dica} error={erros.para}>
        {emDias ? (
          <CampoTexto inputMode="numeric" value={paraDias} aoMudar={setDias} />
        ) : (
          <CampoDinheiro valueCents={paraCentavos} aoMudar={setCentavos} />
        )}
      </CampoForm>
      <CampoForm
        label="Justificativa"
        required
        error={erros.justificativa}
        hint={`Pelo menos ${MINIMO_DO_MOTIVO} letras: quem aprova lê.`}
      >
        <CaixaDeTexto maxLength={300} value={justificativa} aoMudar={setJustificativa} />
      </CampoForm>
    </JanelaDoMovimento>
  )
}
