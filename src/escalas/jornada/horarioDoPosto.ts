/*
 * Works out the hours a person is due to work and says where they came from. The lotação's own
 * pair of times wins; otherwise the cargo is looked up in the rows planned for the posto, then in
 * the rows of its contracts, and if nothing single is found only the daily load of the escala
 * remains, with a warning saying why. The same row-choosing step serves posto and contract. The
 * last helpers turn a result into the times that may fill in a lotação.
 */
import { tudoOQueValeu } from '@/data/passado/passado'
import type { Contrato } from '@/faturamento/tipos'
import type { Jornada, LinhaPrevista, Lotacao, Posto } from '../tipos'
import { cargaDaEscala, intervaloDeclarado, minutosDoHorario } from './escala'
import { funcaoNormalizada, linhaCobreFuncao } from './funcaoDoPosto'
import { horarioDosMinutos } from './horas'
import { turnosDaLinha } from './turnosDe12Horas'

/**
 * When origem is "padrao" both times are null, texto is empty and aviso holds the reason; the
 * other origins have both times and a null aviso. cargaMin is filled in either way.
 */
export interface HorarioDoPosto {
  origem: 'lotacao' | 'posto' | 'contrato' | 'padrao'
  horaEntrada: string | null
  horaSaida: string | null
  intervaloMin: number | null
  cargaMin: number
  texto: string
  rotulo: string
  detalhe: string
  /** Os vários horários que o contrato tem para a função. */
  alternativas: string[]
  /** O horário veio do posto ou do contrato, e poderia ser gravado na lotação. */
  completaLotacao: boolean
  aviso: string | null
}

interface Horario {
  horaEntrada: string
  horaSaida: string
}

/** O que um contrato diz dos postos dele: onde ficam, e quem trabalha a que horas. */
export type ContratoDosPostos = Pick<Contrato, 'id' | 'numero' | 'clienteId' | 'status' | 'enderecos' | 'funcoes'>

interface Pedido {
  lotacao: (Jornada & Pick<Lotacao, 'postoId'>) | null | undefined
  cargo: string | null | undefined
  postos: readonly Posto[]
  contratos: readonly ContratoDosPostos[]
}

/**
 * Both times must be readable, or the pair is dropped. The test is against null because midnight
 * is minute 0. Writing the minutes back gives one spelling, so "6:00" and "06:00" become the same
 * schedule.
 */
function lerHorario(entrada: string | undefined, saida: string | undefined): Horario | null {
  const de = minutosDoHorario(entrada)
  const ate = minutosDoHorario(saida)
  return de === null || ate === null ? null : { horaEntrada: horarioDosMinutos(de), horaSaida: horarioDosMinutos(ate) }
}

const emTexto = ({ horaEntrada, horaSaida }: Horario): string => `${horaEntrada}–${horaSaida}`
const semEspacos = (texto: string | undefined): string => (texto ?? '').replace(/\s/g, '').toLowerCase()
const frase = (...partes: (string | null | undefined | false)[]): string => partes.filter(Boolean).join(' ')

interface Escolha {
  temAFuncao: boolean
  escolhido?: Horario
  alternativas: string[]
}

/**
 * Narrows the rows in steps: by function, then by escala, then by entry time. A schedule is chosen
 * only if exactly one is left; otherwise the candidates go back as alternatives. With no
 * candidates, temAFuncao still tells a function without hours from one that is absent.
 */
function escolherLinha(linhas: readonly LinhaPrevista[], cargo: string, jornada: Jornada): Escolha {
  const chave = funcaoNormalizada(cargo)
  const cobrem = linhas.filter(linha => linhaCobreFuncao(linha, chave))
  // Rows whose own function matches shut out those that match only through contaTambem, even when
  // the former have no hours.
  const proprias = cobrem.filter(({ funcao }) => funcaoNormalizada(funcao) === chave)
  const comHorario = (proprias.length ? proprias : cobrem).flatMap(linha => {
    const horario = lerHorario(linha.horaInicio, linha.horaFim)
    const horarios = turnosDaLinha(linha) ?? (horario ? [horario] : [])
    return horarios.map(horario => ({ escala: linha.escala, horario }))
  })
  const tipo = semEspacos(jornada.tipoJornada)
  // With no tipoJornada, or none that matches, this list is empty and the next step falls back to
  // the rows of every escala.
  const daEscala = comHorario.filter(({ escala }) => tipo && semEspacos(escala) === tipo)
  // Keyed by text, so two rows that both say 07:00–19:00 count as one schedule and leave no doubt.
  const horarios = new Map((daEscala.length ? daEscala : comHorario).map(({ horario }) => [emTexto(horario), horario]))
  const entrada = minutosDoHorario(jornada.horaEntrada)
  // A lone schedule is taken whatever the entry time says. With 07:00–19:00 and 19:00–07:00, an
  // entry of 19:00 keeps the second; a missing entry, or one of 10:00, keeps neither.
  const servem = [...horarios.values()].filter(h => horarios.size === 1 || minutosDoHorario(h.horaEntrada) === entrada)
  return servem.length === 1
    ? { temAFuncao: true, escolhido: servem[0], alternativas: [] }
    : { temAFuncao: cobrem.length > 0, alternativas: [...horarios.keys()] }
}

/**
 * A contratoId on the posto decides alone, whatever the contract's status. Only without one are
 * the contract addresses searched for the posto, and then closed contracts are left out.
 */
const contratosDoPosto = ({ id, contratoId }: Posto, contratos: readonly ContratoDosPostos[]): ContratoDosPostos[] =>
  contratos.filter(contrato =>
    contratoId
      ? contrato.id === contratoId
      : contrato.status !== 'Encerrado' && contrato.enderecos?.some(({ postoId }) => postoId === id),
  )

/** Cada contrato sob todos os clientes que teve: o posto de um mês que passou ainda diz o de então. */
export function contratosPorCliente<C extends Pick<Contrato, 'clienteId'>>(contratos: readonly C[]): Map<string, C[]> {
  // One contract can sit in several groups, as the same object; each group keeps the order of the
  // input.
  const grupos = new Map<string, C[]>()
  for (const contrato of contratos)
    for (const clienteId of tudoOQueValeu(contrato, 'clienteId'))
      grupos.set(clienteId, [...(grupos.get(clienteId) ?? []), contrato])
  return grupos
}

function porQueNaoHaHorario(cargo: string, { temAFuncao, alternativas }: Escolha): string {
  // Tested first because alternatives mean the function was found with hours, just too many of
  // them to pick from.
  if (alternativas.length)
    return `o contrato tem ${alternativas.length} horários para ${cargo} (${alternativas.join(' e ')}) — escolha o horário na lotação`
  return temAFuncao
    ? `o contrato tem ${cargo} sem horário de início e fim`
    : `nem o posto nem o contrato têm horário para ${cargo}`
}

/** A que horas a pessoa trabalha: as da lotação, senão as do posto, senão as do contrato, senão só a carga da escala. */
export function horarioDoPosto({ lotacao, cargo: cargoDaFicha, postos, contratos }: Pedido): HorarioDoPosto {
  // The break comes from the lotação alone, even when the times come from the posto or the
  // contract.
  const intervaloMin = intervaloDeclarado(lotacao?.intervaloMin)
  const achado = (origem: HorarioDoPosto['origem'], horario: Horario, rotulo: string, detalhe: string) => ({
    origem,
    ...horario,
    intervaloMin,
    rotulo,
    detalhe,
    alternativas: [],
    aviso: null,
    cargaMin: cargaDaEscala({ ...horario, intervaloMin }).minutos,
    texto: emTexto(horario),
    completaLotacao: origem !== 'lotacao',
  })
  const daEscala = lotacao?.tipoJornada?.trim() && `do ${lotacao.tipoJornada.trim()}`
  const padrao = (aviso: string, alternativas: string[] = []): HorarioDoPosto => ({
    origem: 'padrao',
    horaEntrada: null,
    horaSaida: null,
    texto: '',
    completaLotacao: false,
    intervaloMin,
    alternativas,
    aviso,
    cargaMin: cargaDaEscala(lotacao ?? {}).minutos,
    rotulo: frase('jornada padrão', daEscala),
    detalhe: frase('sem horário cadastrado — conta a jornada padrão', daEscala),
  })

  if (!lotacao) return padrao('sem lotação')
  const proprio = lerHorario(lotacao.horaEntrada, lotacao.horaSaida)
  if (proprio) return achado('lotacao', proprio, 'horário da lotação', 'horário cadastrado na lotação da pessoa')
  const cargo = cargoDaFicha?.trim()
  if (!cargo) return padrao('a ficha não tem função (cargo): não dá para achar a linha do contrato')
  const posto = postos.find(({ id }) => id === lotacao.postoId)
  if (!posto) return padrao('o posto da lotação não foi encontrado')

  const noPosto = escolherLinha(posto.previstos ?? [], cargo, lotacao)
  if (noPosto.escolhido) {
    const detalhe = frase('previsto no posto', posto.nome, 'para', cargo)
    return achado('posto', noPosto.escolhido, 'horário do posto (contrato)', detalhe)
  }
  // Competing schedules in the posto end the search here; the contracts are read only when the
  // posto offers no schedule at all.
  if (noPosto.alternativas.length) return padrao(porQueNaoHaHorario(cargo, noPosto), noPosto.alternativas)

  const usados = contratosDoPosto(posto, contratos)
  const linhas = usados.flatMap(({ funcoes }) => funcoes ?? [])
  const { escolhido, alternativas, temAFuncao } = escolherLinha(linhas, cargo, lotacao)
  // The posto's temAFuncao is merged in, so a function listed there without hours is reported as
  // lacking times, not as missing.
  if (!escolhido)
    return padrao(
      porQueNaoHaHorario(cargo, { alternativas, temAFuncao: temAFuncao || noPosto.temAFuncao }),
      alternativas,
    )
  // The number is named only when a single contract was searched; with several, the row could have
  // come from another, and frase drops the false.
  const detalhe = frase('contrato', usados.length === 1 && usados[0]!.numero, 'do posto', `${posto.nome}, linha`, cargo)
  return achado('contrato', escolhido, 'horário do contrato', detalhe)
}

/** Há lotação sem as suas horas: só então é preciso ler os contratos. */
export const algumaSemHorario = (lotacoes: readonly Jornada[]): boolean =>
  lotacoes.some(({ horaEntrada, horaSaida }) => !horaEntrada || !horaSaida)

/**
 * Gives null for times already in the lotação and for the default, so only hours from the posto or
 * contract are offered.
 */
export const horarioQueCompletaALotacao = ({
  completaLotacao,
  horaEntrada,
  horaSaida,
}: HorarioDoPosto): Horario | null => (completaLotacao && horaEntrada && horaSaida ? { horaEntrada, horaSaida } : null)

export type HorarioDoContrato = Horario & { rotulo: string }

export function horarioDoContrato(horario: HorarioDoPosto): HorarioDoContrato | undefined {
  const horas = horarioQueCompletaALotacao(horario)
  return horas ? { ...horas, rotulo: horario.rotulo } : undefined
}
