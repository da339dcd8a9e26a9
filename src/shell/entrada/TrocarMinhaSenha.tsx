/*
 * Lets a signed-in person replace their password from a dialog. The three typed values are first
 * checked locally, then the current password is proved again and the new one is stored, in that
 * order. Local problems appear beside their fields, while refusals from the authentication service
 * are translated into one message at the bottom. The dialog closes after a successful change and
 * stays open with its contents after a failure.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import { Eye, EyeOff } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { lerFalha } from '@/sessao/erros/falha'

interface Senhas {
  atual: string
  nova: string
  confirmacao: string
}

const VAZIAS: Senhas = { atual: '', nova: '', confirmacao: '' }

/**
 * Several codes can share one sentence, and the first row containing the code wins. The three
 * codes for a wrong password are grouped so that the person reads the same text whichever one
 * arrives.
 */
const RECUSAS: readonly [codigos: readonly string[], frase: string][] = [
  [['auth/wrong-password', 'auth/invalid-credential', 'auth/invalid-login-credentials'], 'Senha atual incorreta.'],
  [['auth/weak-password'], 'A nova senha é fraca demais — use pelo menos 6 caracteres.'],
  [['auth/too-many-requests'], 'Muitas tentativas. Aguarde alguns minutos e tente de novo.'],
  [['auth/network-request-failed'], 'Sem internet — a troca de senha precisa de conexão.'],
]

/**
 * Codes missing from the table fall back to a general sentence, so a failure is not left without
 * text.
 */
const textoDaRecusa = (erro: unknown): string => {
  const { codigo } = lerFalha(erro)
  const recusa = RECUSAS.find(([codigos]) => codigos.includes(codigo))
  return recusa?.[1] ?? 'Não foi possível trocar a senha. Tente novamente.'
}

/**
 * A false texto means the rule is met. With current abc123, new abc12 and confirmation abc12, the
 * length rule alone fails, because 5 is below 6; with abc123 in all three, the rule that they must
 * differ fails. A session without an e-mail can't prove a password, and that problem is shown on
 * the current password field.
 */
const errosDasSenhas = ({ atual, nova, confirmacao }: Senhas, email: string | null | undefined) =>
  porCampo<keyof Senhas>([
    { campo: 'nova', texto: nova.length < 6 && 'A nova senha precisa ter pelo menos 6 caracteres.' },
    { campo: 'confirmacao', texto: confirmacao !== nova && 'A confirmação não confere com a nova senha.' },
    { campo: 'nova', texto: nova === atual && 'A nova senha precisa ser diferente da atual.' },
    { campo: 'atual', texto: !email && 'Sessão sem senha (dispositivo). Saia e entre com seu usuário.' },
  ])

interface Props {
  open: boolean
  aoFechar: () => void
}

/** Montada de novo a cada abertura: fechar apaga o que foi digitado. */
export const TrocarMinhaSenha = ({ open, aoFechar }: Props) => open && <TrocaAberta aoFechar={aoFechar} />

function TrocaAberta({ aoFechar }: Pick<Props, 'aoFechar'>) {
  const [senhas, setSenhas] = useState(VAZIAS)
  const [mostrar, setMostrar] = useState(false)
  const [erro, setErro] = useState('')
  // Failures inside gravar go through textoDaRecusa and land in erro, so trocar needs no catch of
  // its own.
  const { gravar, gravando: ocupado } = useGravacao({ frase: textoDaRecusa, mostrarErro: setErro })
  // The rules are passed as a function, and the e-mail is read from the session when it runs
  // instead of being kept in state.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDasSenhas(senhas, autenticacao().usuario?.email))
  // True while at least one of the three fields is empty, which keeps both the button and the
  // Enter key from submitting.
  const falta = Object.values(senhas).includes('')

  async function trocar() {
    setErro('')
    // Stops before the service is contacted when a local rule fails, so a mistyped confirmation
    // doesn't use up an attempt.
    if (cobrarErros()) return
    const trocou = await gravar(async () => {
      const conta = autenticacao()
      // Proving the current password comes first: if it is wrong this throws and trocarSenha isn't
      // reached. It also gives the service the recent sign-in that it may require for changing a
      // password.
      await conta.reautenticar(senhas.atual)
      await conta.trocarSenha(senhas.nova)
      return 'Senha alterada! Use a nova senha no próximo acesso.'
    })
    // A falsy result means nothing was changed, so the dialog stays open for correction.
    if (trocou) aoFechar()
  }

  // One switch reveals or hides all three fields together. The autoComplete values tell password
  // managers which field holds the old password and which ones take the new.
  const campo = (nome: keyof Senhas) => ({
    type: mostrar ? 'text' : 'password',
    autoComplete: nome === 'atual' ? 'current-password' : 'new-password',
    value: senhas[nome],
    onChange: (evento: { target: { value: string } }) => setSenhas({ ...senhas, [nome]: evento.target.value }),
  })
  // The fields aren't inside a form, so Enter has to be handled by hand. It repeats the button's
  // conditions, without which the key could start a second change while one is running.
  const aoTeclar = (evento: KeyboardEvent) => {
    if (evento.key === 'Enter' && !ocupado && !falta) void trocar()
  }

  return (
    <Janela
      open
      salvando={ocupado}
      aoFechar={aoFechar}
      title="Trocar Minha Senha"
      footer={
        <Botao disabled={ocupado || falta} onClick={trocar}>
          {ocupado ? 'Trocando…' : 'Trocar senha'}
        </Botao>
      }
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm leading-5 text-slate-600">
          Recebeu uma senha padrão? Troque agora por uma só sua. A senha nova vale no sistema e no aplicativo — ninguém
          além de você fica sabendo dela.
        </p>
        <CampoForm label="Senha atual" required error={erros.atual}>
          <CampoTexto {...campo('atual')} autoFocus placeholder="A senha que você usa hoje" />
        </CampoForm>
        <CampoForm label="Nova senha" required error={erros.nova} hint="Mínimo de 6 caracteres.">
          <CampoTexto {...campo('nova')} placeholder="Sua nova senha" />
        </CampoForm>
        <CampoForm label="Confirmar nova senha" required error={erros.confirmacao}>
          <CampoTexto {...campo('confirmacao')} placeholder="Repita a nova senha" onKeyDown={aoTeclar} />
        </CampoForm>
        <Botao
          variante="fantasma"
          className="self-start"
          icone={mostrar ? <EyeOff aria-hidden size={16} /> : <Eye aria-hidden size={16} />}
          onClick={() => setMostrar(!mostrar)}
        >
          {mostrar ? 'Esconder senhas' : 'Mostrar senhas'}
        </Botao>
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
