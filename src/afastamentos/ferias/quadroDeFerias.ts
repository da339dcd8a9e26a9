/*
 * Builds the vacation board for a given day: who is off today, who leaves soon, whose file says
 * "Férias" with no period to match, whose deadline to take vacations is near or past, and whose
 * earlier vacations are unknown. Records are grouped by person, and each eligible person is then
 * tested against every list, so one person can be in several. The deadline calculation also counts
 * the vacations from before the system. The lists of periods are sorted by date and the deadlines
 * by urgency, with the name breaking ties.
 */
import { feriasVencidas, type PeriodoDasFerias, periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { estaAtivaEm, normalizarSituacao, SITUACAO_FERIAS } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehEmpregado, naoEhFreelancer } from '@/cadastro/vinculo'
import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { Ferias } from '../tipos'
import { comAsDeAntes, feriasDeAntesDoSistema } from './deAntesDoSistema'
import { periodoAquisitivoComSaldo } from './lancamento'

export const DIAS_DE_ALERTA_DO_CONCESSIVO = 90
/**
 * The default window for upcoming vacations, in days from today; janelaDias replaces it.
 */
export const DIAS_DAS_PROGRAMADAS = 60

interface Alguem {
  funcionarioId: string
  nome: string
}

export interface FeriasNoQuadro extends Alguem, PeriodoDasFerias, Pick<Ferias, 'diasGozados' | 'status'> {
  feriasId: string
  retorno: Dia
}

export interface ConcessivoNoQuadro extends Alguem, Pick<Ferias, 'aquisitivoDe' | 'aquisitivoAte'> {
  limiteISO: Dia
  /** Negativo, quando já venceu. */
  diasParaVencer: number
  saldo: number
  vencidos: number
  emDobro: number
}

export interface QuadroDeFerias {
  deFeriasHoje: FeriasNoQuadro[]
  programadas: FeriasNoQuadro[]
  semPeriodo: (Alguem & { porque: string })[]
  concessivo: ConcessivoNoQuadro[]
  /** De quem não se sabe que férias tirou antes deste sistema. */
  semAsDeAntes: Alguem[]
}

/**
 * Called only when no period covers today, so what is left is in the future or over. A future
 * period wins over a finished one: with one that ended on 31/05 and another from 01/09, the reason
 * speaks of 01/09. ISO days sort as text in date order, so plain sort is enough.
 */
function porqueSemPeriodo(periodos: readonly PeriodoDasFerias[], hoje: Dia): string {
  const [proximo] = periodos
    .map(({ inicio }) => inicio)
    .filter(dia => dia > hoje)
    .sort()
  if (proximo) return `a ficha diz "Férias", mas o período lançado só começa em ${diaBr(proximo)}`
  const ultimo = periodos
    .map(({ fim }) => fim)
    .sort()
    .at(-1)
  return ultimo
    ? `a ficha diz "Férias", mas o último período lançado terminou em ${diaBr(ultimo)} — a pessoa já deveria ter voltado`
    : 'a ficha diz "Férias" e não há nenhum período lançado — o ponto está cobrando falta e a compra de VT/VR não sabe a volta'
}

/**
 * Gives the oldest balance's deadline, or null when there is nothing to warn about. The vacations
 * from before the system are added first, because without them those periods would look as if they
 * had never been taken.
 */
function concessivoPerto(ficha: Funcionario, lancadas: readonly Ferias[], hoje: Dia) {
  const { admissao } = ficha
  const registros = comAsDeAntes(ficha, lancadas)
  const aquisitivo = periodoAquisitivoComSaldo(admissao, registros, hoje)
  // An accrual period still running has no balance that must be taken yet.
  if (!aquisitivo?.completo) return null
  const { inicioISO: aquisitivoDe, fimISO: aquisitivoAte, concessivoAteISO: limiteISO } = aquisitivo.periodo
  // If the difference cannot be calculated it counts as zero, so the person shows up as due today
  // and is not dropped from the list.
  const diasParaVencer = diasEntre(hoje, limiteISO) ?? 0
  // Only the upper end is limited: exactly 90 days enters, 91 does not, and a deadline already
  // past gives a negative number and stays on the board.
  if (diasParaVencer > DIAS_DE_ALERTA_DO_CONCESSIVO) return null
  const { vencidos, emDobro } = feriasVencidas(admissao, hoje, registros)
  return { aquisitivoDe, aquisitivoAte, limiteISO, diasParaVencer, saldo: aquisitivo.saldo, vencidos, emDobro }
}

/**
 * Needs an id because the records are matched by it. Interns and PJ pass here, since only
 * freelancers are excluded; the lists that depend on the CLT test for an employee separately.
 */
export const tiraFerias = (ficha: Funcionario, hoje: Dia): boolean =>
  !!ficha.id && naoEhFreelancer(ficha) && estaAtivaEm(ficha, hoje)

interface Pedido {
  hoje: Dia
  registros: readonly Ferias[]
  fichas: readonly Funcionario[]
  janelaDias?: number
}

export function quadroDeFerias({ hoje, registros, fichas, janelaDias = DIAS_DAS_PROGRAMADAS }: Pedido): QuadroDeFerias {
  const quadro: QuadroDeFerias = { deFeriasHoje: [], programadas: [], semPeriodo: [], concessivo: [], semAsDeAntes: [] }
  // An invalid day gives an empty board, since none of the comparisons below would mean anything.
  if (!ehDiaIso(hoje)) return quadro
  const limite = somarDias(hoje, janelaDias)
  const porPessoa = agruparPor(registros, ({ funcionarioId }) => funcionarioId)
  for (const ficha of fichas.filter(ficha => tiraFerias(ficha, hoje))) {
    const quem = { funcionarioId: ficha.id, nome: ficha.nome || 'sem nome' }
    // A person without records still goes through the loop: the status, the deadline and the
    // earlier vacations have to be checked for them too.
    const dela = porPessoa.get(ficha.id) ?? []
    const periodos = dela.flatMap((ferias): FeriasNoQuadro[] => {
      const [{ id, diasGozados, status }, periodo] = [ferias, periodoDasFerias(ferias)]
      // Records without a usable period, cancelled ones among them, stay out of the date lists,
      // but dela keeps them for the deadline calculation.
      if (!periodo) return []
      return [
        {
          ...quem,
          ...periodo,
          feriasId: id,
          retorno: somarDias(periodo.fim, 1),
          diasGozados,
          status: status || 'Programada',
        },
      ]
    })
    // Both ends count, so a one-day vacation today is found.
    const agora = periodos.filter(({ inicio, fim }) => inicio <= hoje && hoje <= fim)
    quadro.deFeriasHoje.push(...agora)
    // Starts strictly after today, so a period never appears here and among those of today at
    // once. The last day of the window is included.
    quadro.programadas.push(...periodos.filter(({ inicio }) => hoje < inicio && inicio <= limite))
    // A vacation under way explains the status; without one, the file and the records disagree and
    // the person is listed with the reason.
    if (!agora.length && normalizarSituacao(ficha.status) === SITUACAO_FERIAS)
      quadro.semPeriodo.push({ ...quem, porque: porqueSemPeriodo(periodos, hoje) })
    // A dobra é da CLT: estágio e PJ não a têm.
    const concessivo = ehEmpregado(ficha) && concessivoPerto(ficha, dela, hoje)
    if (concessivo) quadro.concessivo.push({ ...quem, ...concessivo })
    if (ehEmpregado(ficha) && feriasDeAntesDoSistema(ficha, dela).semResposta.length) quadro.semAsDeAntes.push(quem)
  }
  const porNome = (a: Alguem, b: Alguem) => compararTexto(a.nome, b.nome)
  quadro.deFeriasHoje.sort((a, b) => compararTexto(a.fim, b.fim) || porNome(a, b))
  quadro.programadas.sort((a, b) => compararTexto(a.inicio, b.inicio) || porNome(a, b))
  quadro.semPeriodo.sort(porNome)
  // Smallest number first, which puts the overdue ones, with negative days, at the top.
  quadro.concessivo.sort((a, b) => a.diasParaVencer - b.diasParaVencer || porNome(a, b))
  return quadro
}
