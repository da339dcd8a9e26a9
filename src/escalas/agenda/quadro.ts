import type { Ferias } from '@/afastamentos/tipos'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import { quemNaoSeEspera } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { tipoDeVinculo } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import type { Contrato } from '@/faturamento/tipos'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import { lotadosNoDia } from '../jornada/lotacoesVividas'
import { contratoDoEfetivo } from '../postos/repartirContrato'
import type { Lotacao, Posto, Turno } from '../tipos'
import { expedientesDosPostos, inicioDoServico } from '../valendo/expedientes'
import { valeOTurno } from '../valendo/turnosValendo'
import {
  type CelulaDoDia,
  celulasDoPosto,
  chaveDoDia,
  type DadosDoPosto,
  levaParaOutroPosto,
  mesclarTurnosPublicados,
  type PessoaNaCelula,
} from './celulas'
import { documentosAVencer } from './documentosAVencer'
import { type FeriadosDoAmbiente, feriadosDosPostos } from './feriadosDosPostos'
import { leitorDasAusencias, rotulosDeAusencia } from './rotulosDeAusencia'
import { turnoPublicado } from './turno'

type ContratoNoQuadro = Pick<Contrato, 'id' | 'clienteId' | 'status' | 'funcoes' | 'vigenciaInicio'>

export interface RegistrosDoQuadro {
  postos: readonly Posto[]
  /** Sem eles, o posto pede gente desde sempre, e só a dos `previstos`: serve a quem quer saber das pessoas, e não das vagas. */
  contratos?: readonly ContratoNoQuadro[]
  /** Se um posto é das empresas que vê quem pergunta; sem ela, vê todas. */
  conhece?: (posto: Posto) => boolean
  escalas: readonly Lotacao[]
  funcionarios: readonly Funcionario[]
  ocorrencias: readonly Ausencia[]
  ferias: readonly Ferias[]
  config: FeriadosDoAmbiente
  dias: readonly Dia[]
}

export interface LinhaDoQuadro {
  posto: Posto
  celulas: CelulaDoDia[]
  vagos: number
  aPublicar: number
}

export interface TurnosDoQuadro {
  porPosto: ReadonlyMap<string, readonly Turno[]>
  /** Os postos mudados há pouco, por cima dos outros: um turno que muda não custa uma volta por todos. */
  recentes: ReadonlyMap<string, readonly Turno[]>
  /** Mexem também no posto de onde a pessoa saiu. */
  remanejos: readonly Turno[]
}

export const SEM_TURNOS: TurnosDoQuadro = { porPosto: new Map(), recentes: new Map(), remanejos: [] }
const MAXIMO_DE_RECENTES = 16

const turnosDoPosto = ({ porPosto, recentes }: TurnosDoQuadro, postoId: string) =>
  recentes.get(postoId) ?? porPosto.get(postoId)

export const diasSeguidos = (inicio: Dia, quantos: number): Dia[] =>
  Array.from({ length: quantos }, (_, i) => somarDias(inicio, i))

/** As listas dos postos em que nada mudou continuam as mesmas. */
export function comOsTurnos(
  antes: TurnosDoQuadro,
  gravados: readonly Turno[],
  saidos: readonly Turno[] = [],
): TurnosDoQuadro {
  const mexidos = [...gravados, ...saidos]
  const ids = new Set(mexidos.map(({ id }) => id))
  const trocar = (lista: readonly Turno[] = [], novos: readonly Turno[] = []) =>
    lista.filter(({ id }) => !ids.has(id)).concat(novos)
  const novos = agruparPor(gravados, ({ postoId }) => postoId)
  const recentes = new Map(antes.recentes)
  for (const postoId of new Set(mexidos.map(turno => turno.postoId)))
    recentes.set(postoId, trocar(turnosDoPosto(antes, postoId), novos.get(postoId)))
  const remanejos = mexidos.some(({ remanejoId }) => remanejoId)
    ? trocar(antes.remanejos, gravados.filter(levaParaOutroPosto))
    : antes.remanejos
  return recentes.size > MAXIMO_DE_RECENTES
    ? { porPosto: new Map([...antes.porPosto, ...recentes]), recentes: new Map(), remanejos }
    : { porPosto: antes.porPosto, recentes, remanejos }
}

export const faltaPublicar = (pessoa: PessoaNaCelula): boolean =>
  !turnoPublicado(pessoa) && !pessoa.remanejadaPara && !pessoa.dispensadaNoFeriado

const linhaDoPosto = (posto: Posto, celulas: CelulaDoDia[]): LinhaDoQuadro => ({
  posto,
  celulas,
  vagos: celulas.reduce((total, { vagos }) => total + vagos, 0),
  aPublicar: celulas.reduce((total, { pessoas }) => total + pessoas.filter(faltaPublicar).length, 0),
})

/** O que os contratos dizem a quem conta as vagas de um posto. */
export const peloContrato = (
  posto: Posto,
  contratos: readonly ContratoNoQuadro[],
): Pick<DadosDoPosto, 'inicioDoContrato' | 'semContrato'> => ({
  inicioDoContrato: inicioDoServico(posto, contratos),
  semContrato: !contratoDoEfetivo(posto, contratos),
})

/** Nem agora, nem nos dias que passaram. */
const semPrevistos = (posto: Posto): Posto => ({
  ...posto,
  previstos: [],
  anteriores: posto.anteriores?.filter(({ campo }) => campo !== 'previstos'),
})

type Trecho = Pick<DadosDoPosto, 'impedidos'> & { dias: { data: Dia }[] }

type CargoNoDia = (funcionarioId: string, dia: Dia) => string | undefined

/** Os dias seguidos em que a equipe do posto, e o que o contrato pede nele, são os mesmos. Fechado, não tem nenhuma nem faz falta. */
function comAEquipe(
  trecho: Trecho,
  posto: Posto,
  { escalas, cargoNoDia }: Pick<RegistrosDoQuadro, 'escalas'> & { cargoNoDia: CargoNoDia },
) {
  const partes: (Trecho & Pick<DadosDoPosto, 'posto'> & { lotacao: Lotacao[]; equipe: string; fechado: boolean })[] = []
  for (const dia of trecho.dias) {
    const fechado = !abertoNoDia(posto, dia.data)
    const lotacao = fechado ? [] : lotadosNoDia(escalas, posto.id, dia.data)
    const equipe = lotacao.map(({ id, funcionarioId }) => `${id} ${cargoNoDia(funcionarioId, dia.data)}`).join()
    const ultima = partes.at(-1)
    const noDia = naData(posto, dia.data)
    if (ultima?.equipe === equipe && ultima.fechado === fechado && ultima.posto === noDia) ultima.dias.push(dia)
    else partes.push({ ...trecho, posto: noDia, dias: [dia], lotacao, equipe, fechado })
  }
  return partes
}

/** Os dias seguidos em que os mesmos vigilantes estão impedidos: quem tem a carteira até sexta assume até sexta. */
function trechosDosImpedidos({ dias, funcionarios }: RegistrosDoQuadro): Trecho[] {
  const impedidosEm = (dia: Dia, fichas: readonly Funcionario[]) => documentosAVencer(fichas, dia, 0).impedidos
  const noFim = impedidosEm(dias.at(-1) ?? '', funcionarios)
  const comVencido = funcionarios.filter(({ id }) => noFim.has(id))
  return [...agruparPor(dias, dia => JSON.stringify([...impedidosEm(dia, comVencido)])).values()].map(seguidos => ({
    dias: seguidos.map(data => ({ data })),
    impedidos: impedidosEm(seguidos[0]!, comVencido),
  }))
}

/** Faz uma vez a conta das escalas; depois, a cada lista de turnos, só refaz os postos cujos turnos mudaram. */
export function criarQuadro(registros: RegistrosDoQuadro): (turnos: TurnosDoQuadro) => LinhaDoQuadro[] {
  const { contratos, conhece = () => true } = registros
  // O que pede um posto de outra empresa está talvez coberto por quem não se vê.
  const postos = registros.postos
    .filter(posto => registros.dias.some(dia => abertoNoDia(posto, dia)))
    .map(posto => (conhece(posto) ? posto : semPrevistos(posto)))
    .sort((a, b) => compararTexto(a.nome, b.nome))
  const postoDe = mapaPorId(registros.postos)
  const pessoas = mapaPorId(registros.funcionarios)
  const vinculos = new Map(registros.funcionarios.map(pessoa => [pessoa.id, tipoDeVinculo(pessoa)]))
  function vinculoDe(id: string, data: Dia) {
    const pessoa = pessoas.get(id)
    const noDia = pessoa && naData(pessoa, data)
    return noDia === pessoa ? vinculos.get(id) : tipoDeVinculo(noDia)
  }
  // Quem foi promovido ocupava, até a véspera, o lugar que deixou.
  const cargoNoDia: CargoNoDia = (id, dia) => {
    const pessoa = pessoas.get(id)
    return pessoa && fichaNaData(pessoa, dia).cargo
  }
  const dias = registros.dias.map(data => ({ data }))
  const feriados = feriadosDosPostos({ dias, postos, config: registros.config })
  const afastamentos = rotulosDeAusencia(registros.ocorrencias, registros.ferias)
  const porQueFalta = leitorDasAusencias(registros.ocorrencias, registros.ferias)
  const trechos = trechosDosImpedidos(registros)
  const vale = valeOTurno({
    lotacoes: registros.escalas,
    pessoas: registros.funcionarios,
    expedientes: expedientesDosPostos(registros),
  })
  const naoSeEspera = quemNaoSeEspera(registros.funcionarios)

  const montadores = postos.map(posto => {
    const partes = trechos.flatMap(trecho => comAEquipe(trecho, posto, { ...registros, cargoNoDia }))
    const equipe = new Set(partes.flatMap(({ lotacao }) => lotacao.map(({ funcionarioId }) => funcionarioId)))
    const doContrato = contratos && conhece(posto) && peloContrato(posto, contratos)
    const daEscala = partes.map(parte => ({
      ...parte,
      celulas: celulasDoPosto({
        ...parte,
        ...doContrato,
        afastamentos,
        cargoDe: id => cargoNoDia(id, parte.dias[0]!.data),
        nomeDe: id => pessoas.get(id)?.nome,
        vinculoDe,
        feriadoDoDia: data => feriados.get(chaveDoDia(posto.id, data)),
        naoSeEspera,
      }),
    }))
    let ultima: { daqui?: readonly Turno[]; remanejos: readonly Turno[]; linha: LinhaDoQuadro } | undefined
    return (turnos: TurnosDoQuadro, remanejosDe: ReadonlyMap<string, Turno[]>) => {
      const [daqui, { remanejos }] = [turnosDoPosto(turnos, posto.id), turnos]
      if (ultima && ultima.daqui === daqui && ultima.remanejos === remanejos) return ultima.linha
      const fora = [...equipe].flatMap(id => remanejosDe.get(id) ?? []).filter(t => t.postoId !== posto.id)
      // O reforço que saiu da empresa continua a fazer falta, como quem está lotado.
      const saiuDoReforco = ({ cobre, funcionarioId, data }: Turno) =>
        cobre?.reforco && abertoNoDia(posto, data) && naoSeEspera(funcionarioId, data)
      // Os da escala só contam para quem ela ainda espera.
      const valem = fora
        .concat(daqui ?? [])
        .filter(turno => turno.origem !== 'avulso' || vale(turno) || saiuDoReforco(turno))
      const celulas = daEscala.flatMap(parte =>
        mesclarTurnosPublicados(parte.celulas, valem, {
          impedidos: parte.impedidos,
          porQueFalta,
          vale,
          nomeDoPosto: id => postoDe.get(id)?.nome,
        }),
      )
      ultima = { daqui, remanejos, linha: linhaDoPosto(posto, celulas) }
      return ultima.linha
    }
  })

  const lugarDe = new Map(postos.map(({ id }, lugar) => [id, lugar]))
  let ultimo: { turnos: TurnosDoQuadro; remanejosDe: Map<string, Turno[]>; linhas: LinhaDoQuadro[] } | undefined
  return turnos => {
    if (ultimo?.turnos.porPosto !== turnos.porPosto || ultimo.turnos.remanejos !== turnos.remanejos) {
      const remanejosDe = agruparPor(turnos.remanejos, turno => turno.funcionarioId)
      ultimo = { turnos, remanejosDe, linhas: montadores.map(montar => montar(turnos, remanejosDe)) }
      return ultimo.linhas
    }
    const linhas = [...ultimo.linhas]
    for (const postoId of [...ultimo.turnos.recentes.keys(), ...turnos.recentes.keys()]) {
      const lugar = lugarDe.get(postoId)
      if (lugar !== undefined) linhas[lugar] = montadores[lugar]!(turnos, ultimo.remanejosDe)
    }
    ultimo = { ...ultimo, turnos, linhas }
    return linhas
  }
}
