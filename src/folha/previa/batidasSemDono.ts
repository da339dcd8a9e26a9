/*
 * Finds the punches of one month that fit no contract and groups them by person in three lists: no
 * record in `quadro`, a day without contract, and after leaving. The month is filtered first; then
 * punches are matched to a ficha by id, and those left unmatched fall back on the name stored with
 * them. All three lists go through the same grouping function, which counts, finds the first and
 * last day, and sorts.
 */
import { dataDaSaida, type FichaNoQuadro } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { compararTexto, paraComparar } from '@/data/texto/basico'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { ehEntrada, mesmoTipo } from '@/escalas/batidas/tiposDeBatida'
import { depoisDaSaida, semContrato } from '../calculo/diaSemContrato'

interface BatidaComNome {
  funcionarioId: string
  funcionarioNome?: string
  tipo?: string
  data: string
}

type Ficha = FichaNoQuadro & Pick<Funcionario, 'nome' | 'empresaId' | 'desligamentoEm' | 'contratacaoCancelada'>

export interface GrupoDeBatidas {
  funcionarioId: string
  nome: string
  quantas: number
  primeiroDia: Dia
  ultimoDia: Dia
  /** A única ficha de hoje com o nome que veio nas batidas. */
  fichaAtualId?: string
  desligamentoEm?: Dia
}

/**
 * Each person in the map has at least one punch, which is what the `!` on the first and last day
 * relies on. `extrasDe` is spread last, so a field it returns replaces the one computed here.
 * Larger groups come first, and ties go by name.
 */
export const agruparBatidasPorPessoa = (
  batidas: readonly BatidaComNome[],
  nomeDe: (funcionarioId: string) => string,
  extrasDe: (funcionarioId: string) => Partial<GrupoDeBatidas>,
): GrupoDeBatidas[] =>
  [...porPessoa(batidas)]
    .map(([funcionarioId, dela]) => {
      const dias = dela.map(({ data }) => diaNoFuso(data)).sort()
      const grupo = { funcionarioId, nome: nomeDe(funcionarioId), quantas: dela.length }
      return { ...grupo, primeiroDia: dias[0]!, ultimoDia: dias.at(-1)!, ...extrasDe(funcionarioId) }
    })
    .sort((a, b) => b.quantas - a.quantas || compararTexto(a.nome, b.nome))

/** A noite que começou no último dia acaba no seguinte: o almoço dela, e a saída. */
const acabaAUltimaNoite = ({ tipo, data }: BatidaComNome, ultimoDia: Dia): boolean =>
  mesmoTipo(tipo, 'Saída') || (!ehEntrada(tipo) && diaNoFuso(data) === somarDias(ultimoDia, 1))

interface PedidoDasBatidas {
  batidas: readonly BatidaComNome[]
  quadro: readonly Ficha[]
  competencia: Mes
  pertenceAEmpresa?: (empresaId: string | undefined) => boolean
}

export function batidasSemDonoDoMes({ batidas, quadro, competencia, pertenceAEmpresa = () => true }: PedidoDasBatidas) {
  // The month is decided by the day in the time zone, not by the raw text of `data`, so a punch
  // near midnight counts in the month of its local day.
  const doMes = batidas.filter(({ data }) => diaNoFuso(data).startsWith(competencia))
  if (!doMes.length) return { semCadastro: [], semContrato: [], depoisDoDesligamento: [] }
  const fichas = mapaPorId(quadro)
  const deCada = porPessoa(doMes)
  const porNome = agruparPor(quadro, ({ nome }) => paraComparar(nome))
  const nomeGuardado = (id: string) => deCada.get(id)?.find(({ funcionarioNome }) => funcionarioNome)?.funcionarioNome
  const nomeDe = (id: string) =>
    fichas.get(id)?.nome ?? nomeGuardado(id) ?? seNaoVeio('funcionarios_quadro', `(ficha apagada — ${id.slice(0, 8)})`)
  /** Homônimos de empresas diferentes não dizem de quem é a batida. */
  const homonimos = (id: string): Ficha[] => {
    // No stored name, or a name that matches no ficha, gives an empty list. Two namesakes in the
    // same company are both returned.
    const achados = (nomeGuardado(id) && porNome.get(paraComparar(nomeGuardado(id)))) || []
    return new Set(achados.map(({ empresaId }) => empresaId)).size === 1 ? achados : []
  }

  // `every` is true for an empty list, so a punch whose name points to no one stays visible
  // whatever the company filter says.
  const semCadastro = doMes.filter(
    ({ funcionarioId: id }) => !fichas.has(id) && homonimos(id).every(({ empresaId }) => pertenceAEmpresa(empresaId)),
  )
  const emQue = (nesseDia: (ficha: Ficha, dia: Dia) => boolean) =>
    doMes.filter(({ funcionarioId, data }) => {
      const ficha = fichas.get(funcionarioId)
      return !!ficha && pertenceAEmpresa(ficha.empresaId) && nesseDia(ficha, diaNoFuso(data))
    })
  // Only for ids taken from `depois`: `emQue` has already found their ficha, and the `!` depends
  // on it.
  const saidaDe = (id: string) => dataDaSaida(fichas.get(id)!)!
  const depois = emQue(depoisDaSaida)
  // One punch that is not the tail of the last night brings in the person with all their later
  // punches. After leaving on 2026-11-10, a lone 'Saída' on the 11th lists no one; add an entry on
  // the 12th and both count.
  const voltaram = new Set(
    depois.flatMap(batida => (acabaAUltimaNoite(batida, saidaDe(batida.funcionarioId)) ? [] : batida.funcionarioId)),
  )
  return {
    semContrato: agruparBatidasPorPessoa(emQue(semContrato), nomeDe, () => ({})),
    semCadastro: agruparBatidasPorPessoa(semCadastro, nomeDe, id => {
      const [unica, outra] = homonimos(id)
      return unica && !outra ? { fichaAtualId: unica.id } : {}
    }),
    depoisDoDesligamento: agruparBatidasPorPessoa(
      depois.filter(({ funcionarioId }) => voltaram.has(funcionarioId)),
      nomeDe,
      id => ({ desligamentoEm: saidaDe(id) }),
    ),
  }
}
