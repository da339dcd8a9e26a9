/*
 * Asks for a written reason before an action and runs the action with it. Confirming passes
 * through cobrarErros first and then gravar, and only a truthy result from gravar reaches
 * aoFechar, so a failed attempt leaves the window open with the text still in it. The validation
 * message and the failure text share the error slot of the single field.
 */
import { type ReactNode, useState } from 'react'
import { useGravacao } from '../avisos/useGravacao'
import { CampoForm } from '../formulario/CampoForm'
import { CaixaDeTexto } from '../formulario/CampoTexto'
import { useErrosDoFormulario } from '../formulario/useErrosDoFormulario'
import { Janela } from './Janela'

interface Props {
  aberto: boolean
  titulo: string
  resumo?: ReactNode
  rotulo: string
  dica?: string
  botao: string
  perigo?: boolean
  /**
   * Returns the message to show under the field, or null to accept the text.
   */
  conferir: (texto: string) => string | null
  oQueSeFazia?: string
  fraseDoErro?: (erro: unknown, oQueSeFazia: string) => string
  aoFechar: () => void
  /** Responde o aviso do que foi feito, e a janela se fecha; o que lançar fica escrito nela. */
  aoConfirmar: (motivo: string) => Promise<string>
}

/**
 * Closing unmounts the inner component, which drops texto and falha, so the next opening starts
 * from an empty field.
 */
export const JanelaDeMotivo = ({ aberto, ...resto }: Props) => (aberto ? <JanelaAberta {...resto} /> : null)

function JanelaAberta({
  titulo,
  resumo,
  rotulo,
  dica,
  botao,
  perigo = true,
  conferir,
  oQueSeFazia,
  fraseDoErro,
  aoFechar,
  aoConfirmar,
}: Omit<Props, 'aberto'>) {
  const [texto, setTexto] = useState('')
  const [falha, setFalha] = useState('')
  const { gravar, gravando } = useGravacao({ frase: fraseDoErro, mostrarErro: setFalha })
  // conferir sees the raw text while aoConfirmar gets it trimmed: "  ok " is checked with its
  // spaces and sent as "ok". Rejecting a reason made only of blanks is therefore up to conferir.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ motivo: conferir(texto) }))

  async function confirmar() {
    if (cobrarErros()) return
    if (await gravar(() => aoConfirmar(texto.trim()), oQueSeFazia)) aoFechar()
  }

  return (
    <Janela
      open
      title={titulo}
      aoFechar={aoFechar}
      sair="Voltar"
      principal={{
        rotulo: botao,
        fazendo: 'Gravando…',
        gravando,
        variante: perigo ? 'perigo' : 'primario',
        aoClicar: confirmar,
      }}
    >
      <div className="flex flex-col gap-4 text-sm text-slate-700">
        {resumo && (
          <div data-descreve-a-janela className="contents">
            {resumo}
          </div>
        )}
        <CampoForm label={rotulo} required hint={dica} error={erros.motivo || falha}>
          <CaixaDeTexto
            autoFocus
            maxLength={2000}
            value={texto}
            aoMudar={texto => {
              setTexto(texto)
              // Without this, the failure of the last attempt would stay beside a text that has
              // since changed.
              setFalha('')
            }}
          />
        </CampoForm>
      </div>
    </Janela>
  )
}
