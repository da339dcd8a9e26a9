/*
 * Lets someone who forgot the password create another in two steps: ask for a code by e-mail, then
 * send the code with the new password and enter right away. The page shows one form at a time,
 * chosen by the pedido flag kept in the browser history entry together with the e-mail. Both forms
 * check their fields first, then call the same server function with a different acao, and show
 * refusals through the same phrases.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { type FormEvent, useState } from 'react'
import { useLocation } from 'react-router'
import { emailValido } from '@/data/texto/email'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { useAuth } from '@/sessao/contexto'
import { lerFalha } from '@/sessao/erros/falha'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { enviarLogin } from '@/shell/entrada/enviarLogin'
import { useNavegar } from '@/shell/inicio/navegar'
import { useTituloDaAba } from '@/shell/inicio/tituloDaAba'

/**
 * The import is used only as a type, so the arguments are checked against the server function
 * without bringing its code into the page.
 */
const senhaEsquecida = noServidor<typeof import('../servidor/senhaEsquecida.funcao')>('senhaEsquecida')

/**
 * Keyed by error code and shared by both steps. These phrases explain a code in terms of this
 * page: 'permission-denied' speaks of the number typed, not of access rights.
 */
const FRASES: Readonly<Record<string, string>> = {
  'failed-precondition': 'Este servidor não manda e-mail. Peça uma senha nova a quem administra o sistema na empresa.',
  'permission-denied': 'O código não confere ou já venceu. Confira os números, ou peça outro.',
  'resource-exhausted': 'Muitas tentativas. Aguarde alguns minutos e tente de novo.',
  'auth/weak-password': 'A senha precisa ter pelo menos 6 caracteres.',
}
/**
 * A code outside the table falls back to the general message, which uses oQueSeFazia to say what
 * failed, for example "pedir o código".
 */
const fraseDaRecusa = (erro: unknown, oQueSeFazia: string): string =>
  FRASES[lerFalha(erro).codigo] ?? mensagemDeErro(erro, oQueSeFazia)

/**
 * Each field gives false when it is fine and the phrase to show when it is not.
 */
const errosDoEmail = (email: string) => ({ email: !emailValido(email) && 'Confira o e-mail.' })
const errosDaSenha = ({ codigo, senha }: { codigo: string; senha: string }) => ({
  codigo: !/^\s*\d(\s*\d){5,}\s*$/.test(codigo) && 'Digite todos os números do código.',
  senha: senha.length < 6 && 'A senha precisa ter pelo menos 6 caracteres.',
})

/** Aonde leva "Esqueci a senha": um código chega no e-mail, e com ele a pessoa cria outra. */
export function SenhaEsquecidaPage() {
  useTituloDaAba('Criar uma senha nova')
  const { pathname, state } = useLocation()
  // Opened directly, the page has no history state, so it starts with no e-mail and on the request
  // form.
  const { email: digitado = '', pedido = false } = (state ?? {}) as { email?: string; pedido?: boolean }
  // Read only when the page mounts. After a reload it starts again from the e-mail that
  // marcarPedido stored, so the second step still knows whose code it is.
  const [email, setEmail] = useState(digitado)
  const navegar = useNavegar()
  // No histórico do navegador: no celular, a página costuma recarregar na volta do e-mail, e o código já está na mão.
  const marcarPedido = (agora: boolean) =>
    void navegar(pathname, { replace: true, state: { ...state, email: email.trim(), pedido: agora } })
  return (
    <PaginaDoLink
      titulo="Criar uma senha nova"
      apoio={pedido ? undefined : 'Mandamos um código ao e-mail com que você entra.'}
    >
      {pedido ? (
        <SenhaNova email={email.trim()} aoPedirOutro={() => marcarPedido(false)} />
      ) : (
        <PedidoDoCodigo email={email} mudar={setEmail} aoPedir={() => marcarPedido(true)} />
      )}
      <p className="text-sm">
        <LinkDeRota to="/login" state={{ voltarPara: state?.voltarPara }}>
          Voltar à entrada
        </LinkDeRota>
      </p>
    </PaginaDoLink>
  )
}

interface PropsDoPedido {
  /**
   * The text lives in the page and not in this form, so it is still filled in when the person
   * returns to ask for another code.
   */
  email: string
  mudar: (email: string) => void
  aoPedir: () => void
}

function PedidoDoCodigo({ email, mudar, aoPedir }: PropsDoPedido) {
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ frase: fraseDaRecusa, mostrarErro: setErro })
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoEmail(email))
  async function pedir(evento: FormEvent) {
    evento.preventDefault()
    // A truthy result means some field has an error, and nothing is sent.
    if (cobrarErros()) return
    const pediu = await gravar(async () => {
      await senhaEsquecida({ acao: 'pedir', email: email.trim() })
      return ''
    }, 'pedir o código')
    // Moves on only when the request went through; after a refusal the form stays, with the e-mail
    // still there to correct.
    if (pediu) aoPedir()
  }
  return (
    <form onSubmit={pedir} noValidate className="flex flex-col gap-4">
      <CampoForm label="E-mail" required error={erros.email}>
        <CampoTexto value={email} type="email" autoComplete="username" autoFocus aoMudar={mudar} />
      </CampoForm>
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      <Botao type="submit" disabled={gravando} className="self-start">
        {gravando ? 'Enviando…' : 'Enviar o código'}
      </Botao>
      <p className="text-sm text-slate-600">
        Entra só com um usuário, sem e-mail? Peça uma senha nova a quem administra o sistema na empresa.
      </p>
    </form>
  )
}

/**
 * The e-mail arrives already trimmed and cannot be edited here, since the code belongs to that
 * address. To change it, the person goes back through aoPedirOutro.
 */
function SenhaNova({ email, aoPedirOutro }: { email: string; aoPedirOutro: () => void }) {
  const { signIn } = useAuth()
  const navegar = useNavegar()
  // Unlike the e-mail, these are never put in the history. Asking for another code unmounts this
  // form, so both start blank the next time.
  const [form, setForm] = useState({ codigo: '', senha: '' })
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ frase: fraseDaRecusa, mostrarErro: setErro })
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaSenha(form))
  async function trocar(evento: FormEvent) {
    evento.preventDefault()
    if (cobrarErros()) return
    const { codigo, senha } = form
    const trocou = await gravar(async () => {
      // Must finish before the login below, which uses the new password.
      await senhaEsquecida({ acao: 'trocar', email, codigo, senha })
      const entrada = { modo: 'email', empresa: '', usuario: '', email, senha } as const
      const problema = await enviarLogin(entrada, signIn)
      // By now the password has already changed, so a login problem is told with "Senha criada."
      // in front; otherwise the person would think the change itself had failed.
      return problema && `Senha criada. ${problema}`
    }, 'criar a senha')
    // Replaces the entry so that Back does not return to a form whose code was already used.
    if (trocou) await navegar('/', { replace: true })
  }
  return (
    <form onSubmit={trocar} noValidate className="flex flex-col gap-4">
      <Dito className="text-sm text-slate-700">
        Se {email} tem uma conta, o código chega em instantes. Não achou? Olhe também na caixa de spam.
      </Dito>
      <CampoForm label="Código" required error={erros.codigo}>
        <CampoTexto
          value={form.codigo}
          inputMode="numeric"
          autoComplete="one-time-code"
          autoFocus
          aoMudar={codigo => setForm({ ...form, codigo })}
        />
      </CampoForm>
      <CampoForm label="Senha nova" required error={erros.senha} hint="Mínimo de 6 caracteres.">
        <CampoTexto
          value={form.senha}
          type="password"
          autoComplete="new-password"
          aoMudar={senha => setForm({ ...form, senha })}
        />
      </CampoForm>
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      <div className="flex flex-wrap gap-2">
        <Botao type="submit" disabled={gravando}>
          {gravando ? 'Criando…' : 'Criar a senha e entrar'}
        </Botao>
        <Botao variante="fantasma" disabled={gravando} onClick={aoPedirOutro}>
          Pedir outro código
        </Botao>
      </div>
    </form>
  )
}
