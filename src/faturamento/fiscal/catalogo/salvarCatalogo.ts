/*
 * Saves the fiscal catalogue: checks the municipal codes, merges this person's edits with what is
 * stored now, gathers the confirmations and writes everything in one setItem call. The merge
 * compares three normalised documents: the one at opening, the edited one and the current one.
 * Confirmations are signed over the edited one, so they cover what was on screen and not the
 * merged result. Any refusal comes back as a sentence, and null means it was saved.
 */
import { apagarCampo, unirNaLista } from '@nuvem/cliente/banco'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import { setItem } from '@/data/gravacao/itens'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { percentualEmTexto } from '@/data/texto/numeros'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { faixaLegalDoIss } from '../codigos'
import type { MunicipioFiscal, ServicosFiscais } from '../tipos'
import {
  aliquotaForaDaFaixa,
  type DocumentoDoCatalogo,
  documentoDoCatalogo,
  itensDoCatalogo,
  problemaNosCodigosMunicipais,
  resumoDaAlteracao,
} from './documentoDoCatalogo'

interface Pedido {
  /** O que estava guardado quando se começou a editar. */
  aoAbrir: ServicosFiscais
  /** O que está guardado agora. */
  lido: ServicosFiscais
  /**
   * The whole catalogue as it appears on screen, not just the changed fields.
   */
  editado: ServicosFiscais
  /** O que o administrador marcou ou desmarcou desde a última gravação. */
  marcas: Record<string, boolean>
  autor: { por: string; porUid: string }
  baseLegal: BaseParaCalculo
}

function oContadorConferiu({ nome, uf, ibge }: MunicipioFiscal, pct: number, baseLegal: BaseParaCalculo) {
  // Call it only after a rate was found outside the range with this same baseLegal; the non-null
  // assertion counts on the range existing.
  const { minimaPct, maximaPct } = faixaLegalDoIss(hoje(), baseLegal)!
  return pedirConfirmacao({
    titulo: `Confirmar a alíquota de ISS de ${nome || ibge}?`,
    tom: 'atencao',
    mensagem: 'A alíquota está fora da faixa da lei. Confirme só se o contador conferiu esse número.',
    detalhes: [
      { rotulo: 'Município', valor: `${nome}${uf ? `/${uf}` : ''} (IBGE ${ibge})` },
      { rotulo: 'Alíquota cadastrada', valor: percentualEmTexto(pct) },
      { rotulo: 'Faixa da lei', valor: `${percentualEmTexto(minimaPct)} a ${percentualEmTexto(maximaPct)}` },
    ],
    aviso: 'Se não confirmar, este município fica sem a confirmação e o resto da configuração é salvo normalmente.',
    confirmar: 'O contador conferiu',
    cancelar: 'Deixar a confirmar',
  })
}

/** Assina-se o que a pessoa via: o que um colega mudou enquanto isso continua a confirmar. */
async function confirmacoesAGravar(visto: DocumentoDoCatalogo, { marcas, autor, baseLegal }: Pedido) {
  const itens = itensDoCatalogo(visto)
  const confirmacoes: Record<string, object> = {}
  // Runs one mark at a time, so two rates out of range ask two questions in sequence instead of
  // opening both dialogs together.
  for (const [chave, marcada] of Object.entries(marcas)) {
    const item = itens.get(chave)
    // Unmarking needs an explicit deletion, because the write merges and a key merely left out
    // would survive.
    if (!marcada) confirmacoes[chave] = apagarCampo()
    // A mark whose item is no longer in the document is skipped, so nothing is signed for it.
    if (!marcada || !item) continue
    const fora = item.municipio ? aliquotaForaDaFaixa(item.municipio, hoje(), baseLegal) : null
    // Declining leaves no entry for this key, and the loop goes on to the other marks.
    if (fora !== null && !(await oContadorConferiu(item.municipio!, fora, baseLegal))) continue
    confirmacoes[chave] = { ...autor, em: agoraEmISO(), assinatura: item.assinatura, foraDaFaixa: fora !== null }
  }
  return confirmacoes
}

/** Devolve a frase do que impediu, ou nada. */
export async function salvarCatalogo(pedido: Pedido): Promise<string | null> {
  const { aoAbrir, lido, editado, marcas, autor } = pedido
  const problema = problemaNosCodigosMunicipais(editado)
  if (problema) return problema
  let documento: DocumentoDoCatalogo
  try {
    // All three sides take the same normalisation, so the merge sees only differences in content.
    // An exception here becomes the returned message and nothing is written.
    const [era, meu, dele] = [aoAbrir, editado, lido].map(documentoDoCatalogo)
    documento = juntarOuRecusar(era!, meu!, dele!)
  } catch (erro) {
    return mensagemDeErro(erro)
  }
  // Comes after the merge, so nobody is asked about a rate in a save that is going to be refused.
  const confirmacoes = await confirmacoesAGravar(documentoDoCatalogo(editado), pedido)
  // Only marks that produced an entry reach the history; a declined confirmation is not reported
  // as made.
  const gravadas = Object.entries(marcas).filter(([chave]) => chave in confirmacoes)
  try {
    // In ibscbs the deletion marker comes before the spread, so a 2027 rate present in the
    // document replaces it and only a missing one is erased. History entries are added to the
    // existing list, not written over it.
    await setItem('config', 'servicos_fiscais', {
      ...documento,
      // A gravação mescla: a alíquota apagada na tela voltaria.
      ibscbs: { cbsPct2027: apagarCampo(), ...documento.ibscbs },
      ...(gravadas.length > 0 && { confirmacoes }),
      alteracoes: unirNaLista({ ...autor, em: agoraEmISO(), resumo: resumoDaAlteracao(lido, documento, gravadas) }),
      atualizadoPorUid: autor.porUid,
      atualizadoPorNome: autor.por,
    })
    return null
  } catch (erro) {
    const oQue = 'salvar a configuração fiscal'
    return recusaDaTrava(erro, { oQue, colecao: 'config', doc: 'servicos_fiscais', antes: lido, depois: documento })
  }
}
