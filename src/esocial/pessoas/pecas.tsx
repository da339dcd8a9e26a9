/*
 * Small shared pieces for the person's screens: a column, a list of blocking notices, a list of
 * notes, and a form that asks for a reason before sending a request. Only the form has state, and
 * it leaves the busy flag and the running of the request to usePedido.
 */
import { type ReactNode, useState } from 'react'
import { MINIMO_DO_MOTIVO } from '@/cadastro/esocial/situacoes'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { usePedido } from './usePedido'

export const Coluna = ({ children }: { children?: ReactNode }) => (
  <div className="flex flex-col gap-3 text-sm text-slate-700">{children}</div>
)

/**
 * The text itself is the React key, here and in Notas, so the same sentence must not appear twice
 * in one list.
 */
export const Travas = ({ travas }: { travas: readonly string[] }) =>
  travas.map(trava => <Aviso key={trava}>{trava}</Aviso>)

export const Notas = ({ notas }: { notas: readonly string[] }) => (
  <ul className="flex list-disc flex-col gap-1 pl-5 text-slate-600">
    {notas.map(nota => (
      <li key={nota}>{nota}</li>
    ))}
  </ul>
)

interface PropsDoPedido {
  rotulo: string
  exemplo: string
  botao: string
  perigoso?: boolean
  /** Devolve a frase do aviso. */
  aoPedir: (motivo: string) => Promise<string>
}

export function PedidoComMotivo({ rotulo, exemplo, botao, perigoso, aoPedir }: PropsDoPedido) {
  const [motivo, setMotivo] = useState('')
  const { ocupado, pedir } = usePedido()
  const enviar = () =>
    pedir(async () => {
      // The trimmed reason is sent, and the field is emptied only after success: if the request
      // fails, the text stays for another try.
      const frase = await aoPedir(motivo.trim())
      setMotivo('')
      return frase
    })
  // The button measures the reason without outer spaces, so blanks alone never reach the minimum
  // length.
  return (
    <>
      <CampoForm label={rotulo}>
        <CampoTexto value={motivo} maxLength={500} placeholder={exemplo} aoMudar={setMotivo} />
      </CampoForm>
      <Botao
        className="self-start"
        variante={perigoso ? 'perigo' : 'primario'}
        disabled={ocupado || motivo.trim().length < MINIMO_DO_MOTIVO}
        onClick={enviar}
      >
        {ocupado ? 'Pedindo…' : botao}
      </Botao>
    </>
  )
}
