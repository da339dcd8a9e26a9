import { dentroDaCerca, podeContinuar, type SaidasPorConfirmar, saiuDaCerca } from '@/campo/visitar/cerca'
import { paraISO, paraMs } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { soPorAlto } from '@/data/mapa/lugar'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import type { CercaDaCasa, LocalDeEvento, ParadaDaRota, RotaDaNoite } from '../../tipos'
import type { ExecucaoDaRota, PassagemDaRota, PosicaoNaRota } from '../../tiposDaNoite'

const MINUTO_MS = 60_000
/** De uma casa sem cerca desenhada. */
const RAIO_SEM_CERCA_M = 100
const INTERVALO_DA_TRILHA_MS = 20_000
/** Um sinal vermelho à porta demora menos. */
const MINUTOS_QUE_PROVAM = 3
export const MAXIMO_DE_PONTOS = 500

export type LugarDaParada = Pick<CercaDaCasa, 'lat' | 'lng' | 'raioM'>
/** Onde fica cada parada; a casa que ainda não está no mapa não entra. */
export type LugaresDaRota = ReadonlyMap<string, LugarDaParada>

/** A cerca da casa pode ter sido desenhada, ou acertada, depois da rota. */
export function lugaresDaRota({ paradas }: Pick<RotaDaNoite, 'paradas'>, casas: readonly LocalDeEvento[]) {
  const porId = mapaPorId(casas)
  return new Map(
    paradas.flatMap(({ localId, lat, lng }: ParadaDaRota): [string, LugarDaParada][] => {
      const lugar = porId.get(localId)?.geo ?? (lat !== null && lng !== null && { lat, lng, raioM: RAIO_SEM_CERCA_M })
      return lugar ? [[localId, lugar]] : []
    }),
  )
}

export const passagensNovas = ({ paradas, obrigacoes }: Pick<RotaDaNoite, 'paradas' | 'obrigacoes'>) =>
  paradas.map(
    ({ localId }): PassagemDaRota => ({
      localId,
      chegadaEm: null,
      saidaEm: null,
      tarefas: (obrigacoes ?? []).map(nome => ({ nome, feitaEm: null, fotoId: null })),
      achados: [],
    }),
  )

/** Quanto durou uma parada deixada antes do combinado; nulo para as outras. */
export function minutosDaParadaCurta(
  { chegadaEm, saidaEm }: Pick<PassagemDaRota, 'chegadaEm' | 'saidaEm'>,
  minimo: number | null | undefined,
): number | null {
  const chegou = paraMs(chegadaEm)
  const saiu = paraMs(saidaEm)
  if (!minimo || chegou === null || saiu === null) return null
  const minutos = (saiu - chegou) / MINUTO_MS
  return minutos < minimo ? Math.round(minutos) : null
}

/** O que uma posição marcou: a chegada ou a saída de uma parada. */
export interface Marca {
  localId: string
  campo: 'chegadaEm' | 'saidaEm'
  em: string
  /** De uma chegada por provar: desde quando ele já não está na casa, embora nada prove que saiu. */
  foraDesde?: string
}

/** Se quem já chegou à parada ainda lá está, para o que tem a fazer. */
export const continuaNaParada = (lugar: LugarDaParada | undefined, posicao: PosicaoDoAparelho | null): boolean =>
  !!lugar && !!posicao && podeContinuar(lugar, posicao)

/** As chegadas e as saídas que esta posição mostra. As casas podem vir em qualquer ordem. Muda `porConfirmar`. */
export function marcasDaPosicao(
  passagens: readonly PassagemDaRota[],
  lugares: LugaresDaRota,
  posicao: PosicaoDoAparelho,
  agora: number,
  porConfirmar: SaidasPorConfirmar,
): Marca[] {
  const em = paraISO(agora)
  return passagens.flatMap(({ localId, chegadaEm, saidaEm }): Marca[] => {
    const lugar = lugares.get(localId)
    if (!lugar || saidaEm) return []
    if (!chegadaEm) return dentroDaCerca(lugar, posicao) ? [{ localId, campo: 'chegadaEm', em }] : []
    const saiu = saiuDaCerca(porConfirmar, { id: localId, cerca: lugar, posicao, agora })
    return saiu ? [{ localId, campo: 'saidaEm', em }] : []
  })
}

/**
 * Quanto tempo prova que ele esteve na casa, e não só lhe passou à porta. Onde não há tarefas, basta o que se combinou ficar: sem
 * nada combinado, passar pode ser tudo o que se pede.
 */
export const minutosQueProvam = (
  passagens: readonly PassagemDaRota[],
  { permanenciaMinMin }: Pick<RotaDaNoite, 'permanenciaMinMin'>,
): number =>
  passagens.some(({ tarefas }) => tarefas.length)
    ? MINUTOS_QUE_PROVAM
    : Math.min(MINUTOS_QUE_PROVAM, permanenciaMinMin ?? 0)

/**
 * As chegadas que `esperavam`, com o que esta posição diz delas. Quem passa por uma casa e para na seguinte fica à beira da cerca: dela
 * não se prova que saiu, e também já lá não está. Uma posição por alto não diz nada.
 */
export const comQuemEstaFora = (
  esperavam: readonly Marca[],
  lugares: LugaresDaRota,
  posicao: PosicaoDoAparelho,
  agora: number,
): Marca[] =>
  esperavam.map(chegada => {
    const lugar = lugares.get(chegada.localId)
    if (lugar && dentroDaCerca(lugar, posicao)) return { ...chegada, foraDesde: undefined }
    return soPorAlto(posicao.precisaoM) ? chegada : { ...chegada, foraDesde: chegada.foraDesde ?? paraISO(agora) }
  })

/**
 * Das `marcas` de uma posição, e das chegadas que `esperavam` prova, as que se gravam já; as outras chegadas ainda `esperam`. A de
 * quem saiu antes de se provar some, e a casa fica por visitar.
 */
export function marcasAGuardar(
  marcas: readonly Marca[],
  esperavam: readonly Marca[],
  { agora, minutos }: { agora: number; minutos: number },
): { guardar: Marca[]; esperam: Marca[] } {
  const saidas = marcas.filter(({ campo }) => campo === 'saidaEm')
  const saidaDe = ({ localId }: Marca) => saidas.find(saida => saida.localId === localId)
  const chegadas = [...esperavam, ...marcas.filter(({ campo }) => campo === 'chegadaEm')]
  const provam = (de: string, ate: number) => ate - paraMs(de)! >= minutos * MINUTO_MS
  const provadas = chegadas.filter(chegada =>
    provam(chegada.em, paraMs(chegada.foraDesde ?? saidaDe(chegada)?.em) ?? agora),
  )
  const porProvar = chegadas.filter(chegada => !provadas.includes(chegada))
  const soPassou = new Set(porProvar.map(saidaDe))
  return {
    guardar: [...provadas, ...saidas.filter(saida => !soPassou.has(saida))],
    esperam: porProvar.filter(chegada => !saidaDe(chegada) && !(chegada.foraDesde && provam(chegada.foraDesde, agora))),
  }
}

export const comMarcas =
  (marcas: readonly Marca[]) =>
  (passagens: readonly PassagemDaRota[]): PassagemDaRota[] =>
    passagens.map(passagem => {
      const novas = marcas.filter(({ localId, campo }) => localId === passagem.localId && !passagem[campo])
      return { ...passagem, ...Object.fromEntries(novas.map(({ campo, em }) => [campo, em])) }
    })

/** Fecha-se com a última saída; a casa em que ele não passou a deixa aberta. */
export const fimDaRota = (passagens: readonly PassagemDaRota[]): string | null =>
  passagens.every(({ saidaEm }) => saidaEm)
    ? (passagens
        .map(({ saidaEm }) => saidaEm!)
        .sort()
        .at(-1) ?? null)
    : null

export const pedePonto = (ultimoMs: number | null, agora: number): boolean =>
  ultimoMs === null || agora - ultimoMs > INTERVALO_DA_TRILHA_MS

/** A trilha guardada com os pontos tirados depois dela. */
export function trilhaCom({ trilha }: Pick<ExecucaoDaRota, 'trilha'>, pontos: readonly PosicaoNaRota[]) {
  const ultimo = trilha.at(-1)?.em ?? ''
  return [...trilha, ...pontos.filter(({ em }) => em > ultimo)].slice(-MAXIMO_DE_PONTOS)
}

/** Os pontos de dois telefones da mesma pessoa, pela ordem em que ela passou. */
export function juntarTrilhas(guardada: readonly PosicaoNaRota[], minha: readonly PosicaoNaRota[]): PosicaoNaRota[] {
  const porInstante = new Map([...minha, ...guardada].map(ponto => [ponto.em, ponto]))
  return [...porInstante.values()].sort((a, b) => a.em.localeCompare(b.em)).slice(-MAXIMO_DE_PONTOS)
}

/** As passagens guardadas, com o que só este telefone viu; o que já lá está fica como está. */
export function juntarPassagens(
  guardadas: readonly PassagemDaRota[],
  minhas: readonly PassagemDaRota[],
): PassagemDaRota[] {
  const minhaEm = new Map(minhas.map(passagem => [passagem.localId, passagem]))
  return guardadas.map(guardada => {
    const minha = minhaEm.get(guardada.localId)
    if (!minha) return guardada
    const chegadaEm = guardada.chegadaEm ?? minha.chegadaEm
    const saiuDepois = !!chegadaEm && !!minha.saidaEm && minha.saidaEm >= chegadaEm
    const jaEscritos = new Set(guardada.achados.map(({ em }) => em))
    return {
      ...guardada,
      chegadaEm,
      saidaEm: guardada.saidaEm ?? (saiuDepois ? minha.saidaEm : null),
      tarefas: guardada.tarefas.map((tarefa, i) => {
        const feita = minha.tarefas[i]
        return !tarefa.feitaEm && feita?.nome === tarefa.nome ? feita : tarefa
      }),
      achados: [...guardada.achados, ...minha.achados.filter(({ em }) => !jaEscritos.has(em))],
    }
  })
}
