/*
 * Shows a confirmation window built from a request object and runs the request's action when the
 * user agrees. The main button stays disabled until the demanded reason and digits are in order.
 * While the action runs, it can report progress, which replaces the button's label. Success closes
 * the window; a failure leaves its message on screen with the typed text intact, ready for another
 * try.
 */
import { LoaderCircle } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { MINIMO_DO_MOTIVO } from '@/cadastro/esocial/situacoes'
import { soDigitos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import type { AoProgresso } from '../eventos/executarPedidos'

/**
 * Everything the window shows and does comes from here; pedeMotivo and pedeDigitar each add a
 * field and a condition to the button, and may be combined.
 */
export interface PedidoDeConfirmacao {
  titulo: string
  texto: ReactNode
  rotuloDoBotao: string
  perigosa?: boolean
  pedeMotivo?: boolean
  /** Só os dígitos são comparados. */
  pedeDigitar?: { rotulo: string; dica?: string; esperado: string }
  /** A mensagem do erro que lançar aparece na janela, que continua aberta. */
  aoConfirmar: (escrito: { motivo: string; digitado: string }, aoProgresso: AoProgresso) => Promise<unknown>
}

interface Props {
  pedido: PedidoDeConfirmacao | null
  aoFechar: () => void
}

/**
 * Removing Confirmacao when pedido is null discards the reason, the digits and the error, so the
 * next request starts blank. Pass null between two requests to get that.
 */
export const JanelaDeConfirmacao = ({ pedido, aoFechar }: Props) =>
  pedido ? <Confirmacao pedido={pedido} aoFechar={aoFechar} /> : null

function Confirmacao({ pedido, aoFechar }: Props & { pedido: PedidoDeConfirmacao }) {
  const { titulo, texto, rotuloDoBotao, perigosa, pedeMotivo, pedeDigitar } = pedido
  const [motivo, setMotivo] = useState('')
  const [digitado, setDigitado] = useState('')
  const [erro, setErro] = useState('')
  const { gravar, gravando: enviando } = useGravacao({
    // Anything thrown that is not an Error, or an Error with no message, gets the fixed sentence.
    frase: falha => (falha instanceof Error && falha.message) || 'Não foi possível concluir.',
    mostrarErro: setErro,
  })
  const [andamento, setAndamento] = useState('')

  // With esperado "12.345-6", typing "123456" is accepted because punctuation is ignored on both
  // sides. At least one digit is required, so an esperado without digits can never be confirmed by
  // leaving the field empty.
  const digitouCerto =
    !pedeDigitar || (!!soDigitos(digitado) && soDigitos(digitado) === soDigitos(pedeDigitar.esperado))
  // enviando blocks a second submission during the first. The reason is measured without outer
  // spaces, and the hint under the field writes its minimum by hand, so a change to
  // MINIMO_DO_MOTIVO has to be repeated there.
  const pronto = !enviando && digitouCerto && (!pedeMotivo || motivo.trim().length >= MINIMO_DO_MOTIVO)

  async function confirmar() {
    const feito = await gravar(async () => {
      // A single item shows no count: a total of 1 keeps the normal label, while 3 done out of 8
      // shows "3 de 8…".
      await pedido.aoConfirmar({ motivo: motivo.trim(), digitado: digitado.trim() }, (feitos, total) =>
        setAndamento(total > 1 ? `${feitos} de ${total}…` : ''),
      )
      return ''
    })
    // Cleared before the outcome is checked, so a retry after a failure does not start with the
    // old count on the button.
    setAndamento('')
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={titulo}
      aoFechar={aoFechar}
      sair="Voltar"
      principal={{
        rotulo: rotuloDoBotao,
        fazendo: andamento || rotuloDoBotao,
        gravando: enviando,
        disabled: !pronto,
        variante: perigosa ? 'perigo' : 'primario',
        icone: enviando && <LoaderCircle aria-hidden size={16} className="animate-spin" />,
        aoClicar: confirmar,
      }}
    >
      <div className="flex flex-col gap-4">
        <div className="flex flex-col gap-3 text-sm break-words whitespace-pre-line text-slate-700">{texto}</div>
        {pedeMotivo && (
          <CampoForm label="Motivo (fica registrado com o seu nome)" hint="Pelo menos 5 letras.">
            <CaixaDeTexto value={motivo} maxLength={500} aoMudar={setMotivo} />
          </CampoForm>
        )}
        {pedeDigitar && (
          <CampoForm label={pedeDigitar.rotulo} hint={pedeDigitar.dica}>
            <CampoTexto value={digitado} autoComplete="off" inputMode="numeric" aoMudar={setDigitado} />
          </CampoForm>
        )}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            <div className="max-h-48 overflow-y-auto whitespace-pre-line">{erro}</div>
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
