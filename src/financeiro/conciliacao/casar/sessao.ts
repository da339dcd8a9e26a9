/*
 * Pure functions that hold a reconciliation session as one header plus numbered lots of statement
 * lines. A change to a line finds it inside its lot, checks its state and returns a new lot;
 * recalcularSessao then folds the changed lots into the header's counts and state. Inputs are
 * never mutated, and the operations on a line or on closing a session report a refusal as text in
 * `recusa` instead of throwing, so callers must check that field before using the rest.
 */
import { paraMs } from '@/data/calendario/fuso'
import { chaveDeProva, descricaoDoFeito, linhaFeita, linhaReaberta, MENOR_MOTIVO, motivoValido } from './linha'
import type {
  Ato,
  Contagem,
  Feito,
  LinhaDoExtrato,
  LoteDaConciliacao,
  SessaoDeConciliacao,
  TransacaoDoExtrato,
} from './tipos'

const LINHAS_POR_LOTE = 200

export const idDoLote = (sessaoId: string, n: number): string => `${sessaoId}_${n}`

/**
 * Doubles as the list of resolved states: contarLinhas counts a state without an entry here as
 * pending.
 */
const CAMPO_DO_ESTADO = { conciliada: 'conciliadas', criada: 'criadas', ignorada: 'ignoradas' } as const

/**
 * Pending lines of +500 and -300 give valorPendenteCentavos 800, entradas 500 and saidas 300: all
 * three are magnitudes, and the first is the sum of the other two.
 */
export function contarLinhas(linhas: readonly Pick<LinhaDoExtrato, 'estado' | 'valorCentavos'>[]): Contagem {
  const contagem = {
    total: linhas.length,
    pendentes: 0,
    conciliadas: 0,
    criadas: 0,
    ignoradas: 0,
    valorPendenteCentavos: 0,
    entradasPendentesCentavos: 0,
    saidasPendentesCentavos: 0,
  }
  for (const { estado, valorCentavos } of linhas) {
    const campo = CAMPO_DO_ESTADO[estado as keyof typeof CAMPO_DO_ESTADO]
    contagem[campo ?? 'pendentes']++
    if (campo) continue
    contagem.valorPendenteCentavos += Math.abs(valorCentavos)
    contagem[valorCentavos > 0 ? 'entradasPendentesCentavos' : 'saidasPendentesCentavos'] += Math.abs(valorCentavos)
  }
  return contagem
}

/** Os lotes que mudaram ou nasceram: primeiro se completa o último. */
export function distribuirEmLotes(
  sessaoId: string,
  lotes: readonly LoteDaConciliacao[],
  novasLinhas: readonly LinhaDoExtrato[],
): LoteDaConciliacao[] {
  const ultimo = lotes.toSorted((a, b) => a.n - b.n).at(-1)
  // With 150 lines in the last lot and 120 new ones, vagas is 50: that lot is returned filled to
  // 200 and the other 70 open lot n + 1. The clamp keeps an oversized lot from giving a negative
  // start index below.
  const vagas = ultimo ? Math.max(0, LINHAS_POR_LOTE - ultimo.linhas.length) : 0
  const mudados: LoteDaConciliacao[] = []
  if (ultimo && vagas && novasLinhas.length)
    mudados.push({ ...ultimo, linhas: [...ultimo.linhas, ...novasLinhas.slice(0, vagas)] })
  // Starts where the top-up stopped, so no line is repeated or lost. With no lots yet, vagas is 0
  // and numbering begins at 0.
  for (let i = vagas, n = (ultimo?.n ?? -1) + 1; i < novasLinhas.length; i += LINHAS_POR_LOTE, n++)
    mudados.push({ id: idDoLote(sessaoId, n), sessaoId, n, linhas: novasLinhas.slice(i, i + LINHAS_POR_LOTE) })
  return mudados
}

/**
 * temPendente is derived from the lines at each call, so build the record after the last change to
 * the lot. The lot's id is left out of it.
 */
export const loteParaGravar = ({ sessaoId, n, linhas }: LoteDaConciliacao, { empresaId }: SessaoDeConciliacao) => ({
  sessaoId,
  n,
  linhas,
  empresaId,
  temPendente: linhas.some(({ estado }) => estado === 'pendente'),
})

type Lote = LoteDaConciliacao | null | undefined
/**
 * `recusa` is the discriminant: only when it is null do `lote` and `linhaAntes` exist.
 */
type LinhaDoLote = { lote: LoteDaConciliacao; linhaAntes: LinhaDoExtrato; recusa: null } | { recusa: string }

/** A linha, se ainda está como quem age a viu. */
export function acharLinha(lote: Lote, fitid: string, esperada: 'pendente' | 'feita'): LinhaDoLote {
  if (!lote?.linhas?.length) return { recusa: 'Não achei esta parte da conciliação — recarregue a tela.' }
  const linhaAntes = lote.linhas.find(linha => linha.fitid === fitid)
  if (!linhaAntes) return { recusa: 'Esta linha não está nesta conciliação.' }
  // 'feita' stands for every state other than 'pendente', hence the comparison of two booleans
  // rather than of the states.
  if ((linhaAntes.estado === 'pendente') === (esperada === 'pendente')) return { lote, linhaAntes, recusa: null }
  return esperada === 'pendente'
    ? { recusa: `Esta linha já foi resolvida (${descricaoDoFeito(linhaAntes)}) — a tela foi atualizada.` }
    : { recusa: 'Esta linha já está pendente — alguém desfez antes. A tela foi atualizada.' }
}

function trocarLinha(achada: LinhaDoLote, mudar: (linha: LinhaDoExtrato) => LinhaDoExtrato): LinhaDoLote {
  if (achada.recusa !== null) return achada
  // Matches by reference to the object acharLinha found, so another line with an equal fitid stays
  // as it is. The result still carries linhaAntes as it was before the change.
  const linhas = achada.lote.linhas.map(linha => (linha === achada.linhaAntes ? mudar(linha) : linha))
  return { ...achada, lote: { ...achada.lote, linhas } }
}

export function marcarLinhaFeita(lote: Lote, fitid: string, feito: Feito): LinhaDoLote {
  const achada = acharLinha(lote, fitid, 'pendente')
  // A refusal from acharLinha wins over this one, and only ignoring a line demands a reason.
  if (!achada.recusa && feito.acao === 'ignorada' && !motivoValido(feito.motivo))
    return { recusa: `Diga o motivo de ignorar esta linha (pelo menos ${MENOR_MOTIVO} letras).` }
  return trocarLinha(achada, linha => linhaFeita(linha, feito))
}

export const reabrirLinha = (lote: Lote, fitid: string, ato: Ato, motivo?: string): LinhaDoLote =>
  trocarLinha(acharLinha(lote, fitid, 'feita'), linha => linhaReaberta(linha, ato, motivo))

export const ultimaAcao = ({ em, porNome, porUid }: Ato) => ({
  ultimaAcaoEm: em,
  ultimaAcaoPor: porNome,
  ultimaAcaoPorUid: porUid,
})

/**
 * Works from the per-lot counts stored in the header, so only the lots that changed have to be
 * passed in.
 */
export function recalcularSessao(antes: SessaoDeConciliacao, lotesMudados: readonly LoteDaConciliacao[], ato: Ato) {
  // Fresh counts must be spread last to replace the stored ones of the same n; adding them instead
  // would count a lot twice.
  const lotes = {
    ...antes.lotes,
    ...Object.fromEntries(lotesMudados.map(({ n, linhas }) => [n, contarLinhas(linhas)])),
  }
  const soma = contarLinhas([])
  for (const doLote of Object.values<Contagem>(lotes))
    for (const campo of Object.keys(soma) as (keyof Contagem)[]) soma[campo] += doLote[campo]
  // An empty session never concludes, and one in state 'encerrada' neither concludes nor reopens
  // here. If lot 0 had the last 2 pending lines and comes back with none, the sum reaches 0 and
  // the session concludes.
  const concluiuAgora = antes.estado === 'aberta' && !soma.pendentes && soma.total > 0
  const reabriuAgora = antes.estado === 'concluida' && soma.pendentes > 0
  // Order matters: the new totals override those in `antes`, and the conditional state comes last.
  // Since n starts at 0, n + 1 is the number of lots, and qtdLotes never shrinks.
  const cabecalho: SessaoDeConciliacao = {
    ...antes,
    ...soma,
    ...ultimaAcao(ato),
    lotes,
    qtdLotes: Math.max(antes.qtdLotes, ...lotesMudados.map(({ n }) => n + 1)),
    ...(concluiuAgora && { estado: 'concluida', concluidaEm: ato.em }),
    ...(reabriuAgora && { estado: 'aberta', concluidaEm: null }),
  }
  return { cabecalho, concluiuAgora, reabriuAgora }
}

export function encerrarSessao(
  antes: SessaoDeConciliacao,
  porQue: string,
  ato: Ato,
): { cabecalho: SessaoDeConciliacao; recusa: string | null } {
  // What motivoValido returns is what gets stored, not the raw text.
  const motivo = motivoValido(porQue)
  const recusar = (recusa: string) => ({ cabecalho: antes, recusa })
  if (antes.estado !== 'aberta') return recusar('Esta conciliação já não está aberta — a tela foi atualizada.')
  if (!motivo)
    return recusar(
      `Escreva por que esta conciliação vai ser encerrada com linhas pendentes (pelo menos ${MENOR_MOTIVO} letras).`,
    )
  return {
    cabecalho: { ...antes, ...ultimaAcao(ato), estado: 'encerrada', encerrada: { ...ato, motivo } },
    recusa: null,
  }
}

/**
 * Written into the reason by retirarLinhasDoExtrato and read back by saiuComOExtrato; lines
 * already saved with this text would no longer be recognised if it changed.
 */
export const EXTRATO_EXCLUIDO = 'Extrato excluído: '

export const saiuComOExtrato = ({ feito }: LinhaDoExtrato): boolean =>
  feito?.acao === 'ignorada' && !!feito.motivo?.startsWith(EXTRATO_EXCLUIDO)

export const JA_IGNORADA = 'Ignorada de vez nesta conta antes'

/** `manter` são as linhas que outro arquivo da mesma fila também trouxe. */
export function retirarLinhasDoExtrato(
  lotes: readonly LoteDaConciliacao[],
  transacoes: readonly TransacaoDoExtrato[],
  motivo: string,
  ato: Ato,
  manter: readonly TransacaoDoExtrato[] = [],
) {
  // Lines are matched by proof key, and a key also present in `manter` is dropped, so a line
  // another file still supports is not withdrawn.
  const soDeste = new Set(transacoes.map(chaveDeProva))
  for (const transacao of manter) soDeste.delete(chaveDeProva(transacao))
  const sai = (linha: LinhaDoExtrato) => soDeste.has(chaveDeProva(linha))
  const pendente = (linha: LinhaDoExtrato) => linha.estado === 'pendente' && sai(linha)
  const feito: Feito = { acao: 'ignorada', titulos: [], motivo: `${EXTRATO_EXCLUIDO}${motivo}`, ...ato }
  const dele = lotes.flatMap(({ linhas }) => linhas.filter(sai))
  const feitas = dele.filter(({ estado }) => estado !== 'pendente')
  // Leaves the lines somebody resolved in this session's work. Those marked 'anterior', ignored
  // with JA_IGNORADA or already withdrawn with an excluded statement go to jaResolvidas. Of 10
  // matching lines with 6 pending and 1 'anterior', retiradas is 6, jaResolvidas 1 and trabalhadas
  // holds 3; these last are reported, not changed.
  const trabalhadas = feitas.filter(
    linha => linha.feito?.acao !== 'anterior' && linha.feito?.motivo !== JA_IGNORADA && !saiuComOExtrato(linha),
  )
  return {
    lotesMudados: lotes
      .filter(({ linhas }) => linhas.some(pendente))
      .map(lote => ({
        ...lote,
        linhas: lote.linhas.map(linha => (pendente(linha) ? linhaFeita(linha, feito) : linha)),
      })),
    retiradas: dele.length - feitas.length,
    jaResolvidas: feitas.length - trabalhadas.length,
    trabalhadas,
  }
}

export const PRESENCA_VALE_POR_MS = 150_000

export const presentesNaSessao = (
  presenca: SessaoDeConciliacao['presenca'],
  meuUid: string | null | undefined,
  agoraMs: number,
) =>
  Object.entries(presenca ?? {})
    .flatMap(([uid, marca]) => {
      // A mark without a readable time becomes infinitely old and is dropped. Up to a minute in
      // the future is tolerated, for clocks that disagree, and shows as 0 seconds ago.
      const ha = agoraMs - (paraMs(marca?.em) ?? -Infinity)
      if (uid === meuUid || ha < -60_000 || ha > PRESENCA_VALE_POR_MS) return []
      return [{ uid, nome: marca.nome?.slice(0, 80) || 'Alguém', haSegundos: Math.max(0, Math.round(ha / 1000)) }]
    })
    .sort((a, b) => a.haSegundos - b.haSegundos)
