/*
 * Turns a bank transaction into a reconciliation line, moves that line between pending and
 * settled, and words the outcome for display. A new line starts pending; settling it stores a
 * trimmed record of the act, and reopening it clears that record. Both steps return a new object
 * and add an entry to the line's short history. The memo and identifier helpers stand apart from
 * this cycle and serve to compare and key lines.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import type { AcaoDoFeito, Ato, EstadoDaLinha, Feito, LinhaDoExtrato, TransacaoDoExtrato } from './tipos'

export const MENOR_MOTIVO = 5
const TITULOS_NO_FEITO = 10
const MUDANCAS_NO_HISTORICO = 5

export const limparMemo = (memo: string | null | undefined): string => (memo ?? '').replace(/\s+/g, ' ').trim()

const LETRAS_DO_MEMO = 60

/** O que do texto do banco também um carimbo antigo guarda. */
export const comecoDoMemo = (memo: string): string => limparMemo(memo).slice(0, LETRAS_DO_MEMO)

/**
 * A missing first memo matches nothing, but two empty ones match. Texts that differ only after the
 * 60th letter count as the same.
 */
export const mesmoMemo = (um: string | undefined, outro: string): boolean =>
  um !== undefined && comecoDoMemo(um) === comecoDoMemo(outro)

/** O motivo arrumado; vazio quando é curto demais. */
export function motivoValido(motivo: string | null | undefined): string {
  // Spaces are collapsed before counting, so padding does not help a short reason: "a     b"
  // counts as 3 letters and is refused.
  const limpo = limparMemo(motivo)
  return limpo.length >= MENOR_MOTIVO ? limpo : ''
}

export type Identificada = Omit<TransacaoDoExtrato, 'memo' | 'tipo'>

/**
 * For 1500 cents going out on 5 March 2026 this gives "~2026-03-05~-1500". The sign is part of it,
 * so an entry and an exit of the same amount differ. Stripping and adding must both use this one
 * format, or a key passed through again would gain a second suffix.
 */
const provaDe = ({ data, valorCentavos }: Identificada) => `~${data}~${valorCentavos}`

/** O identificador que o banco deu. Só sai a prova que é a do próprio movimento: a página pode mandar outra. */
export const fitidSemProva = (linha: Identificada): string =>
  linha.fitid.endsWith(provaDe(linha)) ? linha.fitid.slice(0, -provaDe(linha).length) : linha.fitid

/** Há banco que repete o identificador: com o dia e o valor, ele volta a ser de um movimento só. */
export const chaveDeProva = (linha: Identificada): string => fitidSemProva(linha) + provaDe(linha)

/**
 * Whatever is neither ignored nor created counts as reconciled, including transfers and acts done
 * elsewhere.
 */
function estadoDoFeito({ acao }: Pick<Feito, 'acao'>): EstadoDaLinha {
  if (acao === 'ignorada') return 'ignorada'
  return acao === 'despesa-criada' || acao === 'recebimento-criado' ? 'criada' : 'conciliada'
}

function normalizarFeito(feito: Feito): Feito {
  const { acao, motivo, transferencia } = feito
  const titulos = feito.titulos.filter(({ id }) => id)
  // Titles beyond the tenth survive only as a number, added to those already omitted: 13 titles
  // with 2 omitted earlier store 10 and count 5. Normalising that result again still gives 5.
  const omitidos = Math.max(0, titulos.length - TITULOS_NO_FEITO) + (feito.titulosOmitidos ?? 0)
  return {
    acao,
    // O id fica inteiro: cortado, não acharia mais o título.
    titulos: titulos.slice(0, TITULOS_NO_FEITO).map(({ colecao, id, descricao, criado }) => ({
      colecao,
      id,
      descricao: descricao.slice(0, 60),
      ...(criado && { criado }),
    })),
    ...(omitidos > 0 && { titulosOmitidos: omitidos }),
    ...(motivo && { motivo: motivo.slice(0, 200) }),
    ...(transferencia && {
      transferencia: { ...transferencia, outraContaApelido: transferencia.outraContaApelido.slice(0, 60) },
    }),
    porNome: feito.porNome.slice(0, 60) || 'alguém',
    porUid: feito.porUid?.slice(0, 128) ?? null,
    em: feito.em.slice(0, 30),
  }
}

/**
 * Appends to a copy and keeps the newest five entries, so a sixth change pushes out the oldest.
 */
const comMudanca = (
  { historico }: LinhaDoExtrato,
  tipo: 'feito' | 'desfeito',
  { acao, porNome, em, motivo }: Ato & { acao: AcaoDoFeito; motivo?: string },
) => [...historico, { tipo, acao, porNome, em, ...(motivo && { motivo }) }].slice(-MUDANCAS_NO_HISTORICO)

/**
 * State, record and history all come from the normalised act, so the name and reason in the
 * history carry the same cuts as the record.
 */
export function linhaFeita(linha: LinhaDoExtrato, oQueSeFez: Feito): LinhaDoExtrato {
  const feito = normalizarFeito(oQueSeFez)
  return { ...linha, estado: estadoDoFeito(feito), feito, historico: comMudanca(linha, 'feito', feito) }
}

/**
 * The history entry takes its action from the record being cleared, or "par" if the line had none.
 * Earlier entries stay, so the line still shows that it was once settled.
 */
export const linhaReaberta = (linha: LinhaDoExtrato, ato: Ato, motivo?: string): LinhaDoExtrato => ({
  ...linha,
  estado: 'pendente',
  feito: null,
  historico: comMudanca(linha, 'desfeito', { ...ato, acao: linha.feito?.acao ?? 'par', motivo }),
})

/**
 * Cuts each text to its limit and rounds the cents. When an act is given, the line goes through
 * linhaFeita and is born settled, with that act as its first history entry.
 */
export function novaLinhaDoExtrato(transacao: TransacaoDoExtrato, feito?: Feito | null): LinhaDoExtrato {
  const linha: LinhaDoExtrato = {
    fitid: transacao.fitid.slice(0, 160),
    data: transacao.data.slice(0, 10),
    valorCentavos: Math.round(transacao.valorCentavos),
    memo: transacao.memo.slice(0, 140),
    tipo: transacao.tipo.slice(0, 20),
    ...(transacao.documento && { documento: transacao.documento.slice(0, 40) }),
    estado: 'pendente',
    feito: null,
    historico: [],
  }
  return feito ? linhaFeita(linha, feito) : linha
}

const ROTULOS_DOS_ESTADOS: Record<EstadoDaLinha, string> = {
  pendente: 'Pendente',
  conciliada: 'Conciliada',
  criada: 'Lançamento criado',
  ignorada: 'Ignorada',
}

/**
 * The count includes omitted titles while the names come from the stored ones: 10 stored and 5
 * omitted read as 15 payments, three names and an ellipsis.
 */
function textoDaAcao({ acao, titulos, titulosOmitidos = 0, motivo }: Feito): string {
  const primeiro = titulos[0]?.descricao
  const quantos = titulos.length + titulosOmitidos
  const [depois, entreParenteses] = primeiro ? [`: ${primeiro}`, ` (${primeiro})`] : ['', '']
  const tres = titulos.slice(0, 3).map(({ descricao }) => descricao)
  const textos: Record<AcaoDoFeito, string> = {
    ignorada: `Ignorada: ${motivo || 'sem motivo'}`,
    par: `Casada com ${primeiro || 'um título'}`,
    conjunto:
      quantos === 1
        ? `Baixa em ${primeiro}`
        : `Pagou ${quantos} lançamentos: ${tres.join(', ')}${quantos > 3 ? '…' : ''}`,
    'despesa-criada': `Despesa criada${depois}`,
    'recebimento-criado': `Recebimento criado${depois}`,
    anterior: `Já estava conciliada antes${entreParenteses}`,
    transferencia: motivo || 'Transferência entre contas da empresa',
    fora: `Conciliada por outra tela${entreParenteses}`,
  }
  // An action outside the table, as stored data may hold, falls back to the text for another
  // screen.
  return textos[acao] ?? textos.fora
}

export function descricaoDoFeito({ estado, feito }: Pick<LinhaDoExtrato, 'estado' | 'feito'>): string {
  if (!feito) return ROTULOS_DOS_ESTADOS[estado] ?? ROTULOS_DOS_ESTADOS.pendente
  // An empty time skips the formatter, and the sentence then ends at the name, without a comma.
  const quando = feito.em && dataHoraBr(feito.em)
  return `${textoDaAcao(feito)} · ${feito.porNome || 'alguém'}${quando ? `, ${quando}` : ''}`
}
