/*
 * Opens a link's form and keeps it usable on a weak connection. One effect asks the server for the
 * form until it gets it or the failure is final. The form it builds then drives a second effect,
 * which sends pending answers on mount and whenever the connection returns. The returned functions
 * identify the respondent and exchange an e-mail code for a session, sharing the same channel, so
 * a new token starts everything again.
 */
import { useEffect, useMemo, useState } from 'react'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDoLink } from '@/sessao/erros/frases'
import type { Respondente } from './contrato'
import { FormularioAberto } from './FormularioAberto'
import {
  guardarCodigoPedido,
  guardarRespondente,
  lerCodigoPedido,
  lerRespondente,
  porMandarDoLink,
} from './guardadosNoAparelho'
import { canalDoLink } from './pedirPeloLink'

const TENTAR_DE_NOVO_MS = 5_000
const SEM_CONEXAO =
  'Sem conexão. O formulário abre assim que o sinal voltar, com o que você já respondeu neste aparelho.'

interface Falha {
  texto: string
  /** O link não abre mais: não adianta esperar. */
  definitiva: boolean
}

/**
 * Only not-found and permission-denied end the retries. With resource-exhausted the link's own
 * message shows but opening is still retried; anything else reads as no connection.
 */
function falhaAoAbrir(erro: unknown): Falha {
  const classe = classeDoErro(erro)
  const definitiva = classe === 'not-found' || classe === 'permission-denied'
  return { texto: definitiva || classe === 'resource-exhausted' ? mensagemDoLink(erro) : SEM_CONEXAO, definitiva }
}

/** Abre o formulário do link, e insiste enquanto não há sinal. */
export function useFormularioDoLink(token: string) {
  const canal = useMemo(() => canalDoLink(token), [token])
  const [quem, setQuem] = useState<Respondente | null>(lerRespondente)
  const [formulario, setFormulario] = useState<FormularioAberto | null>(null)
  const [empresa, setEmpresa] = useState('')
  const [falha, setFalha] = useState<Falha | null>(null)

  useEffect(() => {
    let relogio: ReturnType<typeof setTimeout> | undefined
    const saida = new AbortController()
    async function abrir() {
      // The online event can arrive while a retry is scheduled, so the pending timer is dropped
      // first.
      clearTimeout(relogio)
      try {
        const dados = await canal.pedir({ acao: 'abrir' })
        if (saida.signal.aborted) return
        // Aborting on success also removes the online listener, which was registered with this
        // signal, and makes a slower parallel attempt return without building a second form.
        saida.abort()
        setEmpresa(dados.empresa)
        setFormulario(new FormularioAberto(canal.pedir, porMandarDoLink(dados.link), dados, lerRespondente()))
        setFalha(null)
      } catch (erro) {
        if (saida.signal.aborted) return
        const nova = falhaAoAbrir(erro)
        setFalha(nova)
        if (nova.definitiva) saida.abort()
        else relogio = setTimeout(abrir, TENTAR_DE_NOVO_MS)
      }
    }
    void abrir()
    addEventListener('online', abrir, { signal: saida.signal })
    return () => {
      clearTimeout(relogio)
      saida.abort()
    }
  }, [canal])

  useEffect(() => {
    if (!formulario) return
    formulario.mandarPendentes()
    addEventListener('online', formulario.mandarPendentes)
    return () => {
      removeEventListener('online', formulario.mandarPendentes)
      formulario.parar()
    }
  }, [formulario])

  return {
    quem,
    empresa,
    formulario,
    falha,
    identificar(novo: Respondente | null) {
      guardarRespondente(novo)
      setQuem(novo)
      formulario?.identificar(novo)
      // Identifying someone ends here; only leaving, with null, clears the session and reloads the
      // form without it.
      if (novo) return
      // O código provou o e-mail de quem saiu.
      canal.usarSessao('')
      void formulario?.recarregar().catch(() => {})
    },
    codigoPedido: ({ email }: Respondente) => lerCodigoPedido(token, email),
    async pedirCodigo(de: Respondente): Promise<string> {
      const { mensagem = '' } = await canal.pedir({ acao: 'pedirCodigo', quem: de })
      guardarCodigoPedido(token, de.email, mensagem)
      return mensagem
    },
    /** Falso quando o servidor não deu a sessão. */
    async confirmarCodigo(de: Respondente, codigo: string): Promise<boolean> {
      const { sessao } = await canal.pedir({ acao: 'confirmarCodigo', quem: de, codigo })
      if (typeof sessao !== 'string' || !sessao) return false
      // The session goes to the channel before the reload, and pending answers are sent only after
      // the reload finishes.
      canal.usarSessao(sessao)
      await formulario?.recarregar()
      formulario?.mandarPendentes()
      return true
    },
  }
}
