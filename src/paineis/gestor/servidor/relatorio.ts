/*
 * Turns the lines of a round into a stored report. guardarRelatorio gets the text from redigir,
 * which calls the model only when there are lines and falls back to a counted summary when the
 * model gives none, and then creates the document in a transaction. lerCargo supplies the role the
 * text is written for: the default one, with the organisation's own changes applied.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { emLista, pluralizar } from '@/data/texto/basico'
import {
  aplicarConhecimento,
  baseDeCargosPadrao,
  type CargoDaBase,
  type ConhecimentoDoGestor,
} from '../ajustes/baseDeCargos'
import { DOCUMENTO_PRIVADO_DO_GESTOR, type NivelDoCargo, normalizarConfigPrivada } from '../ajustes/configDoGestor'
import { fraseDoNaoOlhado } from '../cobranca'
import type { SetorDoGestor } from '../setores'
import type { LinhaDoRelatorioDoGestor, RelatorioDoGestor } from '../tipos'
import { escreverComIa, type PedidoDeTexto } from './textoDaIa'

/** O cargo para quem se escreve, com o que a empresa pôs no lugar do texto padrão. */
export async function lerCargo(
  { banco }: Meios,
  ambiente: string,
  setor: SetorDoGestor,
  nivel: NivelDoCargo,
): Promise<CargoDaBase> {
  // The ! relies on the default base having an entry for this sector and level; without one,
  // padrao.id below would throw.
  const padrao = baseDeCargosPadrao().find(cargo => cargo.setor === setor && cargo.nivel === nivel)!
  return aplicarConhecimento(
    padrao,
    await banco.ler<ConhecimentoDoGestor>(`orgs/${ambiente}/gestor_conhecimento/${padrao.id}`),
  )
}

const URGENTES_NO_RESUMO = 3

function resumoSemIa(linhas: readonly LinhaDoRelatorioDoGestor[]): string {
  const urgentes = linhas.filter(({ gravidade }) => gravidade === 'alto')
  const total = pluralizar(linhas.length, 'assunto pendente', 'assuntos pendentes')
  if (!urgentes.length) return `${total}, nenhum urgente.`
  // With five urgent lines, three are named and outros is 2, so the list ends by counting the
  // other two. With three or fewer it is zero or negative and nothing is added.
  const outros = urgentes.length - URGENTES_NO_RESUMO
  const nomes = urgentes.slice(0, URGENTES_NO_RESUMO).map(({ rotulo }) => rotulo)
  if (outros > 0) nomes.push(pluralizar(outros, 'outro', 'outros'))
  return `${total}. Urgente: ${emLista(nomes)}.`
}

/** O texto da IA ou, sem ela, a lista e o motivo. O que não se pôde olhar nunca passa por "nada". */
async function redigir(meios: Meios, pedido: PedidoDeTexto, falhas: RelatorioDoGestor['falhas']) {
  const { linhas } = pedido
  const naoOlhado = fraseDoNaoOlhado(falhas.map(({ fonte }) => fonte))
  const semIa = { comIa: false, linhas: [...linhas] }
  // No lines means no model call and no consumption. semIaPorque still separates a sector with
  // nothing pending from one that was seen only in part.
  if (!linhas.length) {
    const [resumo, semIaPorque] = naoOlhado ? [naoOlhado, 'olhado-em-parte'] : ['Nada pendente.', 'sem-pendencias']
    return { ...semIa, resumo, semIaPorque, consumo: null }
  }
  const texto = await escreverComIa(meios, pedido)
  // naoOlhado follows either text, so failed sources are mentioned even when the model wrote the
  // summary; trim removes the space left when there is nothing to add.
  const resumo = `${texto.ok ? texto.resumo : resumoSemIa(linhas)} ${naoOlhado}`.trim()
  if (!texto.ok) return { ...semIa, resumo, semIaPorque: texto.motivo, consumo: texto.consumo }
  return {
    comIa: true,
    semIaPorque: null,
    resumo,
    linhas: linhas.map(linha => ({ ...linha, porQue: texto.porQue.get(linha.id) ?? '' })),
    consumo: texto.consumo,
  }
}

type Cabecalho = Pick<RelatorioDoGestor, 'setor' | 'dia' | 'em' | 'descartes' | 'falhas'>

export async function guardarRelatorio(meios: Meios, ambiente: string, cabecalho: Cabecalho, pedido: PedidoDeTexto) {
  const escrito = { ...cabecalho, ...(await redigir(meios, pedido, cabecalho.falhas)) }
  const { setor } = cabecalho
  // The text is ready before the transaction opens, which keeps the slow model call outside it.
  await meios.banco.transacao(async t => {
    // Só agora: a IA pode demorar um minuto, e nele o Admin pode ter tirado alguém.
    const { leitores } = normalizarConfigPrivada(await t.ler(`orgs/${ambiente}/config/${DOCUMENTO_PRIVADO_DO_GESTOR}`))
    const relatorio: Omit<RelatorioDoGestor, 'id'> = {
      ...escrito,
      leitores: setor === 'diretor' ? [] : leitores[setor],
    }
    t.criar(`orgs/${ambiente}/gestor_relatorios/${novoId()}`, relatorio)
  })
  // The caller gets the text and the header, without the readers or the new id.
  return escrito
}
