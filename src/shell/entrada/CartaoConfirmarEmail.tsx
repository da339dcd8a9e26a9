/*
 * Shows a signed-in person how to prove their e-mail address, with one button that asks for the
 * link and another that checks whether it was opened. Both buttons run through the same wrapper,
 * which clears old messages, marks the action in progress and turns a failure into text. Sending
 * may end in checking, when the server answers that the address is already confirmed. Success is
 * reported through aoConfirmar, and this card doesn't navigate by itself. An account without a
 * usable mailbox gets an explanation in place of the buttons.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import { noServidor } from '@nuvem/cliente/funcoes'
import type { Usuario } from '@nuvem/cliente/sessao'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { lerFalha } from '@/sessao/erros/falha'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { confirmarEmail } from './confirmarEmail'
import { ehEnderecoInterno } from './enderecoInterno'

const pedirLink = noServidor<typeof import('../servidor/enviarConfirmacaoDeEmail.funcao')>('enviarConfirmacaoDeEmail')

/**
 * Throws instead of returning null, so a session that ended while the card was open surfaces as an
 * ordinary error in the wrapper's catch.
 */
function contaDentro(): Usuario {
  const { usuario } = autenticacao()
  if (!usuario) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
  return usuario
}

/** O servidor diz por si que não tem por onde mandar e-mail: repetir não resolve. */
const faltaDeAjuste = (erro: unknown): string =>
  erro instanceof ErroDaNuvem && (erro.details as { naoConfigurado?: string } | undefined)?.naoConfigurado
    ? erro.message
    : ''

interface Props {
  /** O caminho que o link de confirmação abre depois. */
  voltarPara: string
  aoConfirmar: () => void
}

export function CartaoConfirmarEmail({ voltarPara, aoConfirmar }: Props) {
  const { user } = useAuth()
  const [fazendo, setFazendo] = useState<'enviar' | 'conferir' | null>(null)
  const [estado, setEstado] = useState('')
  const [erro, setErro] = useState('')
  const email = user?.email?.trim() ?? ''

  // The reload must come first, since the link may have been opened elsewhere and the flag held
  // here can be out of date. The account is then read again, so the check uses whatever session is
  // current after the wait.
  async function conferir() {
    await contaDentro().recarregar()
    if (contaDentro().emailVerificado) aoConfirmar()
    else setEstado(confirmarEmail.aindaNao)
  }

  // The bare contaDentro call is a guard: without a session it throws before the server is asked
  // for anything.
  async function enviar() {
    contaDentro()
    const resposta = await pedirLink({ voltarPara, origem: enderecoPublicoDoSistema() })
    if (resposta.jaConfirmado) return conferir()
    // When the server reports that its own sending isn't configured, the authentication client
    // sends the link instead. The success text appears after this call, so a failure here shows an
    // error and no claim that the link was sent.
    if (resposta.naoConfigurado) await autenticacao().enviarCodigo(voltarPara)
    setEstado([confirmarEmail.enviado(email), resposta.mensagem].filter(Boolean).join(' '))
  }

  // Returns the click handler. The frase completes the generic error message, and finally frees
  // both buttons whether the work succeeds or fails.
  const fazer = (oQue: 'enviar' | 'conferir', trabalho: () => Promise<void>, frase: string) => async () => {
    setEstado('')
    setErro('')
    setFazendo(oQue)
    try {
      await trabalho()
    } catch (falha) {
      // The special wording is limited to sending because it talks about links already requested.
      // Other failures prefer the server's configuration message, then the general one.
      const demais = oQue === 'enviar' && lerFalha(falha).codigo === 'auth/too-many-requests'
      setErro(demais ? confirmarEmail.muitosPedidos : faltaDeAjuste(falha) || mensagemDeErro(falha, frase))
    } finally {
      setFazendo(null)
    }
  }
  const girando = (oQue: typeof fazendo) =>
    fazendo === oQue && <LoaderCircle aria-hidden size={16} className="animate-spin motion-reduce:animate-none" />

  // An internal address has no mailbox behind it, so it is treated like an empty one and no link
  // can be requested.
  if (!email || ehEnderecoInterno(email))
    return (
      <Cartao>
        <p className="text-slate-700">{confirmarEmail.semCaixa(email)}</p>
      </Cartao>
    )
  return (
    <Cartao className="flex max-w-xl flex-col gap-3">
      <CartaoTitulo>{confirmarEmail.titulo}</CartaoTitulo>
      <p className="text-slate-700">{confirmarEmail.porQue}</p>
      <ol className="flex list-decimal flex-col gap-1 pl-5 text-slate-700 marker:text-slate-500">
        <li>{confirmarEmail.passo1}</li>
        <li>{confirmarEmail.passo2}</li>
        <li>{confirmarEmail.passo3}</li>
      </ol>
      {estado && (
        <Aviso gravidade="info" papel="status">
          {estado}
        </Aviso>
      )}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      <div className="flex flex-wrap gap-2">
        <Botao
          className="break-words"
          disabled={fazendo !== null}
          icone={girando('enviar')}
          onClick={fazer('enviar', enviar, 'mandar o link de confirmação')}
        >
          {confirmarEmail.enviar(email)}
        </Botao>
        <Botao
          variante="secundario"
          disabled={fazendo !== null}
          icone={girando('conferir')}
          onClick={fazer('conferir', conferir, 'conferir a confirmação do e-mail')}
        >
          {confirmarEmail.jaConfirmei}
        </Botao>
      </div>
    </Cartao>
  )
}
