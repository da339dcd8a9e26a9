/*
 * A window that asks for a written reason, checks it and hands it to the caller. Typed text, error
 * and busy state live in an inner component that is mounted while the window is open; closing
 * after success is up to the caller.
 */
import { type ReactNode, useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  aberto: boolean
  titulo: string
  resumo?: ReactNode
  rotulo: string
  dica?: string
  botao: string
  perigo?: boolean
  /**
   * Returns the sentence that refuses the text, or null when it will do.
   */
  conferir: (texto: string) => string | null
  onFechar: () => void
  /** Responde a falha, que fica na janela; quem a fecha, quando dá certo, é quem chamou. */
  onConfirmar: (motivo: string) => Promise<string | null>
}

/**
 * Unmounting on close throws the state away, so each opening starts with an empty field and no old
 * error.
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
  onFechar,
  onConfirmar,
}: Omit<Props, 'aberto'>) {
  const [texto, setTexto] = useState('')
  const [erro, setErro] = useState<string | null>(null)
  const [ocupado, setOcupado] = useState(false)

  async function confirmar() {
    setOcupado(true)
    try {
      // The local check comes first, and a refusal there spares the call. `conferir` gets the text
      // as typed; the caller gets it trimmed.
      const falha = conferir(texto) || (await onConfirmar(texto.trim()))
      setErro(falha)
      // After a failure the text stays, ready for another try.
      if (!falha) setTexto('')
    } finally {
      // In `finally`, so the button is freed even when `onConfirmar` rejects.
      setOcupado(false)
    }
  }

  return (
    <Janela
      open
      title={titulo}
      onClose={onFechar}
      footer={
        <>
          <BotaoCancelar>Voltar</BotaoCancelar>
          <Botao variante={perigo ? 'perigo' : 'primario'} disabled={ocupado} onClick={confirmar}>
            {botao}
          </Botao>
        </>
      }
    >
      <div className="flex flex-col gap-4 text-sm text-slate-700">
        {resumo}
        <CampoForm label={rotulo} required hint={dica} error={erro}>
          <CaixaDeTexto
            autoFocus
            maxLength={2000}
            value={texto}
            aoMudar={texto => {
              setTexto(texto)
              setErro(null)
            }}
          />
        </CampoForm>
      </div>
    </Janela>
  )
}
