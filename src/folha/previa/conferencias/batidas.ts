/*
 * Reports time-clock punches that need a human look, as four warnings with one line per person.
 * Three come from punches that no contract in the month accounts for, split by
 * `batidasSemDonoDoMes`; the fourth comes from the late punches the calculation attached to each
 * person. Both paths end in the same grouped shape, which `emTexto` turns into a name, a count and
 * a range of days.
 */
import { diaEMes } from '@/data/calendario/textos'
import type { MesCalculado } from '../../calculo/calcularMes'
import type { ContextoDaFolha } from '../../calculo/contexto'
import { contratoCobreOMes } from '../../calculo/diaSemContrato'
import { agruparBatidasPorPessoa, batidasSemDonoDoMes, type GrupoDeBatidas } from '../batidasSemDono'
import type { Conferencias } from './conferencia'

/**
 * Narrows the punches to people who might have a problem before handing them over, and drops the
 * disregarded ones.
 */
function batidasDeNinguem(contexto: ContextoDaFolha, { pessoas, saidas }: MesCalculado) {
  const { ponto, quadro, competencia, empresaId, empresaDe } = contexto
  // People the calculation has already flagged `soBateuNoContrato`, including those leaving this
  // month, need no second look.
  const conferidos = new Set([...pessoas, ...saidas].flatMap(p => (p.soBateuNoContrato ? p.func.id : [])))
  const suspeito = (id: string) => {
    const ficha = quadro.get(id)
    // An id with no record stays suspect unless already flagged; one with a record is dropped when
    // the contract covers the whole month.
    return !conferidos.has(id) && !(ficha && contratoCobreOMes(ficha, competencia))
  }
  return batidasSemDonoDoMes({
    batidas: [...ponto.pontos.keys()]
      .filter(suspeito)
      .flatMap(id => ponto.pontos.get(id)!.filter(batida => !batida.desconsiderada)),
    quadro: [...quadro.values()],
    competencia,
    // With no company chosen in the context, every record belongs; otherwise the record's company
    // is resolved through `empresaDe` before comparing.
    pertenceAEmpresa: daFicha => !empresaId || empresaDe({ empresaId: daFicha }) === empresaId,
  })
}

function batidasQueChegaramTarde({ pessoas }: MesCalculado) {
  const comTardias = pessoas.filter(({ batidasTardias }) => batidasTardias.length)
  // Holds the names of just the people with late punches. The non-null lookup below relies on the
  // grouping asking only for their ids.
  const nomes = new Map(comTardias.map(({ func }) => [func.id, func.nome]))
  return agruparBatidasPorPessoa(
    comTardias.flatMap(({ batidasTardias }) => batidasTardias),
    id => nomes.get(id)!,
    () => ({}),
  )
}

const emTexto = ({ nome, quantas, primeiroDia, ultimoDia }: GrupoDeBatidas) =>
  `${nome}: ${quantas} de ${diaEMes(primeiroDia)} a ${diaEMes(ultimoDia)}`

/** As batidas que a conta não paga, ou paga sem que ninguém as tenha visto a tempo. */
export const dasBatidas: Conferencias = (contexto, mes) => {
  const { semCadastro, semContrato, depoisDoDesligamento } = batidasDeNinguem(contexto, mes)
  return [
    {
      nivel: 'ressalva',
      chave: 'batidas-sem-dono',
      casos: semCadastro.map(emTexto),
      oQue: ['pessoa sem ficha bateu o ponto no mês', 'pessoas sem ficha bateram o ponto no mês'],
    },
    {
      nivel: 'ressalva',
      chave: 'batidas-sem-contrato',
      casos: semContrato.map(emTexto),
      oQue: [
        'pessoa bateu o ponto antes da admissão, ou com a contratação cancelada, e não recebe esses dias',
        'pessoas bateram o ponto antes da admissão, ou com a contratação cancelada, e não recebem esses dias',
      ],
    },
    {
      nivel: 'ressalva',
      chave: 'batidas-depois-da-saida',
      casos: depoisDoDesligamento.map(emTexto),
      oQue: ['pessoa bateu o ponto depois do desligamento', 'pessoas bateram o ponto depois do desligamento'],
    },
    {
      nivel: 'ressalva',
      chave: 'batidas-tardias',
      casos: batidasQueChegaramTarde(mes).map(emTexto),
      oQue: [
        'pessoa com batida que chegou mais de dois dias depois, ou por quem já não tinha acesso: confira se ela trabalhou',
        'pessoas com batidas que chegaram mais de dois dias depois, ou por quem já não tinha acesso: confira se elas trabalharam',
      ],
    },
  ]
}
