/*
 * Saves one answer or marks an area as finished, each in a transaction that reads the implantation
 * and its answers again. Having them all at hand lets the summary be recomputed and written
 * together with the change. Saving follows a strict order: validate, refuse a checked area, drop
 * companies outside the group, compare with what is stored, test the version, then write.
 */
import { iguais } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { linkInvalido } from '@nuvem/servidor/links'
import { agoraEmISO } from '@/data/calendario/fuso'
import {
  caminhoDaImplantacao,
  caminhoDaResposta,
  type ProgressoDaArea,
  RESPOSTAS_DA_IMPLANTACAO,
  type RespostaDaPergunta,
  type ResumoDaImplantacao,
} from '../../colecoes'
import { empresasDoGrupo } from '../../empresasDoGrupo'
import { EMPRESAS_DO_GRUPO } from '../../perguntas/daEmpresa'
import { resumirAreas } from '../../progresso'
import { respostaVazia, validarResposta } from '../../respostas'
import type { AreaDaImplantacao, PerguntaDaImplantacao, RespostaDaImplantacao } from '../../tipos'
import type { PedidoDeResposta, RespostaAoConcluir, RespostaAoResponder } from '../contrato'
import { deQuemSeImplanta, paraAPagina } from './dadosDaPagina'
import { estaAberta } from './link'

type Pedido = Omit<PedidoDeResposta, 'valor' | 'perguntaId'> & { valor: unknown }

/**
 * Both transactions begin here, so the implantation must be open at the moment of writing, not
 * just when the link was looked up.
 */
async function lerTudo(t: Transacao, orgId: string) {
  const implantacao = await t.ler<ResumoDaImplantacao>(caminhoDaImplantacao(orgId))
  if (!estaAberta(implantacao)) throw linkInvalido()
  const guardadas = await t.buscar<RespostaDaPergunta>(RESPOSTAS_DA_IMPLANTACAO, deQuemSeImplanta(orgId))
  return { implantacao, respostas: new Map(guardadas.map(resposta => [resposta.perguntaId, resposta])) }
}

const soOProgresso = ({ estado, respondidas, obrigatorias }: ProgressoDaArea): ProgressoDaArea => ({
  estado,
  respondidas,
  obrigatorias,
})

/**
 * Clearing an answer keeps its document and version number, so blank is judged by content: no
 * value and no naoSei.
 */
const apagada = (resposta: RespostaDaPergunta | undefined): boolean => !resposta?.valor && !resposta?.naoSei

/** Quem abriu a página antes da última mudança de outra pessoa não a desfaz sem a ver. */
function podeGuardar(atual: RespostaDaPergunta | undefined, { versao, envio }: Pedido): boolean {
  // Passes when the page saw the current version, when the stored answer came from this same
  // envio, or when the page knew of no answer and the stored one is blank. Over a blank version 3,
  // versao 2 is refused and versao 0 passes.
  return versao === (atual?.versao ?? 0) || atual?.envio === envio || (versao === 0 && apagada(atual))
}

/** A página pode não saber ainda da empresa que outra pessoa pôs ou tirou: quem o sabe é o servidor. */
function semQuemSaiuDoGrupo(
  resposta: RespostaDaImplantacao,
  grupo: RespostaDaImplantacao | null | undefined,
): RespostaDaImplantacao {
  if (resposta.forma !== 'porEmpresa') return resposta
  // The group comes from the answers read in this transaction. With a and b in it, a request for a
  // and saiu keeps only a.
  const ficam = new Set(empresasDoGrupo(grupo).map(({ id }) => id))
  const porEmpresa = Object.entries(resposta.porEmpresa).filter(([id]) => ficam.has(id))
  return { forma: 'porEmpresa', porEmpresa: Object.fromEntries(porEmpresa) }
}

const VAZIA = { valor: null, naoSei: false, nota: '' }
/**
 * A question with no document compares as blank, so clearing what was never answered writes
 * nothing.
 */
const oQueDiz = ({ valor, naoSei, nota }: Pick<RespostaDaPergunta, 'valor' | 'naoSei' | 'nota'> = VAZIA) => ({
  valor,
  naoSei,
  nota,
})

export async function guardarResposta(
  banco: Banco,
  orgId: string,
  pergunta: PerguntaDaImplantacao,
  pedido: Pedido,
): Promise<RespostaAoResponder> {
  const { setor, id: perguntaId } = pergunta
  // Null asks to clear the answer and skips validation; other values are checked before the
  // transaction opens.
  const validada = pedido.valor === null ? null : validarResposta(pergunta, pedido.valor)
  if (validada && !validada.ok) return { ok: false, erros: validada.erros }
  return banco.transacao(async t => {
    const { implantacao, respostas } = await lerTudo(t, orgId)
    const area = implantacao.setores?.[setor]
    if (area?.conferidoEm) return { ok: false, motivo: 'conferido' }
    const atual = respostas.get(perguntaId)
    const dita = validada && semQuemSaiuDoGrupo(validada.valor, respostas.get(EMPRESAS_DO_GRUPO)?.valor)
    // Emptiness is judged after the filter, which may have removed the only companies that had
    // something written.
    const valor = dita && !respostaVazia(dita) ? dita : null
    // Uma nota só explica o que não se sabe.
    const nova = { valor, naoSei: pedido.naoSei, nota: pedido.naoSei ? pedido.nota.trim() : '' }
    // Sending exactly what is stored succeeds even from an old version, without a write or a new
    // number.
    const semMudanca = iguais(nova, oQueDiz(atual))
    if (!semMudanca && !podeGuardar(atual, pedido))
      return { ok: false, motivo: 'conflito', atual: atual && !apagada(atual) ? paraAPagina(atual) : null }

    const reabriu = !semMudanca && !!area?.concluidoEm
    const versao = (atual?.versao ?? 0) + (semMudanca ? 0 : 1)
    const em = agoraEmISO()
    if (!semMudanca) {
      const { quem: por, envio } = pedido
      const guardada = { orgId, setor, perguntaId, ...nova, versao, em, por, envio }
      // The summary below counts from this map, which was read before the write, so the new answer
      // must be put in by hand.
      respostas.set(perguntaId, { id: '', ...guardada })
      t.gravar(caminhoDaResposta(orgId, perguntaId), guardada)
    }
    // The end date is dropped before counting, so the summary already sees the area as reopened.
    const antes = { ...implantacao.setores, ...(area && reabriu && { [setor]: { ...area, concluidoEm: null } }) }
    const resumo = resumirAreas(respostas, antes)
    if (!semMudanca) t.mesclar(caminhoDaImplantacao(orgId), { ...resumo, andouEm: em })
    return {
      ok: true,
      versao,
      progresso: soOProgresso(resumo.setores[setor]),
      reabriu,
      ...(perguntaId === EMPRESAS_DO_GRUPO && { empresas: empresasDoGrupo(valor) }),
    }
  })
}

export const concluirArea = (banco: Banco, orgId: string, setor: AreaDaImplantacao): Promise<RespostaAoConcluir> =>
  banco.transacao(async t => {
    const { implantacao, respostas } = await lerTudo(t, orgId)
    // What is missing is worked out from the answers themselves, not taken from the stored
    // summary.
    const { setores } = resumirAreas(respostas, implantacao.setores)
    const { faltam, concluidoEm, conferidoEm } = setores[setor]
    if (faltam.length) return { ok: false, faltam }
    // Finishing again succeeds and keeps the first date.
    if (concluidoEm || conferidoEm) return { ok: true }
    const em = agoraEmISO()
    const terminada = { ...setores, [setor]: { ...setores[setor], concluidoEm: em } }
    // Counted a second time because the end date affects the area's state.
    t.mesclar(caminhoDaImplantacao(orgId), { ...resumirAreas(respostas, terminada), andouEm: em })
    return { ok: true }
  })
