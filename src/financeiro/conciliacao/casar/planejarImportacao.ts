/*
 * Plans, without saving anything, what importing a statement does to an account's queues. The
 * transactions are compared with the open queue, the pending lines of other queues and what is
 * already settled; what remains unresolved decides whether a new queue is opened, an existing one
 * continues or nothing is done. Keys from chaveDeProva tie a movement in the statement to its line
 * in a queue. Only changed lots are returned, together with a recalculated header.
 */
import { pluralizar } from '@/data/texto/basico'
import type { ContaFinanceira } from '../../contas/tipos'
import { comONomeConhecido, type JaFeitas, linhasNovas } from './jaFeitas'
import { chaveDeProva, linhaReaberta } from './linha'
import { contarLinhas, distribuirEmLotes, recalcularSessao, saiuComOExtrato, ultimaAcao } from './sessao'
import type {
  ArquivoDaSessao,
  Ato,
  ContaDoExtrato,
  Extrato,
  LinhaDoExtrato,
  LoteDaConciliacao,
  SessaoDeConciliacao,
} from './tipos'

type Saldo = Pick<Extrato, 'saldoCentavos' | 'saldoEm'>

export const SEM_SALDO: Saldo = { saldoCentavos: null, saldoEm: null }

interface Fila {
  cabecalho: SessaoDeConciliacao
  lotes: readonly LoteDaConciliacao[]
}

interface Pedido {
  conta: ContaDoExtrato
  tipoDaConta?: ContaFinanceira['tipo']
  extrato: Extrato
  arquivo: ArquivoDaSessao
  aberta: Fila | null
  /** As outras filas abertas da conta: o que lá está pendente não se pede outra vez. */
  outras?: readonly Fila[]
  jaFeitas: JaFeitas
  novoId: string
  ato: Ato
}

export interface PlanoDaImportacao {
  tipo: 'nova' | 'continua' | 'nada-a-fazer'
  /** Onde estão as linhas por resolver. */
  sessaoId: string | null
  cabecalho: SessaoDeConciliacao | null
  lotes: LoteDaConciliacao[]
  novas: number
  repetidas: number
  jaResolvidas: number
  /** Este arquivo já estava na fila. */
  mesmoArquivo: boolean
  mensagem: string
}

const sessaoVazia = ({ conta, novoId, ato }: Pedido): SessaoDeConciliacao => ({
  id: novoId,
  ...conta,
  ...contarLinhas([]),
  ...ultimaAcao(ato),
  estado: 'aberta',
  lotes: {},
  qtdLotes: 0,
  arquivos: [],
  criadaEm: ato.em,
  concluidaEm: null,
  de: null,
  ate: null,
  ...SEM_SALDO,
  ofxBanco: null,
  ofxConta: null,
})

export function saldoMaisNovo(antes: Saldo, extrato: Saldo): Saldo {
  // On a tie the arriving statement wins: with day 10 saved, another day 10 replaces it and day 9
  // does not. A missing date counts as the earliest, and amount and date move together.
  const vale = extrato.saldoCentavos !== null && (extrato.saldoEm ?? '') >= (antes.saldoEm ?? '')
  const { saldoCentavos, saldoEm } = vale ? extrato : antes
  return { saldoCentavos, saldoEm }
}

/**
 * Importing the same file again moves its entry to the end of arquivos instead of adding a second
 * one.
 */
function comOArquivo(antes: SessaoDeConciliacao, { extrato, arquivo }: Pedido): SessaoDeConciliacao {
  const datas = extrato.transacoes.map(({ data }) => data)
  // The default sort compares text, so the first and last entries are the ends of the period only
  // while days are written year first.
  const dias = [antes.de, antes.ate, extrato.de, extrato.ate, ...datas].filter(dia => dia !== null).sort()
  return {
    ...antes,
    arquivos: [...antes.arquivos.filter(({ hash }) => hash !== arquivo.hash), arquivo],
    de: dias[0] ?? null,
    ate: dias.at(-1) ?? null,
    ...saldoMaisNovo(antes, extrato),
    ofxBanco: extrato.banco ?? antes.ofxBanco,
    ofxConta: extrato.conta ?? antes.ofxConta,
  }
}

function mensagemDe(
  plano: Omit<PlanoDaImportacao, 'mensagem' | 'sessaoId' | 'cabecalho' | 'lotes'>,
  pendentes: number,
): string {
  const faltam = pluralizar(pendentes, 'linha pendente', 'linhas pendentes')
  if (plano.tipo === 'nada-a-fazer') return 'Tudo deste extrato já está conciliado ou ignorado — não há nada a fazer.'
  if (plano.tipo === 'nova')
    return `Conciliação salva, com ${faltam}${plano.jaResolvidas ? ` (${pluralizar(plano.jaResolvidas, 'já resolvida', 'já resolvidas')} antes)` : ''}. Dá para parar e continuar depois.`
  return plano.mesmoArquivo && !plano.novas
    ? `Este arquivo já estava na conciliação aberta desta conta — continue de onde parou: ${faltam}.`
    : `O extrato entrou na conciliação aberta desta conta: ${plano.novas} linha(s) nova(s), ${plano.repetidas} já estavam na fila.`
}

const linhasDa = (fila: Fila | null) => (fila?.lotes ?? []).flatMap(({ linhas }) => linhas)

/** Só se abre uma fila, ou se mexe na aberta, quando o extrato tem algo por resolver. */
export function planejarImportacao(pedido: Pedido): PlanoDaImportacao {
  const { arquivo, aberta, outras = [], ato, jaFeitas } = pedido
  const noutras = outras.flatMap(linhasDa).filter(({ estado }) => estado === 'pendente')
  const transacoes = comONomeConhecido(pedido.extrato.transacoes, [...linhasDa(aberta), ...noutras], jaFeitas, {
    tipo: pedido.tipoDaConta,
  })
  const doExtrato = new Set(transacoes.map(chaveDeProva))
  const ehDele = (linha: LinhaDoExtrato) => doExtrato.has(chaveDeProva(linha))
  // A linha que saiu com um extrato excluído volta a ser pedida quando outro a traz.
  const pelaProva = new Map(noutras.map(linha => [chaveDeProva(linha), linha]))
  // A pending line in another queue blocks the reopening, otherwise the same movement would be
  // asked for in two places.
  const volta = (linha: LinhaDoExtrato) =>
    saiuComOExtrato(linha) && ehDele(linha) && !pelaProva.has(chaveDeProva(linha))
  // Lots without a returning line keep their object, because the comparison by identity further
  // down takes a different object as a changed lot.
  const lotes = (aberta?.lotes ?? []).map(lote =>
    lote.linhas.some(volta)
      ? { ...lote, linhas: lote.linhas.map(uma => (volta(uma) ? linhaReaberta(uma, ato, 'importada de novo') : uma)) }
      : lote,
  )
  const naFila = lotes.flatMap(({ linhas }) => linhas)
  // As das outras filas entram só pela prova: o identificador pode ser aqui o de outra linha.
  const vistas = new Map([...pelaProva, ...naFila.map((linha): [string, LinhaDoExtrato] => [linha.fitid, linha])])
  const { novasLinhas, repetidas, jaResolvidas } = linhasNovas(transacoes, vistas, jaFeitas)
  // Counts just the lines of this statement: a queue with 40 pending, 3 of them in this file, plus
  // 2 new pending ones gives 5.
  const { pendentes } = contarLinhas([...naFila.filter(ehDele), ...novasLinhas])
  // Other queues are searched only when nothing is pending here; includes compares by identity,
  // which works because noutras holds the very objects of those queues.
  const esperaNoutra = pendentes
    ? undefined
    : outras.find(fila => linhasDa(fila).some(um => noutras.includes(um) && ehDele(um)))
  const antes = (esperaNoutra ?? aberta)?.cabecalho ?? sessaoVazia(pedido)
  const resumo = {
    tipo: esperaNoutra || (pendentes && aberta) ? 'continua' : pendentes ? 'nova' : 'nada-a-fazer',
    novas: novasLinhas.length,
    repetidas,
    jaResolvidas,
    mesmoArquivo: antes.arquivos.some(({ hash, excluido }) => hash === arquivo.hash && !excluido),
  } as const
  // With nothing pending here, the count falls back to the lines waiting in another queue, and
  // sessaoId then points to that queue.
  const faltam = pendentes || noutras.filter(ehDele).length
  const plano = { ...resumo, mensagem: mensagemDe(resumo, faltam), sessaoId: faltam ? antes.id : null }
  // A line waiting in another queue changes nothing in this plan's data, so no header or lots go
  // back to be saved.
  if (!pendentes) return { ...plano, cabecalho: null, lotes: [] }
  const reabertos = lotes.filter(lote => !aberta?.lotes.includes(lote))
  const mudados = [...reabertos, ...distribuirEmLotes(antes.id, lotes, novasLinhas)]
  // A lot can be both reopened and given new lines. For the same n the later entry wins, which is
  // the one from distribuirEmLotes, and that call received the lots with their lines already
  // reopened.
  const aGravar = [...new Map(mudados.map(lote => [lote.n, lote])).values()]
  return { ...plano, lotes: aGravar, cabecalho: recalcularSessao(comOArquivo(antes, pedido), aGravar, ato).cabecalho }
}
