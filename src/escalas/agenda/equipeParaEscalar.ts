/*
 * Builds the list of people who could be put on one post on one day, together with what weighs
 * against each of them. equipeParaEscalar keeps the employees active on that day, turns each into
 * a Candidato and sorts them; a blocked person stays in the list and carries the reason along.
 * impedimento and cuidados read that record later, the first giving a single blocking reason and
 * the second a list of warnings. filtrarEquipe and contagemPorGrupo work on the finished list and
 * change nothing in it.
 */
import { aindaNaoEntrou, estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { tipoDeVinculo } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import { afastadaNoDia, rotuloDoPeriodo } from '../jornada/escalaZerada'
import type { Lotacao, LotacaoValendo, Turno, VinculoDoTurno } from '../tipos'
import type { Expedientes } from '../valendo/expedientes'
import { lotacoesValendo } from '../valendo/lotacoesValendo'
import { valeOTurno } from '../valendo/turnosValendo'
import { trabalhaNoDia } from './celulas'
import { SEM_CARGO } from './efetivo'

/** Na ordem em que aparecem. */
export const gruposDaEquipe = () => ({
  posto: 'Deste posto',
  freelancer: 'Freelancers',
  'outro-posto': 'De outro posto',
  'sem-posto': seNaoTemPosto('Sem posto (reserva)'),
})
export type GrupoDaEquipe = keyof ReturnType<typeof gruposDaEquipe>
/**
 * The position in this list is the sort rank. A group left out would get -1 from indexOf and jump
 * to the top, and the type does not catch that, so a new group must be added here too.
 */
const ORDEM_DOS_GRUPOS: readonly GrupoDaEquipe[] = ['posto', 'freelancer', 'outro-posto', 'sem-posto']

export const semPostoFixo = (): string => seNaoTemPosto('Sem posto fixo')

export interface Candidato {
  funcionarioId: string
  nome: string
  cargo: string
  vinculo: VinculoDoTurno
  postoAtual: string
  grupo: GrupoDaEquipe
  jaNesteDia: boolean
  impedidoPor: string | null
  afastadaPor: string | null
  conflitoTurno: string | null
  /**
   * Filled only for the 'outro-posto' group. A freelancer with a lotação at another post stays in
   * 'freelancer' and gets null here.
   */
  ocupadaPelaJornada: string | null
  semRosto: boolean
}

interface Pedido {
  postoId: string
  data: Dia
  funcionarios: readonly Funcionario[]
  escalas: readonly Lotacao[]
  expedientes: Expedientes
  nomeDoPosto: (postoId: string) => string | null | undefined
  turnosDoDia: readonly Turno[]
  jaNaCelula: ReadonlySet<string>
  impedidos?: ReadonlyMap<string, string>
  afastados?: ReadonlyMap<string, string>
  /**
   * When this set is omitted nobody is marked semRosto; an empty set marks everybody.
   */
  comRosto?: ReadonlySet<string>
}

/** Todos os que se poderia pôr neste posto neste dia, e o que pesa contra cada um. */
export function equipeParaEscalar(pedido: Pedido): Candidato[] {
  const { postoId, data, nomeDoPosto, comRosto, expedientes, funcionarios } = pedido
  const noDia = { de: data, ate: data }
  const escalasDe = agruparPor(pedido.escalas, ({ funcionarioId }) => funcionarioId)
  const vale = valeOTurno({ lotacoes: pedido.escalas, pessoas: funcionarios, expedientes })
  // Only shifts at other posts matter for conflitoTurno. Presence in the cell being filled comes
  // from jaNaCelula instead, and a refused shift does not hold anyone.
  const emOutroPosto = pedido.turnosDoDia.filter(
    turno => turno.postoId !== postoId && turno.estado !== 'recusado' && vale(turno),
  )
  const turnosDe = agruparPor(emOutroPosto, ({ funcionarioId }) => funcionarioId)
  const outroPosto = (onde: LotacaoValendo | Turno | undefined) =>
    onde ? nomeDoPosto(onde.postoId) || 'outro posto' : null

  const candidato = (pessoa: Funcionario): Candidato => {
    const turnos = turnosDe.get(pessoa.id) ?? []
    const dela = escalasDe.get(pessoa.id) ?? []
    const lotacoes = lotacoesValendo(dela, noDia, { expedientes, turnos })
    // Quem está na reserva técnica tem jornada, e não tem posto.
    const lotacao = lotacoes.find(({ postoId }) => postoId)
    const zerada = afastadaNoDia(dela, data)
    // This is false for someone who has already joined, so the || in impedidoPor moves on to the
    // reason given in the request. A zeroed schedule wins over both.
    const porEntrar = aindaNaoEntrou(pessoa, data) && `só entra na empresa em ${diaBr(pessoa.admissao)}`
    // The bond is read from the person as of the requested day, while the name and cargo come from
    // the record as it was passed in.
    const vinculo = tipoDeVinculo(naData(pessoa, data))
    const deFora = vinculo === 'freelancer' ? 'freelancer' : lotacao ? 'outro-posto' : 'sem-posto'
    // Belonging to this post wins over the kind of bond: a freelancer whose lotação is here goes
    // to 'posto', and deFora decides only for the rest.
    const grupo = lotacao?.postoId === postoId ? 'posto' : deFora
    return {
      funcionarioId: pessoa.id,
      nome: pessoa.nome || 'Colaborador',
      cargo: pessoa.cargo?.trim() || SEM_CARGO,
      vinculo,
      postoAtual: lotacao ? nomeDoPosto(lotacao.postoId) || seNaoVeio('postos', 'posto removido') : '',
      grupo,
      jaNesteDia: pedido.jaNaCelula.has(pessoa.id),
      impedidoPor: zerada ? rotuloDoPeriodo(zerada) : porEntrar || (pedido.impedidos?.get(pessoa.id) ?? null),
      afastadaPor: pedido.afastados?.get(pessoa.id) ?? null,
      conflitoTurno: outroPosto(turnos[0]),
      ocupadaPelaJornada: grupo === 'outro-posto' && trabalhaNoDia(lotacao!, data) ? outroPosto(lotacao) : null,
      semRosto: !!comRosto && !comRosto.has(pessoa.id),
    }
  }

  // People already on this day sink to the bottom whatever their group, because that flag is
  // compared first. A free freelancer (0, then rank 1) therefore comes before someone of this post
  // who is already scheduled (1, then rank 0). Names only break ties.
  return funcionarios
    .filter(pessoa => estaAtivaEm(pessoa, data))
    .map(candidato)
    .sort(
      (a, b) =>
        Number(a.jaNesteDia) - Number(b.jaNesteDia) ||
        ORDEM_DOS_GRUPOS.indexOf(a.grupo) - ORDEM_DOS_GRUPOS.indexOf(b.grupo) ||
        compararTexto(a.nome, b.nome),
    )
}

/**
 * Being already on the day hides any other reason, so the two are never shown together.
 */
export const impedimento = ({ jaNesteDia, impedidoPor }: Candidato): string | null =>
  jaNesteDia ? 'já está escalado neste dia' : impedidoPor

/**
 * An absence in afastadaPor is a warning here and does not block, unlike impedidoPor. Null and
 * false entries vanish in the flatMap, so an empty array means there is nothing to warn about.
 */
export const cuidados = ({ conflitoTurno, ocupadaPelaJornada, afastadaPor, semRosto }: Candidato): string[] =>
  [
    conflitoTurno && `já escalado em ${conflitoTurno} neste dia`,
    ocupadaPelaJornada && `trabalha em ${ocupadaPelaJornada} neste dia`,
    afastadaPor,
    semRosto && 'sem rosto — não se identifica no relógio nem na ronda',
  ].flatMap(frase => frase || [])

export interface FiltroDaEquipe {
  busca?: string
  grupo?: GrupoDaEquipe | 'todos'
  postoAtual?: string
  cargo?: string
  soLivres?: boolean
}

export function filtrarEquipe(equipe: readonly Candidato[], filtro: FiltroDaEquipe): Candidato[] {
  const { busca = '', grupo = 'todos', postoAtual, cargo, soLivres } = filtro
  const semPosto = semPostoFixo()
  // An empty postoAtual is compared through its label, so choosing the text of semPostoFixo finds
  // those with no post. With soLivres a person must have neither an impediment nor a single
  // warning.
  const passam = equipe.filter(
    pessoa =>
      (grupo === 'todos' || pessoa.grupo === grupo) &&
      (!postoAtual || (pessoa.postoAtual || semPosto) === postoAtual) &&
      (!cargo || pessoa.cargo === cargo) &&
      (!soLivres || !(impedimento(pessoa) || cuidados(pessoa).length)),
  )
  const extraDe = (pessoa: Candidato) => `${pessoa.cargo} ${pessoa.postoAtual}`
  // Without a search text the order set by equipeParaEscalar is kept, so the groups stay together.
  // Cargo and current post are handed over as extra text beside the name.
  return buscarEOrdenar(passam, busca, ({ nome }) => nome, { extraDe, manterOrdemSemBusca: true })
}

export function contagemPorGrupo(equipe: readonly Candidato[]): Record<GrupoDaEquipe, number> {
  // Starting each group at zero makes an empty team return four zeros instead of missing keys.
  const contagem = { posto: 0, freelancer: 0, 'outro-posto': 0, 'sem-posto': 0 }
  for (const { grupo } of equipe) contagem[grupo]++
  return contagem
}
