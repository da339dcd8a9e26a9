/*
 * Puts a work schedule into words, briefly for lists or as a rule plus the next shift or day off,
 * and applies a tap on a calendar day to it. Both texts start from the family that familiaDaEscala
 * finds for the type: cycles are told from their base date, weekly schedules from the days of the
 * week. When the base date or the days off are missing, the longer text says so and sets falta.
 * The tap returns a new object and leaves the one received untouched.
 */
import { type Dia, diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA, DIAS_DA_SEMANA_CURTOS, diaEMes } from '@/data/calendario/textos'
import type { Jornada } from '../tipos'
import {
  folgaPelaEscala,
  folgasDaLotacao,
  folgasDeclaradas,
  folgasDoPadrao,
  maximoDeFolgasDoPadrao,
  tipoDeDistribuicao,
} from './escala'
import { type FamiliaDeEscala, familiaDaEscala } from './familiaDaEscala'

/**
 * Runs alternate and begin with work, so even positions are worked: corridas [4, 2] over 6 days
 * reads "Ciclo de 6 dias: trabalha 4, folga 2". When horasDoPlantao is set, the runs are not
 * spelled out.
 */
function descricaoDoCiclo({ corridas, cicloDias, horasDoPlantao }: FamiliaDeEscala): string {
  if (horasDoPlantao) return `Plantão de ${horasDoPlantao} h a cada ${cicloDias} dias`
  const trechos = (corridas ?? []).map((dias, i) => `${i % 2 ? 'folga' : 'trabalha'} ${dias}`).join(', ')
  return `Ciclo de ${cicloDias} dias: ${trechos}`
}

const SEMANA_DO_TIPO: ReadonlyMap<string, string> = new Map([
  ['5x2', 'Seg a Sex'],
  ['44h semanais', 'Seg a Sex'],
  ['6x1', 'Seg a Sáb'],
])

/** A escala em poucas palavras, para listas. */
export function resumoDaEscala({ tipoJornada, diaBase, diasFolga }: Jornada): string {
  const familia = familiaDaEscala(tipoJornada)
  const { tipo } = familia
  if (tipo === '12x36')
    return ehDiaIso(diaBase) ? `Alterna (base ${diaEMes(diaBase)})` : 'SEM DIA-BASE — trabalha todos os dias'
  // Um ciclo não folga nos dias marcados, ainda que a lotação os tenha guardado de outra escala.
  if (familia.corridas)
    return ehDiaIso(diaBase)
      ? `${descricaoDoCiclo(familia)} (início ${diaEMes(diaBase)})`
      : `SEM DIA-BASE — ${tipo} trabalha todos os dias`
  if (!diasFolga?.length) return SEMANA_DO_TIPO.get(tipo) ?? (tipo || 'Sem jornada')
  // Sunday is 0 and comes first here: [3, 0] becomes "Dom, Qua". toSorted works on a copy, so the
  // caller's array keeps its order, and a number outside the week shows as "?".
  const folgas = diasFolga.toSorted((a, b) => a - b).map(dia => DIAS_DA_SEMANA_CURTOS[dia] ?? '?')
  return `Folga: ${folgas.join(', ')}`
}

export interface DescricaoDoPadrao {
  regra: string
  proximo: string
  /** A lotação não tem o que a escala precisa para dizer os dias. */
  falta: boolean
}

/**
 * Tries each day from hoje onwards for one full cycle, or 7 days when the type has none, and stops
 * at the first match. For a 4x2 starting on Monday 04/01 the match is at i = 4, "próxima folga
 * sexta, 08/01". An invalid hoje or no match gives an empty text.
 */
function proximoDia(oQue: 'próximo plantão' | 'próxima folga', jornada: Jornada, hoje: Dia): string {
  if (!ehDiaIso(hoje)) return ''
  for (let i = 0; i < (familiaDaEscala(jornada.tipoJornada).cicloDias ?? 7); i++) {
    const dia = somarDias(hoje, i)
    if (folgaPelaEscala(dia, jornada) === (oQue === 'próxima folga'))
      return `${oQue} ${['hoje', 'amanhã'][i] ?? `${DIAS_DA_SEMANA[diaDaSemana(dia)]}, ${diaEMes(dia)}`}`
  }
  return ''
}

function regraDoCiclo(familia: FamiliaDeEscala): string {
  if (familia.tipo === '12x36') return 'Dia sim, dia não'
  if (familia.horasDoPlantao || familia.tipo.startsWith('Ciclo ')) return descricaoDoCiclo(familia)
  const [trabalho, folga] = familia.corridas ?? []
  return `${trabalho} de trabalho, ${folga} de folga — a folga anda na semana`
}

function regraDasFolgas(folgas: readonly number[]): string {
  // Monday-first order puts Sunday at the end: [3, 0] reads "quarta e domingo". The list must hold
  // at least one weekday, since the pop below is taken as present; descricaoDoPadrao checks the
  // length before calling.
  const nomes = [1, 2, 3, 4, 5, 6, 0].filter(dia => folgas.includes(dia)).map(dia => DIAS_DA_SEMANA[dia]!)
  const ultimo = nomes.pop()!
  if (nomes.length) return `Folga ${nomes.join(', ')} e ${ultimo}`
  // The article follows the gender of the name: "aos domingos", but "às quartas".
  return `Folga ${ultimo.endsWith('o') ? 'aos' : 'às'} ${ultimo}s`
}

export function descricaoDoPadrao({ tipoJornada, diaBase, diasFolga }: Jornada, hoje: Dia): DescricaoDoPadrao {
  // Only the three fields of the pattern go on, so nothing else carried by the object received can
  // change the next day found.
  const jornada = { tipoJornada, diaBase, diasFolga }
  const familia = familiaDaEscala(tipoJornada)
  if (familia.familia === 'diarista') return { regra: 'Por diária', proximo: 'sem dia fixo', falta: false }
  if (familia.familia === 'ciclo') {
    const plantao = familia.horasDoPlantao !== null
    if (!ehDiaIso(diaBase)) {
      const regra = plantao ? 'Falta dizer o dia do plantão' : 'Falta dizer onde começa o ciclo'
      return { regra, proximo: 'sem isso, conta como se trabalhasse todo dia', falta: true }
    }
    const proximo = proximoDia(plantao ? 'próximo plantão' : 'próxima folga', jornada, hoje)
    return { regra: regraDoCiclo(familia), proximo, falta: false }
  }
  if (familia.familia !== 'semanal') return { regra: familia.tipo || 'Sem jornada', proximo: '', falta: false }
  const folgas = folgasDoPadrao(jornada)
  return folgas.length
    ? { regra: regraDasFolgas(folgas), proximo: proximoDia('próxima folga', jornada, hoje), falta: false }
    : { regra: 'Falta marcar as folgas', proximo: 'sem elas, conta como se trabalhasse todo dia', falta: true }
}

/** Um toque num dia: o ciclo passa a começar nele; na escala semanal, aquele dia da semana vira folga ou deixa de ser. */
export function alternarFolga<L extends Jornada>(lotacao: L, dia: Dia): L {
  const distribuicao = tipoDeDistribuicao(lotacao.tipoJornada)
  if (!ehDiaIso(dia) || distribuicao === 'nenhum') return { ...lotacao }
  if (distribuicao === 'plantao') return { ...lotacao, diaBase: dia }
  const tocado = diaDaSemana(dia)
  const folgas = folgasDoPadrao(lotacao)
  // The tapped day is placed last and the slice keeps the end of the list, so it survives and the
  // oldest entry falls out: a 6x1 with Sunday off goes from [0] to [3] on a tap on Wednesday.
  // Without a maximum, up to 7 days fit.
  const novas = folgas.includes(tocado)
    ? folgas.filter(folga => folga !== tocado)
    : [...folgasDaLotacao(lotacao.tipoJornada, lotacao.diasFolga), tocado].slice(
        -(maximoDeFolgasDoPadrao(lotacao.tipoJornada) ?? 7),
      )
  return { ...lotacao, diasFolga: folgasDeclaradas(novas) }
}
