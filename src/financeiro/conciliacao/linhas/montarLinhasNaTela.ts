/*
 * Turns the bank lines of a statement into the rows the screen shows, with their proposals, a
 * situation and a short suggestion text. Lines are first read from their memo and given whoever
 * received the money; sugerirConciliacao then matches the whole list at once, and quemPropoe
 * narrows each answer to what may be offered. Lines already settled skip that last step and only
 * say what was done. Readings of the memo outlive a call in a WeakMap, while the row objects
 * belong to a single call and are filled in at the end. Answers are joined to transactions by
 * position, so the order of the list matters throughout.
 */
import type { Empresa } from '@/cadastro/tipos'
import { pluralizar } from '@/data/texto/basico'
import type { ContaFinanceira } from '../../contas/tipos'
import type { Candidato, Oferta } from '../casar/agendaDeTitulos'
import type { Livros } from '../casar/baixasDaLinha'
import { jaNosLivros } from '../casar/jaNosLivros'
import { chaveDeProva, descricaoDoFeito } from '../casar/linha'
import { procuradorDeQuemRecebeu } from '../casar/quemRecebeu'
import { type LinhaSugerida, sugerirConciliacao } from '../casar/sugerirConciliacao'
import type { DeQuemANomeia, Extrato } from '../casar/tipos'
import { todosOsTitulos } from '../casar/titulo'
import {
  type CategoriasAprendidas,
  type DestinosOferecidos,
  type RegraDeCategoria,
  soComOQueSeOferece,
  sugerirCategoria,
} from '../extratos/categorizacaoAuto'
import {
  comAsEmpresas,
  ehDeQuemPagou,
  ehDinheiroDeOutro,
  type PorDocumento,
  titulosDeQuemALinhaNomeia,
} from './donoDoDocumento'
import { contaDaCasaNoMemo, documentoDoMemo, favorecidoDoMemo } from './memo'
import type { FuncionarioDaLinha, LinhaLida, LinhaNaTela, ResolvidasAqui } from './tipos'

type Transacao = LinhaLida['transacao']
/**
 * Taken from sugerirConciliacao's own parameter, so the callback built here stops compiling if
 * that signature changes.
 */
type SemDuvida = NonNullable<Parameters<typeof sugerirConciliacao>[0]['semDuvida']>

export interface PedidoDasLinhas extends Livros, Pick<Extrato, 'de' | 'ate'> {
  linhas: readonly Transacao[]
  /**
   * Looked up by chaveDeProva; a state found here wins over the one the transaction carries.
   */
  resolvidas: ResolvidasAqui
  contas: readonly ContaFinanceira[]
  /**
   * Keyed by the digits of the document read from the memo.
   */
  funcionarios: ReadonlyMap<string, FuncionarioDaLinha>
  /** O nome de cada categoria em que se pode lançar uma despesa. */
  categorias: ReadonlyMap<string, string>
  regras?: readonly RegraDeCategoria[]
  /** Sem eles, vale o que a regra diz. */
  destinos?: DestinosOferecidos
  aprendizado?: CategoriasAprendidas
  fechadoAte?: string
  /** As da casa: o dinheiro que as nomeia talvez só mude de conta. */
  empresas?: readonly Pick<Empresa, 'id' | 'nome' | 'cnpj'>[]
}

/**
 * One instance serves all calls that bring no cadastrados, so nothing may write to it.
 */
const NINGUEM: PorDocumento = new Map()

type Pedido = PedidoDasLinhas & { cadastrados: PorDocumento }

/**
 * Keyed by object identity: a transaction replaced by a new object is read again, and a dropped
 * one frees its entry. The funcionario stays out because it depends on the request, not on the
 * memo.
 */
const jaLidas = new WeakMap<Transacao, Omit<LinhaLida, 'funcionario'>>()

/** Resolver uma linha refaz a lista; a descrição das que não mudaram não se lê de novo. */
export function lerLinha(transacao: Transacao) {
  if (!jaLidas.has(transacao)) {
    const { fitid, data, valorCentavos, memo } = transacao
    const documento = documentoDoMemo(memo)
    const doMemo = { favorecido: favorecidoDoMemo(memo), documento, documentoDigitos: documento?.digitos ?? null }
    jaLidas.set(transacao, { fitid, transacao, data, valorCentavos, memo, ...doMemo })
  }
  // This is the cached object itself, shared between calls. Copy it before adding fields, as ler
  // does, or one request's data would leak into the next.
  return jaLidas.get(transacao)!
}

type Propostas = Pick<
  LinhaNaTela,
  | 'candidatos'
  | 'sugestaoUnica'
  | 'aConfirmar'
  | 'aConfirmarDeOutros'
  | 'folha'
  | 'contaCitada'
  | 'transferencia'
  | 'recados'
  | 'categoriaSugerida'
>

/**
 * The same arrays go into every settled row, so they must not be changed in place.
 */
const SEM_PROPOSTAS: Propostas = {
  candidatos: [],
  aConfirmar: [],
  aConfirmarDeOutros: [],
  folha: [],
  recados: [],
  sugestaoUnica: null,
  contaCitada: null,
  transferencia: null,
  categoriaSugerida: null,
}

/**
 * The first match wins. A payroll part or a cited account decides the situation only when there
 * are no candidates, baixas or recados. A line left with just aConfirmarDeOutros or a suggested
 * category still counts as 'sem'.
 */
function situacaoDaLinha(propostas: Propostas): Pick<LinhaNaTela, 'situacao' | 'motivoDaEscolha'> {
  const { sugestaoUnica, candidatos, aConfirmar, folha, contaCitada, recados } = propostas
  if (sugestaoUnica) return { situacao: 'exata', motivoDaEscolha: null }
  if (candidatos.length || aConfirmar.length || recados.length)
    return { situacao: 'sugestoes', motivoDaEscolha: 'parecidos' }
  if (folha.length) return { situacao: 'sugestoes', motivoDaEscolha: 'folha' }
  return contaCitada
    ? { situacao: 'sugestoes', motivoDaEscolha: 'transferencia' }
    : { situacao: 'sem', motivoDaEscolha: null }
}

/**
 * The order is not that of situacaoDaLinha: a baixa to confirm speaks before the candidates, and
 * the payroll before a recado. With three candidates and no baixa, the text counts all three but
 * names only the first. A category gives a text even though the situation is 'sem'.
 */
function textoDaSugestao(propostas: Propostas, saiu: boolean): string {
  const { sugestaoUnica, candidatos, aConfirmar, folha, contaCitada, recados, categoriaSugerida } = propostas
  if (sugestaoUnica) return `${sugestaoUnica.descricao} · valor exato`
  if (aConfirmar[0]) return aConfirmar[0].texto
  if (candidatos[0])
    return `${pluralizar(candidatos.length, 'lançamento parecido', 'lançamentos parecidos')}: ${candidatos[0].descricao}`
  if (folha[0]) return folha[0].texto
  if (recados[0]) return recados[0].texto
  if (contaCitada) return `Transferência ${saiu ? 'para' : 'de'} ${contaCitada.apelido}?`
  return categoriaSugerida ? `Criar despesa em "${categoriaSugerida.nome}"` : ''
}

/** De quem é cada título, e quem pagou cada linha; sem o cadastro, nada se sabe disso. */
function donosDasLinhas(pedido: Pedido, porResolver: readonly LinhaLida[], ler: (transacao: Transacao) => LinhaLida) {
  const { sobreOTitulo, cadastrados, contas, contaId } = pedido
  // The titles go in as a function, leaving it to titulosDeQuemALinhaNomeia when to build the
  // list. Without sobreOTitulo each owner is an empty object.
  const nomeados = titulosDeQuemALinhaNomeia(() =>
    todosOsTitulos(pedido).map(({ lado, registro: { id } }) => ({ id, dono: sobreOTitulo?.({ lado, id }) ?? {} })),
  )
  const deQuemANomeia: DeQuemANomeia = transacao => {
    const { peloDocumento, peloNome } = nomeados(ler(transacao as Transacao))
    // The Set drops a group found both by document and by name only if it is the same object; two
    // groups with equal ids would both stay.
    return [...new Set([...peloDocumento, ...peloNome])]
  }
  // Picks the one title of equal value that can be taken without asking, or null. Titles that are
  // someone else's money go first, and exactly one must remain. If iguais was [A, B] and B fell
  // out, A is still accepted only when ehDeQuemPagou confirms it; had A come alone, that check
  // would not run.
  const semDuvida: SemDuvida = (transacao, iguais) => {
    const linha = ler(transacao as Transacao)
    const [um, outro] = iguais.filter(
      igual => !sobreOTitulo || !ehDinheiroDeOutro(linha, sobreOTitulo(igual), cadastrados),
    )
    // An empty list also ends here. A memo that names one of the house's accounts may be a mere
    // transfer, so no title is certain then.
    if (!um || outro || contaDaCasaNoMemo(linha, contas, contaId)) return null
    return iguais.length === 1 || ehDeQuemPagou(linha, nomeados(linha), um, iguais) ? um : null
  }
  /** O dono pagou-o ele próprio, e a linha dele também está por resolver. */
  const temASuaLinha = ({ id, valorCentavos }: Oferta) =>
    porResolver.some(
      linha =>
        Math.abs(linha.valorCentavos) === valorCentavos && nomeados(linha).peloDocumento.some(ids => ids.has(id)),
    )
  return { deQuemANomeia, semDuvida, temASuaLinha }
}

/**
 * Prepares what is common to all lines once, and returns the function that runs per line.
 */
function quemPropoe(pedido: Pedido & ReturnType<typeof donosDasLinhas>) {
  const { categorias, destinos } = pedido
  const responder = jaNosLivros(pedido)
  const categoriaDe = (memo: string) => {
    const sugerida = sugerirCategoria(memo, pedido.regras, pedido.aprendizado)
    const nome = sugerida && categorias.get(sugerida.categoriaId)
    // A category missing from categorias is dropped, even if a rule points to it. Only when
    // destinos is given is the suggestion cut down to what is on offer.
    return nome ? { ...(destinos ? soComOQueSeOferece(sugerida, destinos) : sugerida), nome } : null
  }
  return (linha: LinhaLida, sugerida: LinhaSugerida): Propostas => {
    // Only money going out can become an expense, and a line that already has a single match needs
    // no category. The category is handed to responder below even if it is not shown in the end.
    const categoria = linha.valorCentavos < 0 && !sugerida.sugestaoUnica ? categoriaDe(linha.memo) : null
    const resposta = responder({ ...linha, categoriaId: categoria?.categoriaId }, sugerida)
    const { candidatos, aConfirmar, folha, contaCitada, recados } = resposta
    // aConfirmarDeOutros does not count as an answer, so a line with nothing else still gets its
    // category.
    const semResposta = !candidatos.length && !aConfirmar.length && !folha.length && !recados.length && !contaCitada
    const unica = sugerida.sugestaoUnica
    // Exact baixas from both lists compete with the single suggestion for the same money.
    const baixas = [...aConfirmar, ...resposta.aConfirmarDeOutros].filter(um => um.valorExato)
    // De uma fatura, já se sabe quem a deve.
    const ehDela = (um: Candidato) =>
      um.lado === 'fatura' && !baixas.length
        ? !contaDaCasaNoMemo(linha, pedido.contas, pedido.contaId)
        : pedido.semDuvida(linha.transacao, [um, ...baixas]) === um
    // Com uma baixa do mesmo valor à espera, aceitar às cegas outro título contaria o dinheiro duas vezes.
    const aindaServe =
      unica &&
      candidatos.some(({ id, valorExato }) => valorExato && id === unica.id) &&
      !recados.some(({ pedeUmOlhar }) => pedeUmOlhar) &&
      ehDela(unica) &&
      baixas.every(pedido.temASuaLinha)
    // The suggestion survives only if it is still an exact candidate after responder, no recado
    // asks for a look, its owner raises no doubt, and each exact baixa has a pending line of its
    // own. Take a title of 15000 and a baixa of 15000 with no such line: this becomes null, and
    // the row goes from 'exata' to 'sugestoes'.
    const sugestaoUnica = aindaServe ? unica : null
    // The two fields come after the spread so that they replace whatever resposta holds under
    // those names.
    return { ...resposta, sugestaoUnica, categoriaSugerida: semResposta ? categoria : null }
  }
}

const FEITO_NO_ARQUIVO = {
  ignorada: 'Ignorada (ou registrada como transferência) nesta conta',
  conciliada: 'Conciliada — já está ligada a um lançamento',
}

/**
 * Any state other than 'ignorada' is shown as 'conciliada'. With a loteId the text describes what
 * was recorded; without one, a general sentence has to do.
 */
function comoFeita(linha: LinhaLida, estado: Transacao['estado']): LinhaNaTela {
  const situacao = estado === 'ignorada' ? 'ignorada' : 'conciliada'
  const feitoTexto = linha.transacao.loteId ? descricaoDoFeito(linha.transacao) : FEITO_NO_ARQUIVO[situacao]
  const vazios = { categoriaSugeridaId: null, alerta: null, motivoDaEscolha: null, sugestaoTexto: '' }
  return { ...linha, ...SEM_PROPOSTAS, ...vazios, situacao, feitoTexto }
}

export function montarLinhasNaTela({ cadastrados = NINGUEM, empresas = [], ...resto }: PedidoDasLinhas): {
  linhas: LinhaNaTela[]
  avisos: string[]
} {
  const pedido = { ...resto, cadastrados: comAsEmpresas(cadastrados, empresas) }
  const estadoDe = (transacao: Transacao) => pedido.resolvidas.get(chaveDeProva(transacao)) ?? transacao.estado
  // Whatever is no longer pending, here or in the statement, has its fitid marked as used before
  // matching starts.
  const fitidsUsados = new Set(pedido.linhas.filter(uma => estadoDe(uma) !== 'pendente').map(({ fitid }) => fitid))
  const { quemRecebeu } = procuradorDeQuemRecebeu(pedido.devidos)
  const lidas = new Map<Transacao, LinhaLida>()
  // Gives one row object per transaction within this call. porResolver, the callbacks and the
  // final rows all share it, and the spread keeps the cached reading untouched.
  const ler = (transacao: Transacao): LinhaLida => {
    if (!lidas.has(transacao)) {
      const lida = lerLinha(transacao)
      const funcionario = pedido.funcionarios.get(lida.documentoDigitos ?? '')
      lidas.set(transacao, { ...lida, funcionario: quemRecebeu({ ...lida, funcionario }) })
    }
    return lidas.get(transacao)!
  }
  const porResolver = pedido.linhas.filter(uma => estadoDe(uma) === 'pendente').map(ler)
  const comDonos = { ...pedido, porResolver, ...donosDasLinhas(pedido, porResolver, ler) }
  // Settled lines go in too, since the result is matched to pedido.linhas by index; filtering here
  // would shift every answer.
  const sugestoes = sugerirConciliacao({ ...comDonos, transacoes: pedido.linhas, fitidsUsados })
  const propor = quemPropoe(comDonos)
  const linhas = sugestoes.linhas.map((sugerida, i): LinhaNaTela => {
    const transacao = pedido.linhas[i]!
    const linha = ler(transacao)
    if (sugerida.jaConciliada) return comoFeita(linha, estadoDe(transacao))
    const propostas = propor(linha, sugerida)
    // Fills the shared row in place instead of copying it. The callbacks keep reading the same
    // objects while later lines are still being worked out, so the fields set here must not
    // overwrite those that came from the memo.
    return Object.assign(linha, propostas, situacaoDaLinha(propostas), {
      categoriaSugeridaId: propostas.categoriaSugerida?.categoriaId ?? null,
      sugestaoTexto: textoDaSugestao(propostas, linha.valorCentavos < 0),
      alerta: transacao.alerta ?? null,
      feitoTexto: null,
    })
  })
  return { linhas, avisos: sugestoes.avisos }
}
