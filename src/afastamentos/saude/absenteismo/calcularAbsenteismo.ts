/*
 * Counts, out of the days on which the schedule expected each person, how many were lost and to
 * which type of absence. For each person it walks the days of the period, drops those that do not
 * count, finds the allocation that expected work and adds the day to shared counters by month,
 * post, client and company. Past values of posts, companies and allocations are looked up by date,
 * so later changes do not move days already counted. Starts of certificates and hours of partial
 * absences are gathered in the same pass, and the counters are read only after the last person.
 */
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { lerDataIso } from '@/data/calendario/fuso'
import { type ComPassado, naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import { trabalhaNoDia } from '@/escalas/agenda/celulas'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import {
  type Ausencia,
  ausenciasParciaisPorDia,
  ausenciasPorDia,
  datasDoPeriodo,
  minutosDasAusenciasParciais,
} from '@/escalas/jornada/ausenciasPorDia'
import { escalaSemRegra, folgaNoFeriado } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { lotacoesVividas, lotadosNoDia } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import { foraDoContrato } from '@/ponto/frequencia/apurarDia'
import {
  type RegistrosDosDias,
  registrosPorPessoa,
  type TipoDeAusencia,
  tipoDaAusencia,
  tiposPorDia,
} from './tipoDaAusencia'

type Pessoa = Partial<
  Pick<Funcionario, 'admissao' | 'desligamentoEm' | 'contratosAnteriores' | 'empresaId' | 'empresasAnteriores'>
>
type PostoDaConta = ComPassado & { nome?: string; clienteId?: string | null; fechaNoFeriado?: boolean }

export interface EntradaDoAbsenteismo extends RegistrosDosDias {
  de: Dia
  ate: Dia
  hoje: Dia
  pessoas: ReadonlyMap<string, Pessoa>
  /** As empresas que se contam; sem isto, todas. */
  pertence?: (empresaId: string | undefined) => boolean
  lotacoes: readonly Lotacao[]
  postos: ReadonlyMap<string, PostoDaConta>
  /**
   * Any truthy answer means a holiday; without this function no day is treated as one.
   */
  feriadoDoPosto?: (postoId: string, dia: Dia) => unknown
  nomeDoCliente?: (id: string) => string | undefined
  nomeDaEmpresa?: (id: string) => string | undefined
}

export interface Contador {
  previstos: number
  ausentes: number
  porTipo: Record<TipoDeAusencia, number>
  /** De 0 a 1; zero quando nada era previsto. */
  indice: number
}

export type Recorte = Contador & { id: string; nome: string }

export interface Absenteismo {
  geral: Contador
  /**
   * Sorted by month, unlike the other cuts, which put the highest index first.
   */
  porMes: (Contador & { competencia: Mes })[]
  porPosto: Recorte[]
  porCliente: Recorte[]
  porEmpresa: Recorte[]
  /** Do domingo ao sábado. */
  inicioPorDiaDaSemana: number[]
  /**
   * Rounded to tenths of an hour: 45 minutes divided by 6 is 7.5, rounds to 8 and becomes 0.8.
   */
  horasAbonadas: number
  /**
   * Counts people, not days, who had at least one allocation without a usable rule on a day
   * examined.
   */
  semEscalaApuravel: number
}

/**
 * Key for days without a post or company, and also the single key of the overall counter.
 */
const SEM_ID = '—'
const zerado = (): Contador => ({
  previstos: 0,
  ausentes: 0,
  porTipo: { saude: 0, falta: 0, lei: 0, outro: 0 },
  indice: 0,
})

/**
 * Adds one expected day, lost only when there is a type. As previstos grows first, the division
 * has at least 1 below it, and ausentes stays equal to the sum of porTipo.
 */
function contar(contadores: Map<string, Contador>, chave: string, tipo: TipoDeAusencia | undefined): void {
  if (!contadores.has(chave)) contadores.set(chave, zerado())
  const contador = contadores.get(chave)!
  contador.previstos++
  if (tipo) {
    contador.ausentes++
    contador.porTipo[tipo]++
  }
  contador.indice = contador.ausentes / contador.previstos
}

/**
 * Equal indexes are ordered by days lost, so 5 of 10 comes before 1 of 2, and then by name.
 */
const recortes = (contadores: Map<string, Contador>, nomeDe: (id: string) => string): Recorte[] =>
  [...contadores]
    .map(([id, contador]) => ({ ...contador, id, nome: nomeDe(id) }))
    .sort((a, b) => b.indice - a.indice || b.ausentes - a.ausentes || compararTexto(a.nome, b.nome))

/**
 * A certificate may be stored as several records, so those with the same grupoId collapse into
 * their earliest date; without a group, the date itself is the key. The caller filters by period
 * afterwards: filtering first would turn a certificate already under way into a new start.
 */
function iniciosDosAtestados(ausencias: readonly Ausencia[]): Dia[] {
  const inicios = new Map<string, Dia>()
  for (const doDia of ausenciasPorDia(ausencias).values())
    for (const { grupoId, data } of doDia.filter(ausencia => tipoDaAusencia(ausencia) === 'saude')) {
      const visto = inicios.get(grupoId || data)
      if (!visto || data < visto) inicios.set(grupoId || data, data)
    }
  return [...inicios.values()]
}

const postoNaData = ({ postos }: EntradaDoAbsenteismo, postoId: string, dia: Dia): PostoDaConta =>
  naData(postos.get(postoId) ?? {}, dia)

/**
 * A holiday matters only on a day the schedule would work. Whether it then becomes a day off
 * depends on the type of schedule and on whether the post closes, both as they stood on that date.
 */
function esperaNoDia(lotacao: Lotacao, dia: Dia, entrada: EntradaDoAbsenteismo): boolean {
  if (!trabalhaNoDia(lotacao, dia)) return false
  if (!entrada.feriadoDoPosto?.(lotacao.postoId, dia)) return true
  const { fechaNoFeriado } = postoNaData(entrada, lotacao.postoId, dia)
  return !folgaNoFeriado(jornadaNaData(lotacao, dia).tipoJornada, fechaNoFeriado)
}

/** As que valiam em cada dia, também as que já acabaram; a de quem saiu vale até o último dia, tenha acabado quando for. */
function lotacoesPorDia(dela: readonly Lotacao[], id: string, { desligamentoEm }: Pessoa) {
  // Built once per person and reused by the returned function for each day; the Set keeps a post
  // held twice from being searched twice.
  const postos = [...new Set(lotacoesVividas(dela).map(({ postoId }) => postoId))]
  return (dia: Dia): Lotacao[] => {
    const doDia = postos.flatMap(postoId => lotadosNoDia(dela, postoId, dia))
    // The fallback is only for someone with a termination date, and only on days for which no
    // allocation was found.
    if (doDia.length || !desligamentoEm) return doDia
    // A null or undefined result becomes an empty list, so the caller can treat both paths alike.
    return [lotacaoNoPeriodo(dela, { id, desligamentoEm }, { de: dia, ate: dia }) ?? []].flat()
  }
}

/** Dos dias em que a escala esperava cada pessoa, quantos se perderam. O futuro não conta. */
export async function calcularAbsenteismo(
  entrada: EntradaDoAbsenteismo,
  acompanhamento?: Acompanhamento,
): Promise<Absenteismo> {
  const { de, ate, hoje, postos, nomeDoCliente, nomeDaEmpresa, pertence } = entrada
  // ISO dates sort as text in calendar order, so the first is the earlier of ate and hoje.
  const fim = [ate, hoje].sort()[0]!
  // With one unreadable date no person is processed and the result comes back zeroed rather than
  // failing.
  const legivel = [de, ate, hoje].every(ehDiaIso)
  const dias = legivel && de <= fim ? datasDoPeriodo(de, fim, Infinity).map(dia => ({ dia, mes: dia.slice(0, 7) })) : []
  const noPeriodo = (dia: Dia) => de <= dia && dia <= fim
  const registrosDe = registrosPorPessoa(entrada)
  const lotacoesDe = porPessoa(entrada.lotacoes)
  const novos = () => new Map<string, Contador>()
  const por = { todos: novos(), mes: novos(), posto: novos(), cliente: novos(), empresa: novos() }
  const inicioPorDiaDaSemana = [0, 0, 0, 0, 0, 0, 0]
  let [minutos, semEscalaApuravel] = [0, 0]

  function contarOsDias(id: string, pessoa: Pessoa, registros: RegistrosDosDias) {
    const tipos = tiposPorDia(registros)
    const lotacoesEm = lotacoesPorDia(lotacoesDe.get(id) ?? [], id, pessoa)
    let semRegra = false
    const contrato = {
      admissao: lerDataIso(pessoa.admissao) ?? undefined,
      desligamento: lerDataIso(pessoa.desligamentoEm) ?? undefined,
      contratosAnteriores: pessoa.contratosAnteriores,
    }
    // The period is the same for everyone, so the list of days was built once, outside this
    // function.
    for (const { dia, mes } of dias) {
      const tipo = tipos.get(dia)
      // A null type removes the day from the count altogether, whereas undefined means no absence:
      // the day can still be expected, and then counts as worked.
      if (foraDoContrato(dia, contrato) || tipo === null) continue
      // The company is that of the month, so someone transferred later keeps earlier months in the
      // former one.
      const empresaId = empresaNoMes(pessoa, mes)
      if (pertence && !pertence(empresaId)) continue
      const doDia = lotacoesEm(dia)
      // Noted even if another allocation lets the day be counted, so a person can appear in this
      // counter and in the totals.
      semRegra ||= doDia.some(escalaSemRegra)
      // The first allocation that expected the person takes the day; with two posts on one date it
      // is still a single expected day.
      const lotacao = doDia.find(uma => !escalaSemRegra(uma) && esperaNoDia(uma, dia, entrada))
      if (!lotacao) continue
      const { clienteId } = postoNaData(entrada, lotacao.postoId, dia)
      // These calls share one day and one type, which keeps the totals by month, post and company
      // equal to the overall one. The client is conditional, so its totals may add up to less.
      contar(por.todos, SEM_ID, tipo)
      contar(por.mes, mes, tipo)
      contar(por.posto, lotacao.postoId || SEM_ID, tipo)
      contar(por.empresa, empresaId || SEM_ID, tipo)
      if (clienteId) contar(por.cliente, clienteId, tipo)
    }
    if (semRegra) semEscalaApuravel++
  }

  function contarAPessoa([id, pessoa]: [string, Pessoa]) {
    const registros = registrosDe(id)
    const { ausencias } = registros
    contarOsDias(id, pessoa, registros)
    // Runs outside the loop over days, so a certificate that starts on a day off is counted too.
    for (const inicio of iniciosDosAtestados(ausencias).filter(noPeriodo)) inicioPorDiaDaSemana[diaDaSemana(inicio)]!++
    for (const [dia, parciais] of ausenciasParciaisPorDia(ausencias))
      if (noPeriodo(dia)) minutos += minutosDasAusenciasParciais(parciais)
  }

  // Must finish before the return below, which reads the counters and sums that contarAPessoa
  // fills.
  await emFatias(legivel ? [...entrada.pessoas] : [], contarAPessoa, acompanhamento)
  return {
    geral: por.todos.get(SEM_ID) ?? zerado(),
    porMes: [...por.mes.keys()].sort().map(competencia => ({ ...por.mes.get(competencia)!, competencia })),
    porPosto: recortes(por.posto, id => postos.get(id)?.nome || 'Sem posto'),
    porCliente: recortes(por.cliente, id => nomeDoCliente?.(id) || id),
    porEmpresa: recortes(por.empresa, id => nomeDaEmpresa?.(id) || id),
    inicioPorDiaDaSemana,
    semEscalaApuravel,
    horasAbonadas: Math.round(minutos / 6) / 10,
  }
}
