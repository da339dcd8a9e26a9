/*
 * Collects the name and e-mail of an observer, someone who receives the final document without
 * signing it. Both fields are required: the name needs 3 characters after trimming and the e-mail
 * must be valid. Both go trimmed to aoConfirmar.
 */
import { useState } from 'react'
import { emailValido } from '@/data/texto/email'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { MAXIMO_DO_NOME } from '../../envelope/constantes'
import { JanelaDoDocumento, type PropsDaJanela } from './JanelaDoDocumento'

export function JanelaDoObservador({
  aoConfirmar,
  ...janela
}: PropsDaJanela & { aoConfirmar: (nome: string, email: string) => void }) {
  const [nome, setNome] = useState('')
  const [email, setEmail] = useState('')
  // Shared by the button and the message. An empty e-mail keeps the button disabled but shows no
  // error, so the window does not open complaining.
  const valido = emailValido(email)
  return (
    <JanelaDoDocumento
      {...janela}
      titulo="Incluir observador"
      rotulo="Incluir"
      fazendo="Incluindo…"
      vale={nome.trim().length >= 3 && valido}
      aoConfirmar={() => aoConfirmar(nome.trim(), email.trim())}
    >
      <p>O observador não assina: recebe por e-mail a cópia do documento final quando todos responderem.</p>
      <CampoForm label="Nome">
        <CampoTexto maxLength={MAXIMO_DO_NOME} value={nome} aoMudar={setNome} />
      </CampoForm>
      <CampoForm label="E-mail" error={!!email.trim() && !valido && 'E-mail inválido.'}>
        <CampoTexto type="email" inputMode="email" value={email} aoMudar={setEmail} />
      </CampoForm>
    </JanelaDoDocumento>
  )
}
