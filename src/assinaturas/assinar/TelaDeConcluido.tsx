/*
 * Draws the last screen after a person has answered, and fetches the final document from there.
 * The tables turn the person's answer into a title and the envelope's situation into the text of
 * what comes next. The screen hands its props to a hook that owns the download: a busy flag, one
 * message, and a request carrying the session. With a session the button downloads; without one it
 * sends the person back to confirm a code. A download that fails ends as a message on this same
 * screen.
 */
import { CircleCheck, CircleX } from 'lucide-react'
import { useState } from 'react'
import { nomeSeguroDeArquivo } from '@/data/arquivos/nomes'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { baixar } from '@/data/pdf/entrega'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { codigoParaLer, linkDaVerificacao } from '../envelope/situacao'
import type { RespostaDoSignatario, SituacaoDoEnvelope } from '../tipos'
import { enderecoDoArquivo, type LinkDeQuemAssina, pedirArquivo } from './arquivosDoLink'
import { PASSOS } from './passos'
import { BotaoPrincipal } from './pecas/botoes'
import { PassosDoAndamento } from './pecas/PassosDoAndamento'
import { reacaoAoErro } from './reacaoAoErro'
import type { RespostaPronta } from './sessaoGuardada'

/**
 * Keyed by the whole union of answers, so a new answer does not compile until it has a title.
 */
const TITULOS: Readonly<Record<RespostaDoSignatario, string>> = {
  assinou: 'Você assinou o documento',
  ciente: 'A sua ciência ficou registrada',
  concordo: 'Você concordou com o espelho de ponto',
  'concordo-com-ressalvas': 'As suas ressalvas ficaram registradas',
  'nao-concordo': 'A sua discordância ficou registrada',
  recusou: 'Você recusou o documento',
}

const QUANDO_ACABA: Readonly<Record<SituacaoDoEnvelope, string>> = {
  em_curso: 'Faltam outras pessoas. Quando todas responderem, a empresa envia a cópia final a quem tem e-mail.',
  selando: 'Todos já responderam. O documento final está sendo preparado, e fica pronto em instantes.',
  concluido: 'Todos já responderam, e o documento final está pronto.',
  recusado: 'O documento foi encerrado, e quem enviou já foi avisado.',
  cancelado: 'Quem enviou cancelou o documento: ele já não vale.',
  expirado: 'O prazo acabou antes de todos responderem. Quem enviou pode mandar outro documento.',
}

/**
 * Someone who refused while others still answer gets a sentence of their own, because the general
 * text for em_curso speaks of a final copy to come. With recusou and recusado the table answers as
 * usual.
 */
const oQueAcontece = (situacao: SituacaoDoEnvelope, resposta: RespostaDoSignatario): string =>
  resposta === 'recusou' && situacao === 'em_curso'
    ? 'Quem enviou já sabe da sua recusa e do motivo. As outras pessoas continuam respondendo.'
    : QUANDO_ACABA[situacao]

const AINDA_PREPARANDO = 'O documento final ainda está sendo preparado. Tente de novo em um minuto.'
/**
 * The text points to the verification code "abaixo", so it depends on that card being drawn under
 * the message.
 */
const VENCEU =
  'Por segurança, a confirmação venceu. Para baixar, abra o link de novo e confirme com um código. Para só conferir o documento, use o código de verificação abaixo — a empresa também envia a cópia.'
const POR_VIR = new Set([404, 409, 425])

/** Por que o documento final não veio; nulo para uma falha qualquer. */
export function porqueNaoVeio(status: number, situacao: SituacaoDoEnvelope): string | null {
  // This test must come first: during the sealing a 403 means "not yet", and the next line would
  // call it an expired confirmation. So 403 gives the wait with selando and VENCEU with concluido,
  // while 401 gives VENCEU in both.
  if (situacao === 'selando' && (status === 403 || POR_VIR.has(status))) return AINDA_PREPARANDO
  if (status === 401 || status === 403) return VENCEU
  return POR_VIR.has(status) ? AINDA_PREPARANDO : null
}

interface Props extends LinkDeQuemAssina {
  cor: string
  pronto: RespostaPronta
  /** Sem ela, quem volta dias depois confirma outro código para baixar. */
  sessao: string | null
  /**
   * May be empty: the heading then leaves it out and the file is saved as documento.pdf.
   */
  titulo: string
  aoPedirCodigo: () => void
}

function useDocumentoFinal({ orgId, token, sessao, titulo, pronto }: Props) {
  const [baixando, setBaixando] = useState(false)
  const [mensagem, setMensagem] = useState('')

  async function baixarDocumentoFinal() {
    setBaixando(true)
    setMensagem('')
    try {
      const resposta = await pedirArquivo(enderecoDoArquivo({ orgId, token, final: true }), sessao ?? '')
      // The situation is the one stored with the answer, not a fresh one; only the status tells
      // what the server has now.
      const motivo = resposta.ok ? null : porqueNaoVeio(resposta.status, pronto.res.situacao)
      // The early return still passes through finally, so the button is released.
      if (motivo) return setMensagem(motivo)
      // Statuses without a text of their own, such as 500, join the thrown failures and are worded
      // in the catch.
      if (!resposta.ok) throw new Error(`o servidor respondeu ${resposta.status}`)
      // The body is read inside the try, so a connection that drops halfway also ends in a
      // message.
      baixar(await resposta.blob(), nomeSeguroDeArquivo(`${titulo || 'documento'}.pdf`))
    } catch (erro) {
      const reacao = reacaoAoErro(erro, navigator.onLine)
      const motivo = (erro as Error | null)?.message || 'erro desconhecido'
      setMensagem(reacao.tipo === 'rede' ? reacao.texto : `Não consegui baixar agora (${motivo}). Tente de novo.`)
    } finally {
      setBaixando(false)
    }
  }
  return { baixando, mensagem, baixarDocumentoFinal }
}

export function TelaDeConcluido(props: Props) {
  const { cor, pronto, sessao, titulo, aoPedirCodigo } = props
  const { baixando, mensagem, baixarDocumentoFinal } = useDocumentoFinal(props)
  const { res, em, resposta } = pronto
  const codigo = codigoParaLer(res.codigoVerificacao)
  const recusou = resposta === 'recusou'
  // Sealing already offers the button; pressed too early, it gets the "try again in a minute"
  // text.
  const temFinal = res.situacao === 'concluido' || res.situacao === 'selando'
  const Icone = recusou ? CircleX : CircleCheck
  return (
    <>
      <PassosDoAndamento atual={PASSOS.length + 1} cor={cor} passos={PASSOS} />
      <header className="flex flex-col items-center gap-1 py-4 text-center">
        <Icone aria-hidden size={56} className={recusou ? 'text-slate-500' : 'text-emerald-700'} />
        <h1 className="text-2xl font-bold text-balance">{TITULOS[resposta]}</h1>
        <p className="text-slate-700">em {dataHoraBrAs(em)}</p>
        {titulo && <p className="font-medium break-words">{titulo}</p>}
      </header>
      <Cartao className="flex flex-col gap-3">
        <h2 className="font-semibold">O que acontece agora</h2>
        <p>{oQueAcontece(res.situacao, resposta)}</p>
        {temFinal && sessao && (
          <BotaoPrincipal cor={cor} ocupado={baixando} onClick={baixarDocumentoFinal}>
            Baixar o documento assinado
          </BotaoPrincipal>
        )}
        {temFinal && !sessao && (
          <BotaoPrincipal cor={cor} onClick={aoPedirCodigo}>
            Confirmar com um código para baixar
          </BotaoPrincipal>
        )}
        {mensagem && <Aviso papel="alert">{mensagem}</Aviso>}
      </Cartao>
      {codigo && (
        <Cartao className="flex flex-col gap-2">
          <h2 className="font-semibold">Código de verificação</h2>
          <p className="font-mono text-lg tracking-wide break-words">{codigo}</p>
          <p>Com ele, qualquer pessoa confere se o documento é verdadeiro.</p>
          <a href={linkDaVerificacao(codigo)} className="alvo inline-flex items-center font-semibold underline">
            Conferir agora
          </a>
        </Cartao>
      )}
      <p className="text-center text-slate-700">Você já pode fechar esta página.</p>
    </>
  )
}
