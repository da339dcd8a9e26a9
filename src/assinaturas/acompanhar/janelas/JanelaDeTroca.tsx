/*
 * Replaces a signatory with another person and collects the new one's name, contacts and CPF. The
 * form keeps the raw text, and each render derives cleaned values, the field errors and whether
 * the button is enabled. Confirming needs a name of at least 3 characters, one valid contact and
 * no error in any field, so a bad phone blocks even beside a good e-mail.
 */
import { useState } from 'react'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { MAXIMO_DO_NOME } from '../../envelope/constantes'
import { celularNormalizado } from '../../envelope/contatos'
import { nomeDe } from '../../envelope/situacao'
import type { Signatario } from '../../tipos'
import { JanelaDoDocumento, type PropsDaJanela, RotuloComApoio } from './JanelaDoDocumento'

/**
 * What the swap sends to the server; the window fills the contacts and CPF with null when they are
 * left blank.
 */
export type QuemEntra = Pick<Signatario, 'nome' | 'email' | 'celular' | 'cpf'>

interface Props extends PropsDaJanela {
  pessoa: Signatario
  aoConfirmar: (nova: QuemEntra) => void
}

/**
 * The form starts empty instead of copying the person who leaves, so no old contact is carried
 * over by accident.
 */
const EM_BRANCO = { nome: '', email: '', celular: '', cpf: '' }

export function JanelaDeTroca({ pessoa, aoConfirmar, ...janela }: Props) {
  const [form, setForm] = useState(EM_BRANCO)
  // Takes the field first and returns its change handler, so mudar('email') replaces only the
  // e-mail and keeps the other three.
  const mudar = (campo: keyof typeof EM_BRANCO) => (texto: string) => setForm({ ...form, [campo]: texto })
  const nome = form.nome.trim()
  const email = form.email.trim() || null
  const celular = celularNormalizado(form.celular)
  const cpf = soDigitos(form.cpf) || null
  // Phone and CPF look at the typed text as well as the cleaned value. Otherwise, text that cleans
  // to nothing would pass for an empty optional field.
  const erros = {
    email: !!email && !emailValido(email) && 'E-mail inválido.',
    celular: !!form.celular.trim() && !celular && 'Celular inválido.',
    cpf: !!form.cpf.trim() && !cpfValido(cpf) && 'CPF inválido.',
  }
  const quem = nomeDe(pessoa)
  return (
    <JanelaDoDocumento
      {...janela}
      titulo={`Trocar ${quem}`}
      rotulo="Trocar e enviar o link novo"
      fazendo="Trocando…"
      vale={nome.length >= 3 && !!(email || celular) && !Object.values(erros).some(Boolean)}
      aoConfirmar={() => aoConfirmar({ nome, email, celular, cpf })}
    >
      <p>
        Para nome ou contato errado de uma pessoa de fora. Quem entra recebe um link novo; o de {quem} para de funcionar
        na hora. A troca fica no histórico.
      </p>
      <CampoForm label="Nome completo">
        <CampoTexto maxLength={MAXIMO_DO_NOME} value={form.nome} aoMudar={mudar('nome')} />
      </CampoForm>
      <CampoForm label="E-mail" error={erros.email}>
        <CampoTexto type="email" inputMode="email" value={form.email} aoMudar={mudar('email')} />
      </CampoForm>
      <CampoForm label="Celular (WhatsApp)" error={erros.celular}>
        <CampoTexto type="tel" placeholder="(21) 99999-9999" value={form.celular} aoMudar={mudar('celular')} />
      </CampoForm>
      <CampoForm label={<RotuloComApoio nome="CPF" apoio="se o documento pede CPF" />} error={erros.cpf}>
        <CampoTexto inputMode="numeric" value={form.cpf} aoMudar={mudar('cpf')} />
      </CampoForm>
    </JanelaDoDocumento>
  )
}
