/*
 * Carries out the decisions already taken for a payroll's expenses against accounts payable. Each
 * line goes through the same path: the old entry is removed if it is being replaced, the new value
 * is reconciled with what exists, and the resulting writes are queued and sent in batches. Blocked
 * lines are collected as sentences while the others go on, but an exception ends the run and is
 * returned with what was done so far. `resumoDaPonte` then turns the tally into text for the
 * screen.
 */
import { motivoParaNaoApagar, veredictoDaContaEmDobro } from '@/beneficios/pagar/veredictoDaConta'
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import type { Dia, Mes } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { conciliarDespesaEsperada } from '@/data/lancamentos/conciliarDespesaEsperada'
import {
  DESPESAS_POR_CHAMADA,
  type Despesa,
  type EscritaDeDespesa,
  idDoComplementoDaConta,
  idSemComplemento,
  ORIGEM_DA_PONTE,
  type RespostaDasDespesas,
} from '@/data/lancamentos/despesa'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { type DecisaoDaPonte, type DecisoesDaPonte, situacaoNoTexto } from './decisoesDaPonte'
import type { LinhaDaPonte } from './ponteDaFolha'

export interface ContasAPagar {
  ler(id: string): Promise<Despesa | null>
  /** Dá a frase da recusa, se houver. */
  apagar(id: string): Promise<string | null>
  /**
   * Answers with the refused writes only; a line whose id is not among them counts as saved.
   */
  gravar(escritas: EscritaDeDespesa[]): Promise<RespostaDasDespesas['recusas']>
}

export interface AplicacaoDaPonte {
  gravadas: number
  substituidas: string[]
  travadas: string[]
  erro: unknown
}

type FechadoAte = string | null | undefined
/**
 * Keeps a line together with all its writes, so that it is counted once however many entries it
 * needed.
 */
type Pendente = { linha: LinhaDaPonte; escritas: EscritaDeDespesa[] }

const MAXIMO_DE_COMPLEMENTOS = 50

const semPontoFinal = (frase: string) => frase.replace(/[.\s]+$/, '')

const naoRegravada = ({ descricao }: LinhaDaPonte, motivo: string) =>
  `${descricao}: ${semPontoFinal(motivo)}. Nada foi regravado nessa linha — acerto manual com o financeiro.`

/**
 * The decision was made on an earlier read, so the entry is judged again as it is now. It must
 * still have the payroll's origin and the value seen then. Returns the reason not to delete, or
 * nothing when deletion may go ahead.
 */
function impedimento(antiga: Despesa, { valorAntigo }: DecisaoDaPonte, hoje: Dia, fechadoAte: FechadoAte) {
  const motivo = motivoParaNaoApagar(antiga, hoje, fechadoAte, {
    eh: ({ origem, valorCentavos }) => origem === ORIGEM_DA_PONTE && valorCentavos === valorAntigo,
    mudou: 'mudou enquanto a folha era lançada',
  })
  const { podeApagar, situacao } = veredictoDaContaEmDobro(antiga, hoje, fechadoAte)
  return podeApagar ? motivo : `ficou ${situacaoNoTexto(situacao)} enquanto a folha era lançada`
}

async function conciliar({ id, ...esperada }: LinhaDaPonte, contas: ContasAPagar, fechadoAte: FechadoAte) {
  const complementos: Despesa[] = []
  // Complements are numbered from 1 and read until the first gap, with a ceiling so the loop
  // always ends.
  while (complementos.length < MAXIMO_DE_COMPLEMENTOS) {
    const complemento = await contas.ler(idDoComplementoDaConta(id, complementos.length + 1))
    if (!complemento) break
    complementos.push(complemento)
  }
  const base = await contas.ler(id)
  const vivas = [...(base ? [base] : []), ...complementos].filter(({ status }) => status !== 'Cancelada')
  const conciliada = conciliarDespesaEsperada({
    id,
    esperada,
    base,
    complementos,
    fechadoAte,
    agora: agoraEmISO(),
    carimbo: esperada.pedidosConsiderados ?? null,
    autor: 'Relançamento da folha',
    motivoDoCancelamento: 'a folha relançada não tem mais este valor nesta linha.',
  })
  // How much the line grows over its entries that aren't cancelled. Expecting 1000.00 with a base
  // of 800.00 and a complement of 150.00 gives 50.00; a line that shrinks gives a negative number.
  return { ...conciliada, aMais: esperada.valorCentavos - somaDe(vivas, um => um.valorCentavos) }
}

const soMudouDePosto = (aMais: number) =>
  `o mês está fechado, e os ${formatarCentavos(aMais)} a mais já contam noutra linha desta folha, que não desce`

/**
 * Feita para ser repetida: a linha que já está certa conta como gravada, e não se grava de novo. Depois de o mês fechar, só
 * entra o que a folha inteira encareceu: o que mudou de posto continua no de antes, e seria pago duas vezes.
 */
export async function aplicarDecisoesDaPonte(
  { decisoes, pode, travadas }: DecisoesDaPonte,
  contas: ContasAPagar,
  hoje: Dia,
  fechadoAte: FechadoAte,
  encareceuCentavos: number,
): Promise<AplicacaoDaPonte> {
  const feito: AplicacaoDaPonte = {
    gravadas: 0,
    substituidas: [],
    travadas: travadas.flatMap(({ motivo }) => motivo ?? []),
    erro: null,
  }
  let fila: Pendente[] = []
  let naFila = 0
  // What the whole payroll went up by and has not yet been used by a line.
  let porLancar = encareceuCentavos

  async function esvaziar() {
    // A queue may hold only lines that were already right. Nothing is sent then, yet they still
    // count as saved below.
    const recusas = naFila ? await contas.gravar(fila.flatMap(({ escritas }) => escritas)) : []
    // A refusal may name a complement, so its id is brought back to the line's own id before the
    // lookup.
    const erros = new Map(recusas.map(({ id, erro }) => [idSemComplemento(id), erro]))
    for (const { linha } of fila) {
      const erro = erros.get(linha.id)
      if (erro) feito.travadas.push(naoRegravada(linha, erro))
      else feito.gravadas++
    }
    fila = []
    naFila = 0
  }

  async function tirarAAntiga(decisao: DecisaoDaPonte): Promise<boolean> {
    const { idAntigo, despesa } = decisao
    const antiga = await contas.ler(idAntigo)
    // Already gone, for example removed by an earlier run that stopped before writing the new
    // line, so the new one may follow.
    if (!antiga) return true
    const apagar = async () => {
      const recusa = await contas.apagar(idAntigo)
      return recusa && `não pôde ser apagado (${semPontoFinal(recusa)})`
    }
    // Deletion is only attempted when the check finds no impediment.
    const motivo = impedimento(antiga, decisao, hoje, fechadoAte) ?? (await apagar())
    if (motivo)
      feito.travadas.push(
        `${despesa.descricao}: o lançamento antigo ${motivo}. A linha nova NÃO foi gravada: acerto manual com o financeiro.`,
      )
    else feito.substituidas.push(`${idAntigo} → ${despesa.id}`)
    return !motivo
  }

  try {
    for (const decisao of pode ? decisoes : []) {
      const { tipo, despesa: linha } = decisao
      // The old entry leaves before the new one is queued, and if it can't leave, the new one is
      // skipped. Otherwise the same cost would stand twice.
      if (tipo === 'travada' || (tipo === 'substituir' && !(await tirarAAntiga(decisao)))) continue
      const { travada, escritas, aMais } = await conciliar(linha, contas, fechadoAte)
      // In a closed month a line may grow only within what is left. With 500.00 to launch, a line
      // up by 300.00 passes and leaves 200.00, so another up by 300.00 is held back. The floor at
      // zero lets lines that don't grow pass even after the balance turns negative.
      const jaConta = aMais > Math.max(0, porLancar) && competenciaFechada(linha.dataCompetencia, fechadoAte)
      if (travada || jaConta) {
        feito.travadas.push(naoRegravada(linha, travada?.motivo ?? soMudouDePosto(aMais)))
        continue
      }
      // A line that shrinks has a negative `aMais` and gives room back to those after it, so the
      // order of the decisions matters.
      porLancar -= aMais
      // Sends what is queued before the limit would be passed, which keeps all the writes of one
      // line in the same call.
      if (naFila + escritas.length > DESPESAS_POR_CHAMADA) await esvaziar()
      fila.push({ linha, escritas })
      naFila += escritas.length
    }
    await esvaziar()
  } catch (erro) {
    // Lines still in the queue at this point appear neither as saved nor as blocked. The caller
    // has to look at `erro` before trusting the tally as complete.
    feito.erro = erro
  }
  return feito
}

/**
 * A single blocked line is enough to change the notice: it then counts both sides and points to
 * the panel. `deFora` tells the caller which of the two it got, and `trocas` is `null` when
 * nothing was replaced.
 */
export function resumoDaPonte({ gravadas, substituidas, travadas }: AplicacaoDaPonte, competencia: Mes) {
  const daFolha = `da folha de ${mesBr(competencia)}`
  const deFora = travadas.length > 0
  const trocados = pluralizar(
    substituidas.length,
    'lançamento antigo (sem a empresa) foi trocado',
    'lançamentos antigos (sem a empresa) foram trocados',
  )
  return {
    aviso: deFora
      ? `${pluralizar(gravadas, 'lançamento entrou', 'lançamentos entraram')}; ${pluralizar(travadas.length, 'ficou de fora', 'ficaram de fora')} por causa de lançamento antigo já pago, no banco ou em mês fechado. O motivo está no quadro.`
      : `${pluralizar(gravadas, `lançamento ${daFolha} foi`, `lançamentos ${daFolha} foram`)} para o Contas a Pagar, por posto.`,
    deFora,
    trocas: substituidas.length
      ? `${trocados} pelos desta empresa. A troca ficou registrada na trilha de auditoria.`
      : null,
  }
}
