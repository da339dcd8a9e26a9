/*
 * Finds the days on which a certificate leaves a post short of people, and who could step in.
 * diasACobrir picks the days still to come; vagasDoPostoNoAtestado marks absences and vacations
 * per person and day, lets celulasDoPosto count the open places and keeps the days with a
 * shortage. Names for cover come from the assignments passed in entrada, so someone without one is
 * not suggested.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import { estaAtiva, estaDesligada, quemNaoSeEspera } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { celulasDoPosto, chaveDoDia, trabalhaNoDia } from '@/escalas/agenda/celulas'
import { type FeriadosDoAmbiente, feriadosDosPostos } from '@/escalas/agenda/feriadosDosPostos'
import { peloContrato, type RegistrosDoQuadro } from '@/escalas/agenda/quadro'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { feriasNoDia } from '@/escalas/conferir/ausencias'
import { type Ausencia, ausenciasPorDia, datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { lotacoesValendo } from '@/escalas/valendo/lotacoesValendo'
import type { GrupoDeAtestado } from './grupoDeAtestado'

const DIAS_A_FRENTE = 14

/** Os dias do atestado que ainda vêm; nenhum quando ele não tira ninguém de um posto. */
export const diasACobrir = ({ de, ate, horas, postoId, situacao }: GrupoDeAtestado, hoje: Dia): Dia[] =>
  horas || !postoId || situacao === 'recusado' || ate < hoje
    ? []
    : datasDoPeriodo(de > hoje ? de : hoje, ate, DIAS_A_FRENTE)

interface Entrada {
  atestado: GrupoDeAtestado
  posto: Posto
  contratos: NonNullable<RegistrosDoQuadro['contratos']>
  lotacoes: readonly Lotacao[]
  pessoas: ReadonlyMap<string, Funcionario>
  ausencias: readonly Ausencia[]
  ferias: readonly Ferias[]
  config: FeriadosDoAmbiente
  hoje: Dia
}

export interface VagaNoDia {
  dia: Dia
  vagos: number
  /** Os nomes de quem está de folga e tem a mesma função. */
  podemCobrir: string[]
}

export function vagasDoPostoNoAtestado(entrada: Entrada): VagaNoDia[] {
  const { atestado, posto, pessoas, config, hoje } = entrada
  // A certificate from day 3 to day 10, looked at on day 6, starts at day 6; one that ended on day
  // 5 gives no days.
  const dias = diasACobrir(atestado, hoje).map(data => ({ data }))
  const ativas = entrada.lotacoes.filter(lotacaoEmVigor)
  // The first and last items serve as the two ends, so dias must stay in date order. With no days
  // to cover, the range falls back to today alone.
  const periodo = { de: dias[0]?.data ?? hoje, ate: dias.at(-1)?.data ?? hoje }
  const expedientes = expedientesDosPostos({ postos: [posto], config })
  const equipe = new Map(
    [...porPessoa(ativas)].map(([id, dela]) => [id, lotacoesValendo(dela, periodo, { expedientes })]),
  )
  const ausenciasDe = porPessoa(entrada.ausencias)
  const feriasDe = porPessoa(entrada.ferias)
  // Holds one entry per person and day, keyed by chaveDoDia. The count of open places and the
  // search for cover both read it, so an absence weighs the same in each.
  const afastamentos = new Map<string, string>()
  for (const id of equipe.keys()) {
    const ausente = ausenciasPorDia(ausenciasDe.get(id) ?? [])
    for (const { data } of dias)
      if (ausente.has(data) || feriasNoDia(feriasDe.get(id) ?? [], data))
        afastamentos.set(chaveDoDia(id, data), 'Ausente')
  }
  const feriados = feriadosDosPostos({ dias, postos: [posto], config })
  const funcaoDe = (id: string) => normalizarTexto(pessoas.get(id)?.cargo).trim()
  // When the absent person has no role on record this is empty, and the role test in deFolga is
  // skipped: people of other roles are then offered too.
  const funcao = funcaoDe(atestado.funcionarioId)

  const deFolga = (dia: Dia) =>
    [...equipe].flatMap(([id, dela]) => {
      const pessoa = pessoas.get(id)
      // Being free must hold for each of the person's assignments: someone off in one but working
      // in another that day is left out. The certificate's owner is excluded by id, whatever
      // ausencias says.
      const livre =
        id !== atestado.funcionarioId &&
        !afastamentos.has(chaveDoDia(id, dia)) &&
        // Na escala zerada ninguém trabalha, mas tampouco está de folga.
        dela.every(lotacao => !trabalhaNoDia(lotacao, dia) && !periodoNaData(lotacao.escalaZerada, dia))
      // Dismissal is tested against the day being covered, not against today.
      const serve = pessoa && estaAtiva(pessoa) && !estaDesligada(pessoa, dia) && (!funcao || funcaoDe(id) === funcao)
      return livre && serve ? pessoa.nome : []
    })

  // The filter runs after the count, so days without an open place and days when the post is
  // closed never reach deFolga.
  return celulasDoPosto({
    posto,
    ...peloContrato(posto, entrada.contratos),
    lotacao: ativas,
    afastamentos,
    dias,
    cargoDe: id => pessoas.get(id)?.cargo,
    nomeDe: id => pessoas.get(id)?.nome,
    feriadoDoDia: dia => feriados.get(chaveDoDia(posto.id, dia)),
    naoSeEspera: quemNaoSeEspera([...pessoas.values()]),
  })
    .filter(({ data, vagos }) => vagos > 0 && abertoNoDia(posto, data))
    .map(({ data, vagos }) => ({ dia: data, vagos, podemCobrir: deFolga(data).sort(compararTexto) }))
}
