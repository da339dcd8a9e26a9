import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { type ComPassado, naData, soOPassado } from '@/data/passado/passado'
import { lembrando } from '@/data/texto/lembrando'
import type { Batida, Ponto } from '@/ponto/tipos'
import { batidaSeCorrige, chaveDoTipo } from './tiposDeBatida'

export interface TurnoDeBatidas<B extends Batida = Batida> {
  /** O dia da batida que abriu o turno, ainda que ele acabe no seguinte. */
  dia: Dia
  marks: B[]
  /** Nenhuma saída o fechou. */
  aberto: boolean
  /** Os outros dias da escala em que a pessoa emendou este turno: ficou no posto, ou voltou logo. */
  emendadoEm?: readonly Dia[]
}

export interface ResumoDoDia {
  data: Dia
  entrada?: number
  saidaAlmoco?: number
  retornoAlmoco?: number
  saida?: number
  trabalhadoMin: number
  intervaloMin: number
  marcacoes: number
  intervaloIncompleto?: true
  /** De um intervalo só se bateu metade, e ele está entre as horas trabalhadas. */
  intervaloTrabalhado?: true
  batidaFaltando?: 'saida' | 'entrada'
}

/** O almoço que se desconta a quem não o bate, e o que já se descontou noutros dias. */
export interface AlmocoDaPessoa extends ComPassado {
  almocoAutomatico?: boolean
  almocoAutomaticoMin?: number | string
}

export interface OpcoesDoResumo extends AlmocoDaPessoa {
  tetoTurnoMin?: number
  minimoParaDescontarMin?: number
}

export const TETO_TURNO_PADRAO_MIN = 16 * 60
/** Quem acabou de sair espera isto para entrar outra vez. */
export const INTERVALO_ENTRE_TURNOS_MIN = 10
/** O DP digita uma batida que o relógio só depois entrega, ou a pessoa bate em dois: seguidas e do mesmo tipo, são uma só. */
export const MESMA_BATIDA_MIN = 60
export const ALMOCO_AUTOMATICO_MIN = 60
export const MAIOR_ALMOCO_AUTOMATICO_MIN = 180
const MINIMO_PARA_DESCONTAR_MIN = 360
const UM_DIA_MIN = 24 * 60
export const MARGEM_DA_DOBRA_MIN = 30
export const MS_POR_MINUTO = 60_000

interface Marca {
  batida: Batida
  ms: number
  minuto: number
  dia: Dia
  tipo: string
}

// No mesmo minuto a saída vem antes da entrada: a troca de turno fecha um e abre o outro.
const ORDEM_NO_MINUTO: Readonly<Record<string, number>> = { 'saida almoco': 1, 'retorno almoco': 2, saida: 3 }
const ordemNoMinuto = ({ tipo }: Marca) => ORDEM_NO_MINUTO[tipo] ?? 4

const lerHora = lembrando((data): Pick<Marca, 'ms' | 'minuto' | 'dia'> | null => {
  const ms = paraMs(data)
  return ms === null ? null : { ms, minuto: Math.floor(ms / MS_POR_MINUTO), dia: diaNoFuso(ms) }
})

function lerMarca(batida: Batida): Marca | null {
  const hora = lerHora(batida.data)
  return hora && { batida, ms: hora.ms, minuto: hora.minuto, dia: hora.dia, tipo: chaveDoTipo(batida.tipo) }
}

/** Só as que entram nas contas: legíveis, e que o DP não desconsiderou. */
function lerMarcas(batidas: readonly Batida[]): Marca[] {
  const marcas: Marca[] = []
  for (const batida of batidas) {
    const marca = batida.desconsiderada ? null : lerMarca(batida)
    if (marca) marcas.push(marca)
  }
  return marcas
}

/** Em milissegundos; 0 quando ilegível. */
export const instanteDaBatida = (batida: Batida): number => lerMarca(batida)?.ms ?? 0

/** Onde se trabalhou: o posto que a pessoa disse cobrir vale mais do que aquele em que bateu. */
export const postoDaBatida = ({ cobertura, postoId }: Partial<Pick<Ponto, 'cobertura' | 'postoId'>>) =>
  cobertura?.postoId ?? postoId

export const diaDaBatida = (batida: Batida): Dia => lerMarca(batida)?.dia ?? ''

const naOrdem = (a: Marca, b: Marca): number =>
  a.minuto - b.minuto || ordemNoMinuto(a) - ordemNoMinuto(b) || a.ms - b.ms

/** Das repetidas vale a do relógio, e depois a primeira. Duas saídas para o almoço, sem a volta, ficam por esclarecer. */
function semAsRepetidas(marcas: Marca[]): Marca[] {
  if (marcas.every(({ tipo }, i) => marcas.findIndex(outra => outra.tipo === tipo) === i)) return marcas
  const seguidas: Marca[][] = []
  for (const marca of marcas.toSorted(naOrdem)) {
    const [primeira] = seguidas.at(-1) ?? []
    if (primeira?.tipo === marca.tipo && marca.ms - primeira.ms < MESMA_BATIDA_MIN * MS_POR_MINUTO)
      seguidas.at(-1)!.push(marca)
    else seguidas.push([marca])
  }
  const valem = new Set(
    seguidas.flatMap((iguais, i) =>
      iguais[0]!.tipo === 'saida almoco' && seguidas[i + 1]?.[0]?.tipo !== 'retorno almoco'
        ? iguais
        : (iguais.find(({ batida }) => !batidaSeCorrige(batida)) ?? iguais[0]!),
    ),
  )
  return marcas.filter(marca => valem.has(marca))
}

/** As que entram nas contas: legíveis, sem as desconsideradas nem as repetidas. */
export const batidasQueContam = (batidas: readonly Batida[]): Batida[] =>
  semAsRepetidas(lerMarcas(batidas)).map(({ batida }) => batida)

/** O instante da primeira entrada. */
export function primeiraEntrada(batidas: readonly Batida[]): number | null {
  const entradas = semAsRepetidas(lerMarcas(batidas)).filter(({ tipo }) => tipo === 'entrada')
  return entradas.length ? Math.min(...entradas.map(({ ms }) => ms)) : null
}

function marcasSemRepeticao(batidas: readonly Batida[]): Marca[] {
  // Em ordem, as do mesmo instante e tipo estão perto: entre elas só há outras desse instante.
  return lerMarcas(batidas)
    .sort(naOrdem)
    .filter(({ ms, tipo }, i, marcas) => {
      for (let antes = i - 1; marcas[antes]?.ms === ms; antes--) if (marcas[antes]!.tipo === tipo) return false
      return true
    })
}

/** Dois plantões de 12 horas seguidos: quem não foi rendido só bate a saída no dia seguinte, à hora a que entrou. */
export const acabaADobra = (minutosDesdeAEntrada: number): boolean =>
  Math.abs(minutosDesdeAEntrada - UM_DIA_MIN) <= MARGEM_DA_DOBRA_MIN

export function agruparTurnos<B extends Batida>(
  batidas: readonly B[],
  tetoTurnoMin: number = TETO_TURNO_PADRAO_MIN,
): TurnoDeBatidas<B>[] {
  const turnos: TurnoDeBatidas[] = []
  let emCurso: { turno: TurnoDeBatidas; desde: number; soEntrada: boolean } | null = null
  let fechado: { turno: TurnoDeBatidas; ate: number } | null = null
  const abrir = ({ batida, dia }: Marca): TurnoDeBatidas => {
    const turno = { dia, marks: [batida], aberto: true }
    turnos.push(turno)
    return turno
  }
  const marcas = marcasSemRepeticao(batidas)
  /** Também o intervalo que só se faz na última noite é da dobra, se o que se bate a seguir é o fim dela. */
  const ehDaDobra = (i: number, desde: number): boolean => {
    const seguinte = marcas.slice(i).find(({ tipo }) => tipo === 'entrada' || tipo === 'saida')
    return seguinte?.tipo === 'saida' && acabaADobra((seguinte.ms - desde) / MS_POR_MINUTO)
  }
  for (const [i, marca] of marcas.entries()) {
    const { batida, ms, tipo } = marca
    const minutosDepoisDe = (instante: number) => (ms - instante) / MS_POR_MINUTO
    if (tipo === 'entrada') {
      if (emCurso?.soEntrada && minutosDepoisDe(emCurso.desde) < MESMA_BATIDA_MIN) emCurso.turno.marks.push(batida)
      else emCurso = { turno: abrir(marca), desde: ms, soEntrada: true }
    } else if (tipo === 'saida' && !emCurso && fechado && minutosDepoisDe(fechado.ate) < MESMA_BATIDA_MIN) {
      fechado.turno.marks.push(batida)
    } else if (emCurso && (minutosDepoisDe(emCurso.desde) <= tetoTurnoMin || ehDaDobra(i, emCurso.desde))) {
      emCurso.turno.marks.push(batida)
      emCurso.soEntrada = false
      if (tipo !== 'saida') continue
      emCurso.turno.aberto = false
      fechado = { turno: emCurso.turno, ate: ms }
      emCurso = null
    } else {
      abrir(marca)
      emCurso = null
    }
  }
  return turnos as TurnoDeBatidas<B>[]
}

/** Se quem entrou neste instante ainda pode estar no posto. */
export const turnoEmCurso = (entrada: number, agora: number, tetoTurnoMin: number = TETO_TURNO_PADRAO_MIN): boolean =>
  agora - entrada <= tetoTurnoMin * MS_POR_MINUTO

/** Da ficha, só o que é do almoço: o passado dos outros campos não tem que ver com as batidas. */
export const almocoDaPessoa = (ficha: AlmocoDaPessoa): AlmocoDaPessoa => ({
  almocoAutomatico: ficha.almocoAutomatico,
  almocoAutomaticoMin: ficha.almocoAutomaticoMin,
  ...soOPassado(ficha, ['almocoAutomatico', 'almocoAutomaticoMin']),
})

export const opcoesDoResumo = (pessoa: AlmocoDaPessoa, tetoTurnoMin?: number): OpcoesDoResumo => ({
  ...almocoDaPessoa(pessoa),
  tetoTurnoMin,
})

type Trecho = readonly [de: number, ate: number]

/** As saídas e voltas do almoço, casadas; `consistente` é falso quando alguma ficou sem par no meio. */
function casarAlmocos(marcas: readonly Marca[]) {
  const pares: Trecho[] = []
  let fora: number | null = null
  let consistente = true
  const doAlmoco = marcas
    .filter(({ tipo }) => tipo === 'saida almoco' || tipo === 'retorno almoco')
    .sort((a, b) => a.minuto - b.minuto || ordemNoMinuto(a) - ordemNoMinuto(b))
  for (const { tipo, minuto } of doAlmoco) {
    if (tipo === 'saida almoco') {
      if (fora !== null) consistente = false
      fora = minuto
    } else if (fora === null) consistente = false
    else {
      pares.push([fora, minuto])
      fora = null
    }
  }
  return { pares, fora, consistente, batidas: doAlmoco.length }
}

const somar = (trechos: readonly Trecho[]): number => trechos.reduce((soma, [de, ate]) => soma + ate - de, 0)

/** Sem a saída, o que se sabe: da entrada ao almoço e de cada volta ao almoço seguinte. */
function trabalhadoSemSaida(entrada: number, pares: readonly Trecho[], fora: number | null): number {
  const saidas = [...pares.map(([de]) => de), ...(fora === null ? [] : [fora])]
  const voltas = [entrada, ...pares.map(([, ate]) => ate)]
  return saidas.reduce((soma, saida, i) => soma + saida - voltas[i]!, 0)
}

function almocoADescontar({ almocoAutomaticoMin }: AlmocoDaPessoa): number {
  const minutos = Number(almocoAutomaticoMin || Number.NaN)
  return minutos >= 1 && minutos <= MAIOR_ALMOCO_AUTOMATICO_MIN ? minutos : ALMOCO_AUTOMATICO_MIN
}

export function resumirDia(data: Dia, batidas: readonly Batida[], opcoes: OpcoesDoResumo = {}): ResumoDoDia {
  const todas = lerMarcas(batidas)
  const marcas = semAsRepetidas(todas)
  const primeira = (tipo: string) => marcas.find(marca => marca.tipo === tipo)
  const entrada = primeira('entrada')
  const saida = primeira('saida')
  const { pares, fora, consistente, batidas: doAlmoco } = casarAlmocos(marcas)
  const paresDentro = pares.every(([de, ate]) => (!entrada || de >= entrada.minuto) && (!saida || ate <= saida.minuto))
  const incompleto = doAlmoco > 0 && (!consistente || !paresDentro || (!!saida && fora !== null))
  const almocoValido = pares.length > 0 && !incompleto

  let intervaloMin = almocoValido ? somar(pares) : 0
  let trabalhadoMin = 0
  if (entrada && saida && saida.minuto >= entrada.minuto) trabalhadoMin = saida.minuto - entrada.minuto - intervaloMin
  else if (entrada && !saida && doAlmoco && consistente && paresDentro)
    trabalhadoMin = trabalhadoSemSaida(entrada.minuto, pares, fora)

  const minimo = opcoes.minimoParaDescontarMin ?? MINIMO_PARA_DESCONTAR_MIN
  const noDia = naData(opcoes, data)
  if (noDia.almocoAutomatico && !almocoValido && trabalhadoMin > minimo) {
    intervaloMin = almocoADescontar(noDia)
    trabalhadoMin -= intervaloMin
  }
  return {
    data,
    entrada: entrada?.ms,
    saidaAlmoco: primeira('saida almoco')?.ms,
    retornoAlmoco: primeira('retorno almoco')?.ms,
    saida: saida?.ms,
    trabalhadoMin: Math.max(0, Math.round(trabalhadoMin)),
    intervaloMin: Math.round(intervaloMin),
    marcacoes: todas.length,
    ...(incompleto && { intervaloIncompleto: true }),
    ...(incompleto && !intervaloMin && { intervaloTrabalhado: true }),
    ...(entrada ? !saida && { batidaFaltando: 'saida' } : marcas.length > 0 && { batidaFaltando: 'entrada' }),
  }
}

export const resumirTurno = ({ dia, marks }: TurnoDeBatidas, opcoes?: OpcoesDoResumo): ResumoDoDia =>
  resumirDia(dia, marks, opcoes)

const somarResumos = (a: ResumoDoDia, b: ResumoDoDia): ResumoDoDia => ({
  data: a.data,
  entrada: a.entrada ?? b.entrada,
  saidaAlmoco: a.saidaAlmoco ?? b.saidaAlmoco,
  retornoAlmoco: a.retornoAlmoco ?? b.retornoAlmoco,
  // Quem voltou, do almoço ou noutro posto, e ainda não saiu outra vez, não saiu.
  saida: b.saida ?? (b.entrada === undefined ? a.saida : undefined),
  trabalhadoMin: a.trabalhadoMin + b.trabalhadoMin,
  intervaloMin: a.intervaloMin + b.intervaloMin,
  marcacoes: a.marcacoes + b.marcacoes,
  intervaloIncompleto: a.intervaloIncompleto ?? b.intervaloIncompleto,
  intervaloTrabalhado: a.intervaloTrabalhado ?? b.intervaloTrabalhado,
  batidaFaltando: a.batidaFaltando ?? b.batidaFaltando,
})

const minutoDaBatida = (batida: Batida): number => Math.floor(instanteDaBatida(batida) / MS_POR_MINUTO)

/** Em minutos do relógio, como o espelho os mostra: os segundos não contam. */
export const pausaEntreTurnos = (antes: TurnoDeBatidas, depois: TurnoDeBatidas): number =>
  minutoDaBatida(depois.marks[0]!) - minutoDaBatida(antes.marks.at(-1)!)

/** Um intervalo destes entre dois turnos do mesmo dia é o próprio almoço. */
export const almocoEntreTurnos = (doDia: readonly TurnoDeBatidas[]): number =>
  somaDe(doDia.slice(1), turno => {
    const minutos = pausaEntreTurnos(doDia[doDia.indexOf(turno) - 1]!, turno)
    return minutos >= 15 && minutos <= 180 ? minutos : 0
  })

/** Quem parou entre dois turnos do dia já almoçou: não se desconta outro almoço. */
export const regrasDoDia = (doDia: readonly TurnoDeBatidas[], opcoes: OpcoesDoResumo = {}): OpcoesDoResumo =>
  almocoEntreTurnos(doDia) ? { ...opcoes, almocoAutomatico: false, anteriores: [] } : opcoes

export const resumirTurnos = (turnos: readonly TurnoDeBatidas[], opcoes?: OpcoesDoResumo): ResumoDoDia[] =>
  [...agruparPor(turnos, ({ dia }) => dia)]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([, doDia]) => {
      const doTurno = regrasDoDia(doDia, opcoes)
      return doDia.map(turno => resumirTurno(turno, doTurno)).reduce(somarResumos)
    })

export const resumirDias = (batidas: readonly Batida[], opcoes: OpcoesDoResumo = {}): ResumoDoDia[] =>
  resumirTurnos(agruparTurnos(batidas, opcoes.tetoTurnoMin), opcoes)
