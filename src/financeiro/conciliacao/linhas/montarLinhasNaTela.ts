import { pluralizar } from '@/data/texto/basico'
import type { ContaFinanceira } from '../../contas/tipos'
import { baixasAConfirmar } from '../casar/baixasAConfirmar'
import { chaveDeProva, descricaoDoFeito } from '../casar/linha'
import { type LinhaSugerida, sugerirConciliacao } from '../casar/sugerirConciliacao'
import type { Extrato, Titulos } from '../casar/tipos'
import { type CategoriasAprendidas, type RegraDeCategoria, sugerirCategoria } from '../extratos/categorizacaoAuto'
import { partesDaFolha } from './folha'
import { contaCitadaNoMemo, documentoDoMemo, favorecidoDoMemo } from './memo'
import type { FuncionarioDaLinha, LinhaLida, LinhaNaTela, ResolvidasAqui } from './tipos'

type Transacao = LinhaLida['transacao']

export interface PedidoDasLinhas extends Titulos, Pick<Extrato, 'de' | 'ate'> {
  linhas: readonly Transacao[]
  resolvidas: ResolvidasAqui
  contaId?: string
  contas: readonly ContaFinanceira[]
  funcionarios: ReadonlyMap<string, FuncionarioDaLinha>
  /** O nome de cada categoria em que se pode lançar uma despesa. */
  categorias: ReadonlyMap<string, string>
  regras?: readonly RegraDeCategoria[]
  aprendizado?: CategoriasAprendidas
}

const jaLidas = new WeakMap<Transacao, Omit<LinhaLida, 'funcionario'>>()

/** Resolver uma linha refaz a lista; a descrição das que não mudaram não se lê de novo. */
export function lerLinha(transacao: Transacao) {
  if (!jaLidas.has(transacao)) {
    const { fitid, data, valorCentavos, memo } = transacao
    const documento = documentoDoMemo(memo)
    const doMemo = { favorecido: favorecidoDoMemo(memo), documento, documentoDigitos: documento?.digitos ?? null }
    jaLidas.set(transacao, { fitid, transacao, data, valorCentavos, memo, ...doMemo })
  }
  return jaLidas.get(transacao)!
}

type Propostas = Pick<
  LinhaNaTela,
  'candidatos' | 'sugestaoUnica' | 'aConfirmar' | 'folha' | 'contaCitada' | 'categoriaSugerida'
>

const SEM_PROPOSTAS: Propostas = {
  candidatos: [],
  aConfirmar: [],
  folha: [],
  sugestaoUnica: null,
  contaCitada: null,
  categoriaSugerida: null,
}

function situacaoDaLinha(propostas: Propostas): Pick<LinhaNaTela, 'situacao' | 'motivoDaEscolha'> {
  const { sugestaoUnica, candidatos, aConfirmar, folha, contaCitada } = propostas
  if (sugestaoUnica) return { situacao: 'exata', motivoDaEscolha: null }
  if (candidatos.length || aConfirmar.length) return { situacao: 'sugestoes', motivoDaEscolha: 'parecidos' }
  if (folha.length) return { situacao: 'sugestoes', motivoDaEscolha: 'folha' }
  return contaCitada
    ? { situacao: 'sugestoes', motivoDaEscolha: 'transferencia' }
    : { situacao: 'sem', motivoDaEscolha: null }
}

function textoDaSugestao(propostas: Propostas, saiu: boolean): string {
  const { sugestaoUnica, candidatos, aConfirmar, folha, contaCitada, categoriaSugerida } = propostas
  if (aConfirmar[0]) return `${aConfirmar[0].descricao} · já consta como ${saiu ? 'paga' : 'recebida'}, falta confirmar`
  if (sugestaoUnica) return `${sugestaoUnica.descricao} · valor exato`
  if (candidatos[0])
    return `${pluralizar(candidatos.length, 'lançamento parecido', 'lançamentos parecidos')}: ${candidatos[0].descricao}`
  if (folha[0]) return folha[0].texto
  if (contaCitada) return `Transferência ${saiu ? 'para' : 'de'} ${contaCitada.apelido}?`
  return categoriaSugerida ? `Criar despesa em "${categoriaSugerida.nome}"` : ''
}

function quemPropoe(pedido: PedidoDasLinhas, pendentes: readonly Transacao[]) {
  const { contaId, contas, categorias } = pedido
  const baixas = baixasAConfirmar({ ...pedido, contaId, transacoes: pendentes })
  const folhaDe = partesDaFolha(pedido.despesas, contaId)
  const categoriaDe = (memo: string) => {
    const sugerida = sugerirCategoria(memo, pedido.regras, pedido.aprendizado)
    const nome = sugerida && categorias.get(sugerida.categoriaId)
    return nome ? { ...sugerida, nome } : null
  }
  return (linha: LinhaLida, { candidatos, sugestaoUnica }: LinhaSugerida): Propostas => {
    const aConfirmar = baixas.get(linha.fitid) ?? []
    const folha = folhaDe(linha, candidatos)
    const semTitulo = !candidatos.length && !aConfirmar.length && !folha.length
    const contaCitada = semTitulo ? contaCitadaNoMemo(linha.memo, contas, contaId) : null
    const categoriaSugerida = semTitulo && !contaCitada && linha.valorCentavos < 0 ? categoriaDe(linha.memo) : null
    // Com uma baixa à espera, aceitar às cegas outro título do mesmo valor contaria o dinheiro duas vezes.
    const unica = aConfirmar.length ? null : sugestaoUnica
    return { candidatos, sugestaoUnica: unica, aConfirmar, folha, contaCitada, categoriaSugerida }
  }
}

const FEITO_NO_ARQUIVO = {
  ignorada: 'Ignorada (ou registrada como transferência) nesta conta',
  conciliada: 'Conciliada — já está ligada a um lançamento',
}

function comoFeita(linha: LinhaLida, estado: Transacao['estado']): LinhaNaTela {
  const situacao = estado === 'ignorada' ? 'ignorada' : 'conciliada'
  const feitoTexto = linha.transacao.loteId ? descricaoDoFeito(linha.transacao) : FEITO_NO_ARQUIVO[situacao]
  const vazios = { categoriaSugeridaId: null, alerta: null, motivoDaEscolha: null, sugestaoTexto: '' }
  return { ...linha, ...SEM_PROPOSTAS, ...vazios, situacao, feitoTexto }
}

export function montarLinhasNaTela(pedido: PedidoDasLinhas): { linhas: LinhaNaTela[]; avisos: string[] } {
  const estadoDe = (transacao: Transacao) => pedido.resolvidas.get(chaveDeProva(transacao)) ?? transacao.estado
  const fitidsUsados = new Set(pedido.linhas.filter(uma => estadoDe(uma) !== 'pendente').map(({ fitid }) => fitid))
  const sugestoes = sugerirConciliacao({ ...pedido, transacoes: pedido.linhas, fitidsUsados })
  const propor = quemPropoe(
    pedido,
    pedido.linhas.filter(({ fitid }) => !fitidsUsados.has(fitid)),
  )
  const linhas = sugestoes.linhas.map((sugerida, i): LinhaNaTela => {
    const transacao = pedido.linhas[i]!
    const lida = lerLinha(transacao)
    const linha = { ...lida, funcionario: pedido.funcionarios.get(lida.documentoDigitos ?? '') ?? null }
    if (sugerida.jaConciliada) return comoFeita(linha, estadoDe(transacao))
    const propostas = propor(linha, sugerida)
    return Object.assign(linha, propostas, situacaoDaLinha(propostas), {
      categoriaSugeridaId: propostas.categoriaSugerida?.categoriaId ?? null,
      sugestaoTexto: textoDaSugestao(propostas, linha.valorCentavos < 0),
      alerta: transacao.alerta ?? null,
      feitoTexto: null,
    })
  })
  return { linhas, avisos: sugestoes.avisos }
}
