/*
 * Saves the resolution of one bank line and reports the outcome in toasts. The line is turned into
 * a target, the operation runs through the executar of the work in progress, and a refusal may
 * lead to a question and a second try with the consent recorded. Without an open session, a
 * successful line is also marked in local state, because only that state says how it now appears.
 */
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { motivoDoErro } from '@/sessao/erros/frases'
import { soATransacao } from '../casar/lerOfx'
import { chaveDeProva } from '../casar/linha'
import { RecusaDaConciliacao, RecusaDoJaLancado, RecusaEntreEmpresas } from '../casar/recusa'
import type { AlvoDaLinha, RespostaDaLinha } from '../casar/tipos'
import type { ExtratoEmTrabalho } from '../extratos/trabalho'
import type { LinhaLida, ResolvidasAqui } from './tipos'

/** Ao que a pessoa já disse sim. */
interface Aceito {
  entreEmpresas: boolean
  mesmoAssim: boolean
}

interface Gravacao {
  operacao: (linha: AlvoDaLinha, aceito: Aceito) => Promise<RespostaDaLinha>
  sucesso: string | ((resposta: RespostaDaLinha) => string)
  /** Como a linha de um arquivo passa a aparecer. */
  fica?: 'conciliada' | 'ignorada' | 'pendente'
  /** Num lote: só os erros aparecem, e nada se pergunta. */
  silencioso?: boolean
}

const NADA_ACEITO: Aceito = { entreEmpresas: false, mesmoAssim: false }

export const CRIAR_MESMO_ASSIM = 'Criar mesmo assim'

const aceitaOEmprestimo = ({ message }: Error) =>
  pedirConfirmacao({
    titulo: 'Empréstimo entre empresas do grupo',
    tom: 'atencao',
    mensagem: message,
    confirmar: 'Entendi',
  })

const aceitaCriarOutro = ({ message }: Error) =>
  pedirConfirmacao({
    titulo: 'Este dinheiro já pode estar lançado',
    tom: 'atencao',
    mensagem: message,
    confirmar: CRIAR_MESMO_ASSIM,
  })

export function textoDaFalha(erro: unknown): string {
  if (erro instanceof RecusaDaConciliacao) return erro.message
  return `Não consegui gravar: ${motivoDoErro(erro)}. Nada foi gravado pela metade — tente de novo.`
}

export function useGravarNaFila({ sessao, conta, executar, antesDeResolver }: ExtratoEmTrabalho) {
  const notify = useToast()
  const [resolvidas, setResolvidas] = useState<ResolvidasAqui>(new Map())

  function marcarAqui(linha: LinhaLida, fica: NonNullable<Gravacao['fica']>) {
    // A fresh Map is needed for React to notice the change. With a session open this does nothing.
    if (!sessao) setResolvidas(antes => new Map(antes).set(chaveDeProva(linha.transacao), fica))
  }

  // Without a session the transaction itself travels with the account id. With one, the line is
  // addressed by session, batch and fitid, so a line that has no loteId cannot be targeted and is
  // refused.
  function alvoDe({ fitid, transacao }: LinhaLida): AlvoDaLinha {
    if (!sessao) return { contaId: conta?.id ?? null, transacao: soATransacao(transacao) }
    if (transacao.loteId) return { sessaoId: sessao.id, loteId: transacao.loteId, fitid }
    throw new RecusaDaConciliacao('Esta linha não está na conciliação aberta — a tela vai atualizar.')
  }

  // Resolves to true only after the operation has answered. A failure or a declined question gives
  // false instead of an exception, so callers must check the result.
  async function gravarNaFila(linha: LinhaLida, gravacao: Gravacao, aceito = NADA_ACEITO): Promise<boolean> {
    const { operacao, sucesso, fica = 'conciliada', silencioso } = gravacao
    try {
      // The target is built and the operation started only after antesDeResolver has finished.
      const resposta = await executar(linha.fitid, async () => {
        await antesDeResolver?.()
        return operacao(alvoDe(linha), aceito)
      })
      // An empty answer means the operation gave no result. Throwing here sends it through the
      // same catch, which shows the message and returns false.
      if (!resposta) throw new RecusaDaConciliacao('Outra ação ainda está gravando — espere e tente de novo.')
      marcarAqui(linha, fica)
      for (const aviso of resposta.avisos) notify(aviso, 'error')
      if (!silencioso) notify(typeof sucesso === 'string' ? sucesso : sucesso(resposta))
      if (resposta.concluiu) notify('Conciliação concluída — não sobrou nada pendente. O alerta some sozinho.')
      return true
    } catch (erro) {
      // The retry carries entreEmpresas as true, so a repeat of this refusal is shown as an error
      // rather than asked again. A blocked refusal is never offered for consent, and a silent
      // batch asks nothing.
      if (erro instanceof RecusaEntreEmpresas && !erro.bloqueado && !aceito.entreEmpresas && !silencioso)
        return (await aceitaOEmprestimo(erro)) && gravarNaFila(linha, gravacao, { ...aceito, entreEmpresas: true })
      // The spread keeps an earlier consent: after accepting the loan and then the duplicate, the
      // third call has both flags true. Declining returns false without an error toast.
      if (erro instanceof RecusaDoJaLancado && !aceito.mesmoAssim && !silencioso)
        return (await aceitaCriarOutro(erro)) && gravarNaFila(linha, gravacao, { ...aceito, mesmoAssim: true })
      notify(textoDaFalha(erro), 'error')
      return false
    }
  }

  return { gravarNaFila, resolvidas, marcarAqui }
}
