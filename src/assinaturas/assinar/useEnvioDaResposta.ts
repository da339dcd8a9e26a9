/*
 * Turns the signer's draft into a request, sends it through the link and reports the outcome to
 * the page. An answer is first checked for what is missing, and is sent only when nothing is; a
 * refusal builds its own smaller request and skips the certificate and proof checks. Both end in
 * the same sending step, which shares the busy flag and the memory of a request nobody answered.
 * The draft belongs to the caller and is only read here.
 */
import { ninguemRespondeu } from '@nuvem/cliente/semResposta'
import { iguais } from '@nuvem/comum/consulta'
import { useState } from 'react'
import type { VistaDeQuemAssina } from '../contratos'
import { ehDigital } from '../envelope/metodos'
import type { RespostaDoSignatario } from '../tipos'
import { faltaEnviar, montarResposta, pedeDescricao } from './montarResposta'
import type { PedirNoLink } from './pedirNoLink'
import { NADA_PREENCHIDO, type Preenchimento } from './preenchimento'
import type { RascunhoDaResposta } from './rascunhoDaResposta'
import { type ReacaoAoErro, reacaoAoErro } from './reacaoAoErro'
import type { RespostaPronta } from './sessaoGuardada'
import type { DocumentoBaixado } from './useDocumentosDoLink'

const ASSINE_ANTES =
  'Assine primeiro com o certificado ou pela conta do governo, no passo acima. Depois toque aqui para concluir.'

interface Opcoes {
  vista: VistaDeQuemAssina
  rascunho: RascunhoDaResposta
  /**
   * Keyed by document id. A hash may be undefined, and it is passed on that way.
   */
  baixados: Readonly<Record<string, DocumentoBaixado>>
  todosAbertos: boolean
  pedir: PedirNoLink
  aoResponder: (pronto: RespostaPronta) => void
  /** O que não se resolve nesta tela: o link morreu, ou é preciso outro código. */
  aoSair: (reacao: ReacaoAoErro) => void
}

type RespostaMontada = NonNullable<ReturnType<typeof montarResposta>['pedido']>

/** Quem assina com certificado não desenha nada: a assinatura dele já é a digital. */
export const preenchimentoDe = ({ preenchimento, metodo }: RascunhoDaResposta): Preenchimento =>
  ehDigital(metodo) ? { ...preenchimento, assinatura: { tipo: 'digital' } } : preenchimento

/**
 * A proof already sent adds nothing to the list; the others add whatever faltaEnviar words for
 * them.
 */
const provasQueFaltam = ({ eu }: VistaDeQuemAssina): string[] =>
  eu.evidencias.flatMap(({ tipo, enviada }) => (enviada ? [] : faltaEnviar(tipo, eu.anexoPedido)))

/** O painel só existe no desenho seguinte. */
const mostrarFaltas = () =>
  setTimeout(
    () => document.getElementById('faltas-da-resposta')?.scrollIntoView({ behavior: 'smooth', block: 'center' }),
    60,
  )

export function useEnvioDaResposta({ vista, rascunho, baixados, todosAbertos, pedir, aoResponder, aoSair }: Opcoes) {
  const [enviando, setEnviando] = useState(false)
  // The exact request whose fate is unknown: it may have reached the server before the connection
  // failed. Any other kind of failure clears it.
  const [semResposta, setSemResposta] = useState<RespostaMontada | null>(null)
  const [mensagem, setMensagem] = useState('')
  /** Depois da primeira tentativa, o que falta some da lista à medida que se resolve. */
  const [cobrando, setCobrando] = useState(false)
  const [erroDaRecusa, setErroDaRecusa] = useState('')

  const { sessao, envelope, eu, textos } = vista
  const comum = {
    sessao,
    respostasPossiveis: eu.respostasPossiveis,
    documentos: envelope.documentos,
    campos: eu.campos,
    pedeCpf: eu.pedeCpf,
  }

  // dizer chooses where the message shows, so an answer and a refusal keep their errors apart. It
  // is cleared before each attempt.
  async function enviar(montada: RespostaMontada, dizer: (frase: string) => void) {
    // Só o tempo passou: com ele seria outro pedido, e a quem já respondeu recusava-se.
    const aMesma = !!semResposta && iguais(semResposta, { ...montada, segundos: semResposta.segundos })
    // Say the first try went with segundos 0 and the retry is built with 60: compared with 0 in
    // its place the two are equal, and the stored one goes again. If the person changed anything
    // else, the new one goes.
    const pedido = aMesma ? semResposta : montada
    setEnviando(true)
    dizer('')
    try {
      const res = await pedir(pedido)
      aoResponder({ res, em: res.respondeuEm, resposta: pedido.resposta })
    } catch (erro) {
      setSemResposta(ninguemRespondeu(erro) ? pedido : null)
      const reacao = reacaoAoErro(erro, navigator.onLine)
      // Neither of these can be cured by trying again here, so the caller takes over and no
      // message is set.
      if (reacao.tipo === 'link-morto' || reacao.tipo === 'sessao') aoSair(reacao)
      else dizer(reacao.texto)
    } finally {
      setEnviando(false)
    }
  }

  // Runs on each attempt and again on every render once cobrando is true, so it must not set state
  // or send anything.
  function conferirResposta() {
    const { resposta, motivo, diasMarcados, leu, aceitou, cpf, metodo, digital, inicio, paginasVistas } = rascunho
    const { pedido, faltas } = montarResposta({
      ...comum,
      resposta,
      // O que se escreveu para outra resposta já não está à vista, e diria o contrário desta.
      motivo: resposta && pedeDescricao(resposta) ? motivo : '',
      motivosDaLista: [],
      motivoDaLista: '',
      hashesCalculados: Object.fromEntries(Object.entries(baixados).map(([id, { hash }]) => [id, hash])),
      documentosAbertos: todosAbertos,
      diasMarcados,
      leu,
      aceitou,
      preenchimento: preenchimentoDe(rascunho),
      cpfDigitado: cpf,
      paginasVistas: paginasVistas.size,
      segundos: (Date.now() - inicio) / 1_000,
    })
    // The method asks for a digital signature and the draft does not have one yet.
    const semDigital = ehDigital(metodo) && !digital
    // pedido can exist while this list has entries, because montarResposta is not told about the
    // certificate step or the proofs. Callers must look at both.
    return { pedido, faltas: [...(semDigital ? [ASSINE_ANTES] : []), ...provasQueFaltam(vista), ...faltas] }
  }

  async function enviarResposta(): Promise<void> {
    const { pedido, faltas } = conferirResposta()
    setMensagem('')
    // Set even when the attempt goes through to sending, and not reset afterwards: from here on
    // the list follows the draft.
    setCobrando(true)
    if (!pedido || faltas.length) return void mostrarFaltas()
    await enviar(pedido, setMensagem)
  }

  // Reading, terms, pages and time are passed as empty or false, since a refusal is built from its
  // reason alone.
  async function enviarRecusa(motivoDaLista: string, texto: string): Promise<void> {
    const resposta: RespostaDoSignatario = 'recusou'
    const { pedido, faltas: daRecusa } = montarResposta({
      ...comum,
      resposta,
      motivo: texto,
      motivosDaLista: textos.motivosDeRecusa,
      motivoDaLista,
      hashesCalculados: {},
      documentosAbertos: false,
      diasMarcados: [],
      leu: false,
      aceitou: false,
      preenchimento: NADA_PREENCHIDO,
      cpfDigitado: '',
      paginasVistas: 0,
      segundos: 0,
    })
    // Only the first problem is shown, with a general phrase if there is no request and no reason
    // given.
    if (!pedido) return setErroDaRecusa(daRecusa[0] ?? 'Não foi possível recusar agora.')
    await enviar(pedido, setErroDaRecusa)
  }

  return {
    enviando,
    mensagem,
    faltas: cobrando ? conferirResposta().faltas : [],
    erroDaRecusa,
    enviarResposta,
    enviarRecusa,
  }
}
