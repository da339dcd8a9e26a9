import { paraMs } from '../calendario/fuso'
import { duracaoEmHoras } from '../calendario/textos'
import { erroPossivel, MINUTOS_DE_VALIDADE_DA_LEITURA } from './lugar'
import {
  distanciaEmMetros,
  emVelocidade,
  imprecisa,
  type LeituraDePosicao,
  minutosEntre,
  type Posicao,
  posicaoValida,
  raioDeAceitacao,
} from './posicao'

const RAIO_DA_PARADA_M = 40
const PARADA_MINIMA_MIN = 5
const DESLOCAMENTO_MINIMO_M = 25
/** Duzentos quilômetros por hora. */
const MAIOR_VELOCIDADE_MS = 55
/** O que duas leituras do mesmo lugar ainda se afastam, além do erro que declaram. */
const FOLGA_ENTRE_LEITURAS_M = 100
/** Mais do que isto, seguidas, noutro lugar: não foi um salto, e a pessoa foi mesmo para lá, ainda que de avião. */
const LEITURAS_DE_UM_SALTO = 40
/** Parada, a pessoa ainda deixa um ponto de tanto em tanto: sem ele, não se saberia até quando ficou. */
const PONTO_DE_QUEM_ESTA_PARADO_MS = 120_000

export type LeituraDoRastro = LeituraDePosicao & { em: string }

export interface ParadaDoRastro extends Posicao {
  deISO: string
  ateISO: string
  minutos: number
}

export interface ResumoDoRastro {
  pontos: number
  distanciaM: number
  inicioISO: string | null
  fimISO: string | null
  duracaoMin: number
  paradas: ParadaDoRastro[]
}

const compararInstante = (a = '', b = ''): number => Number(a > b) - Number(a < b)

const naOrdem = <L extends { em?: string }>(leituras: readonly L[]): L[] =>
  leituras.toSorted((a, b) => compararInstante(a.em, b.em))

const erroDe = ({ precisaoM }: LeituraDePosicao): number => precisaoM ?? 0

const msDe = ({ em }: LeituraDePosicao): number => paraMs(em) ?? Number.NaN

const alcanca = (de: LeituraDePosicao, ate: LeituraDePosicao, passaramMs: number): boolean =>
  Number.isNaN(passaramMs) ||
  distanciaEmMetros(de, ate) - erroDe(de) - erroDe(ate) <=
    FOLGA_ENTRE_LEITURAS_M + (MAIOR_VELOCIDADE_MS * Math.abs(passaramMs)) / 1000

/**
 * Se no tempo entre as duas se vai de uma à outra: o telefone também se põe onde uma antena ou um wi-fi já esteve, a quilômetros
 * dali, e diz que é certo. Sem a hora de ambas, não se sabe que não.
 */
export const podeTerIdo = (de: LeituraDePosicao, ate: LeituraDePosicao): boolean =>
  alcanca(de, ate, msDe(ate) - msDe(de))

/** Fica a imprecisa que nenhuma boa, pouco antes ou pouco depois, dispensa. */
function semImprecisasDispensadas<L extends LeituraDePosicao>(emOrdem: readonly L[]): L[] {
  const boas = emOrdem.filter(leitura => !imprecisa(leitura)).map(msDe)
  let seguinte = 0
  return emOrdem.filter(leitura => {
    if (!imprecisa(leitura)) return true
    const ms = msDe(leitura)
    while (boas[seguinte]! <= ms) seguinte++
    return !boas
      .slice(Math.max(0, seguinte - 1), seguinte + 1)
      .some(boa => Math.abs(boa - ms) <= MINUTOS_DE_VALIDADE_DA_LEITURA * 60_000)
  })
}

/** O caminho por onde a pessoa pode ter ido, na ordem do tempo: a maior corrente de leituras em que de cada uma se chega à seguinte. */
export function semSaltos<L extends LeituraDePosicao>(leituras: readonly L[]): L[] {
  const lidas = semImprecisasDispensadas(naOrdem(leituras.filter(posicaoValida)))
  const horas = lidas.map(msDe)
  // De cada leitura: quantas tem a corrente que acaba nela, qual vem antes nessa corrente, e onde acaba a maior até ali.
  const tamanhos: number[] = []
  const anteriores: number[] = []
  const maiores: number[] = []
  let maior = -1
  lidas.forEach((lida, i) => {
    let tamanho = Math.max(0, (tamanhos[maior] ?? 0) - LEITURAS_DE_UM_SALTO)
    let anterior = tamanho ? maior : -1
    // Acaba onde nenhuma das de antes pode dar corrente maior: numa trilha sem saltos, logo na primeira.
    const ate = Math.max(0, i - LEITURAS_DE_UM_SALTO)
    for (let j = i - 1; j >= ate && tamanhos[maiores[j]!]! > tamanho; j--) {
      if (tamanhos[j]! <= tamanho || !alcanca(lidas[j]!, lida, horas[i]! - horas[j]!)) continue
      tamanho = tamanhos[j]!
      anterior = j
    }
    tamanhos.push(tamanho + 1)
    anteriores.push(anterior)
    if (tamanho >= (tamanhos[maior] ?? 0)) maior = i
    maiores.push(maior)
  })
  const caminho: L[] = []
  for (let i = maior; i >= 0; i = anteriores[i]!) caminho.push(lidas[i]!)
  return caminho.reverse()
}

/** O caminho sem o tremor do GPS: só se andou quando nem o erro das duas leituras explica a distância entre elas. */
function somarMetros([primeira, ...outras]: readonly LeituraDePosicao[]): number {
  if (!primeira) return 0
  let lugar = primeira
  let metros = 0
  for (const leitura of outras) {
    const distancia = distanciaEmMetros(lugar, leitura)
    if (distancia > DESLOCAMENTO_MINIMO_M + erroPossivel(lugar.precisaoM) + erroPossivel(leitura.precisaoM)) {
      // Para onde só se chega de avião, ninguém andou nem conduziu.
      if (podeTerIdo(lugar, leitura)) metros += distancia
    }
    // A leitura bem melhor diz onde a pessoa já estava.
    else if (erroDe(leitura) >= erroDe(lugar) / 2) continue
    lugar = leitura
  }
  return Math.round(metros)
}

export const metrosAndados = (leituras: readonly LeituraDePosicao[]): number => somarMetros(semSaltos(leituras))

/** Quanto a pessoa andou, por quanto tempo, e onde ficou parada. */
export function resumoDoRastro(leituras: readonly LeituraDoRastro[]): ResumoDoRastro {
  const emOrdem = naOrdem(leituras)
  const caminho = semSaltos(emOrdem)
  const [primeira, ...outras] = caminho
  if (!primeira) return { pontos: 0, distanciaM: 0, inicioISO: null, fimISO: null, duracaoMin: 0, paradas: [] }

  const paradas: ParadaDoRastro[] = []
  let ancora = primeira
  let anterior = primeira
  const fecharParada = () => {
    const minutos = minutosEntre(ancora.em, anterior.em)
    if (minutos >= PARADA_MINIMA_MIN)
      paradas.push({ lat: ancora.lat, lng: ancora.lng, deISO: ancora.em, ateISO: anterior.em, minutos })
  }
  for (const leitura of outras) {
    if (distanciaEmMetros(ancora, leitura) > RAIO_DA_PARADA_M) {
      fecharParada()
      ancora = leitura
    }
    anterior = leitura
  }
  fecharParada()
  const [inicioISO, fimISO] = [emOrdem[0]!.em, emOrdem.at(-1)!.em]
  return {
    pontos: leituras.length,
    distanciaM: somarMetros(caminho),
    inicioISO,
    fimISO,
    duracaoMin: minutosEntre(inicioISO, fimISO),
    paradas,
  }
}

export interface PontoAgrupado extends Posicao {
  em: string
  precisaoM: number | null
}

export interface ParadaAgrupada extends Posicao {
  leituras: number
  de: string
  ate: string
  minutos: number
}

/** Leituras de um lugar só, com as somas que dão o centro sem percorrê-las de novo. */
class Grupo {
  private somaLat = 0
  private somaLng = 0
  raioM = 0
  readonly leituras: LeituraDePosicao[] = []

  constructor(
    leituras: readonly LeituraDePosicao[],
    public fim = '',
  ) {
    for (const leitura of leituras) this.juntar(leitura)
  }

  juntar(leitura: LeituraDePosicao) {
    this.leituras.push(leitura)
    this.somaLat += leitura.lat
    this.somaLng += leitura.lng
    this.raioM = Math.max(this.raioM, raioDeAceitacao(leitura.precisaoM))
  }

  get centro(): Posicao {
    return { lat: this.somaLat / this.leituras.length, lng: this.somaLng / this.leituras.length }
  }
  get comeco(): string {
    return this.leituras[0]?.em ?? ''
  }
  get ultima(): string {
    return this.leituras.at(-1)?.em ?? ''
  }
}

/** Uma leitura que fugiu do lugar e não prova que a pessoa saiu de lá. */
function ehPerdida(centro: Posicao, leitura: LeituraDePosicao, seguinte: LeituraDePosicao | undefined): boolean {
  const raio = raioDeAceitacao(leitura.precisaoM)
  if (distanciaEmMetros(centro, leitura) > 2 * raio) return false
  const ateASeguinte = seguinte ? distanciaEmMetros(centro, seguinte) : 0
  if (seguinte && !emVelocidade(leitura) && ateASeguinte <= raioDeAceitacao(seguinte.precisaoM)) return true
  return imprecisa(leitura) && (!seguinte || imprecisa(seguinte) || ateASeguinte <= 2 * raio)
}

function separarEmGrupos(leituras: readonly LeituraDePosicao[]): Grupo[] {
  const grupos: Grupo[] = []
  leituras.forEach((leitura, i) => {
    const aberto = grupos.at(-1)
    if (!aberto) grupos.push(new Grupo([leitura]))
    else if (distanciaEmMetros(aberto.centro, leitura) <= raioDeAceitacao(leitura.precisaoM)) aberto.juntar(leitura)
    else if (ehPerdida(aberto.centro, leitura, leituras[i + 1])) aberto.fim = leitura.em || aberto.fim
    else grupos.push(new Grupo([leitura]))
  })
  return grupos
}

/** O do meio é um salto do GPS: a pessoa estava num lugar e lá continuou. */
const ehSalto = (a: Grupo, b: Grupo, c: Grupo): boolean =>
  distanciaEmMetros(a.centro, c.centro) <= a.raioM &&
  distanciaEmMetros(a.centro, b.centro) <= 2 * a.raioM &&
  !b.leituras.some(emVelocidade)

function juntarSaltos(grupos: Grupo[]): Grupo[] {
  let i = 0
  while (i + 2 < grupos.length) {
    const [a, b, c] = grupos.slice(i, i + 3) as [Grupo, Grupo, Grupo]
    if (ehSalto(a, b, c)) grupos.splice(i, 3, new Grupo([...a.leituras, ...c.leituras], c.fim || c.ultima))
    else i++
  }
  return grupos
}

/** Um ponto para cada lugar por onde a pessoa passou, sem o tremor do GPS, e os lugares em que ela se demorou. */
function agruparRastro(leituras: readonly LeituraDePosicao[]): {
  pontos: PontoAgrupado[]
  paradas: ParadaAgrupada[]
} {
  const grupos = juntarSaltos(separarEmGrupos(leituras))
  return {
    pontos: grupos.map(({ centro, comeco, leituras: [primeira] }) => ({
      ...centro,
      em: comeco,
      precisaoM: primeira?.precisaoM ?? null,
    })),
    paradas: grupos
      .filter(({ leituras: juntas, fim, comeco }) => juntas.length > 1 || (fim !== '' && fim !== comeco))
      .map(({ centro, leituras: juntas, comeco, ultima, fim }) => {
        const ate = compararInstante(ultima, fim) > 0 ? ultima : fim
        return { ...centro, leituras: juntas.length, de: comeco, ate, minutos: minutosEntre(comeco, ate) }
      }),
  }
}

/** A trilha pronta para desenhar ou encaixar nas ruas. */
export function limparTrilha(leituras: readonly LeituraDePosicao[]): {
  linha: PontoAgrupado[]
  paradas: ParadaAgrupada[]
} {
  const { pontos, paradas } = agruparRastro(semSaltos(leituras))
  return { linha: pontos, paradas }
}

export const kmDaTrilha = (trilha: readonly Posicao[]): number =>
  trilha
    .filter(posicaoValida)
    .reduce((km, ponto, i, pontos) => km + (i ? distanciaEmMetros(pontos[i - 1]!, ponto) / 1000 : 0), 0)

/** Se esta leitura conta algo que o último ponto do rastro ainda não dizia. */
export function deveGravarNoRastro(
  ultimo: LeituraDoRastro | null,
  leitura: LeituraDePosicao,
  agoraISO: string,
): boolean {
  if (!ultimo || distanciaEmMetros(ultimo, leitura) > raioDeAceitacao(leitura.precisaoM)) return true
  return Math.abs(Date.parse(agoraISO) - Date.parse(ultimo.em)) >= PONTO_DE_QUEM_ESTA_PARADO_MS
}

/** "45 min", "1h05". */
export const formatarMinutosDoRastro = (minutos: number): string =>
  Math.round(minutos) < 60 ? `${Math.round(minutos)} min` : duracaoEmHoras(minutos)

/** "850 m", "1,2 km". */
export const formatarDistancia = (metros: number): string =>
  Math.round(metros) < 1000
    ? `${Math.round(metros)} m`
    : `${(metros / 1000).toLocaleString('pt-BR', { maximumFractionDigits: 1 })} km`
