/*
 * Records one action on a bem and keeps the progress and error that the form shows. registrar is
 * the only way in: it blocks a second call, clears the old error and runs gravar. There, the state
 * of the bem, the form and the required proof are checked in turn, and the first failure sets erro
 * and returns null. Only then is the event built and given to gravarDaRua, which either reaches
 * the server or leaves it on the device. The returned result says which of the two happened.
 */
import { useRef, useState } from 'react'
import { gravarDaRua } from '@/data/offline/gravarDaRua'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type AcaoDoBem, eventoDaAcao, type FormularioDaAcao, rotulosDasAcoesDoBem } from '../../bens/acoes'
import { chaveDoEstadoDoBem, MUDOU_ENTRETANTO } from '../../bens/ondeEstaOBem'
import { eventoDoAtivoComId } from '../../bens/registrarEvento'
import { registroDaConfirmacao } from '../../comprovar/confirmacaoNoPapel'
import type { ResultadoDoPasso } from '../../comprovar/decisaoDoRosto'
import type { Ativo } from '../../tipos'
import type { RegrasDaEntrega } from '../../tiposDoMaterial'
import {
  AINDA_NO_APARELHO,
  type CampoDaAcao,
  campoDoErro,
  ehEntrega,
  faltaDaProva,
  provaDaAcao,
  type ResultadoDaAcao,
  textoDaAcao,
} from './acaoNoBem'

export interface ErroDaAcao {
  frase: string
  /**
   * Null when the sentence belongs to no single field, as with a missing proof or a refusal by the
   * server.
   */
  campo: CampoDaAcao | null
}

const SEM_PERMISSAO = 'O servidor recusou. Confira se você tem a permissão para isso e tente de novo.'

/** Grava o que se fez a um bem, com ou sem sinal. */
export function useAcaoNoBem(regras: RegrasDaEntrega) {
  const { ator } = useAuth()
  const [gravando, setGravando] = useState(false)
  const [erro, setErro] = useState<ErroDaAcao | null>(null)
  // Dois toques podem chegar antes de a tela saber do primeiro.
  const emCurso = useRef(false)

  async function gravar(
    acao: AcaoDoBem,
    bem: Ativo,
    form: FormularioDaAcao,
    passo: ResultadoDoPasso | null,
    estadoNaHora = chaveDoEstadoDoBem(bem),
  ): Promise<ResultadoDaAcao | null> {
    // Useful only when the caller passes the key it saw earlier. With the default, both sides come
    // from the same bem and are equal.
    if (estadoNaHora !== chaveDoEstadoDoBem(bem)) {
      setErro({ frase: `${MUDOU_ENTRETANTO} Feche e veja onde ele está.`, campo: null })
      return null
    }
    const { evento, erro: recusa } = eventoDaAcao(acao, bem, form)
    if (!evento) {
      // The refusal comes as a sentence, and its words decide the field.
      setErro({ frase: recusa, campo: campoDoErro(recusa) })
      return null
    }
    const pedida = provaDaAcao(acao, bem, regras)
    const falta = faltaDaProva(acao, pedida, passo)
    if (falta) {
      setErro({ frase: falta, campo: null })
      return null
    }
    // A step that the rules did not ask for is left out of the record, even if the person went
    // through it.
    const prova = passo && (pedida.pedeRosto || pedida.pedeFoto) ? await registroDaConfirmacao('patrimonio', passo) : {}
    // Marks the face as the signature only when nothing was drawn. A delivery with a drawing and a
    // matching face keeps just the drawing as its signature.
    const peloRosto = ehEntrega(acao) && !form.assinatura && passo?.confirmacao?.resultado === 'confere'
    const dados = { ...evento, ...prova, ...(peloRosto && { assinadoPeloRosto: true }) }
    const { gravacao } = eventoDoAtivoComId(bem, dados, ator)
    const rotulo = `${bem.patrimonio}: ${rotulosDasAcoesDoBem[acao].toLowerCase()}`
    // Three outcomes: true when the server has it, false when it waits on the device, null when it
    // was refused and erro is already set.
    const chegou = await gravarDaRua(gravacao, rotulo).catch((erro: unknown) => {
      setErro({
        frase: classeDoErro(erro) === 'failed-precondition' ? mensagemDeErro(erro) : SEM_PERMISSAO,
        campo: null,
      })
      return null
    })
    // Compared with null on purpose: false is a success that is still queued and must go on to the
    // text below.
    if (chegou === null) return null
    const { texto, previsto } = textoDaAcao(acao, form, passo)
    return {
      texto: chegou ? texto : texto + AINDA_NO_APARELHO,
      semRede: !chegou,
      ...(previsto && { previsto }),
      estadoNaHora,
    }
  }

  return {
    gravando,
    erro,
    async registrar(...pedido: Parameters<typeof gravar>): Promise<ResultadoDaAcao | null> {
      // Reads the ref, which changes at once, unlike gravando, which changes only on the next
      // render. The ignored call returns null and leaves erro alone.
      if (emCurso.current) return null
      emCurso.current = true
      setGravando(true)
      setErro(null)
      try {
        return await gravar(...pedido)
      } catch (falha) {
        // Catches what gravar does not handle itself, such as a failure while preparing the proof.
        setErro({ frase: mensagemDeErro(falha, 'gravar'), campo: null })
        return null
      } finally {
        // Runs after success and failure alike. Without it, one failed attempt would block the
        // later ones for as long as the form is mounted.
        emCurso.current = false
        setGravando(false)
      }
    },
  }
}
