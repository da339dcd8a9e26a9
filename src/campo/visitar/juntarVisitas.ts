import { iguais } from '@nuvem/comum/consulta'
import { comoMapa, type DadosCrus } from '@nuvem/comum/valores'
import { paraMs } from '@/data/calendario/fuso'
import { textoCanonico } from '@/data/texto/textoCanonico'
import type { IdaEVinda, ObrigacaoDaVisita, VisitaAoPosto } from './tipos'
import { ehInstanteValido, MAXIMO_DE_IDAS_E_VINDAS, osDe, saidaPercebida } from './visitaEstado'

/** Por texto: comparados um a um, os milhares que só um telefone estragado manda parariam o servidor. */
export const conjuntoDe = (lista: readonly unknown[] = []): ReadonlySet<string> => new Set(lista.map(textoCanonico))

/** O que um relógio adiantado disse não segura os outros aparelhos até lá. */
function veioDepois(guardado: unknown, pedido: unknown): boolean {
  const ms = paraMs(guardado) ?? 0
  return ms > (paraMs(pedido) ?? 0) && ms <= Date.now()
}

/** O que um telefone entrega tarde não diz onde a pessoa está, nem com qual anda, se outro já o disse depois. */
export function semOndeEstava(guardado: DadosCrus, pedidos: DadosCrus): DadosCrus {
  const velhos = [
    ...(veioDepois(guardado.aparelhoEm, pedidos.aparelhoEm) ? ['aparelho', 'aparelhoEm'] : []),
    ...(veioDepois(comoMapa(guardado.ultimaPosicao).em, comoMapa(pedidos.ultimaPosicao).em) ? ['ultimaPosicao'] : []),
  ]
  return Object.fromEntries(Object.entries(pedidos).filter(([campo]) => !velhos.includes(campo)))
}

/** O que os dois acrescentaram, sem o que algum deles tirou. */
function juntarLista<T>(lida?: readonly T[], minha: readonly T[] = [], guardada: readonly T[] = []): T[] {
  const [naLida, naMinha, naGuardada] = [conjuntoDe(lida), conjuntoDe(minha), conjuntoDe(guardada)]
  const tem = (conjunto: ReadonlySet<string>, item: T) => conjunto.has(textoCanonico(item))
  return [
    ...guardada.filter(item => tem(naMinha, item) || !tem(naLida, item)),
    ...minha.filter(item => !tem(naLida, item) && !tem(naGuardada, item)),
  ]
}

/** Todas as chegadas e saídas que os dois aparelhos viram, contadas como as de uma pessoa só. */
function juntarPresenca(...visitas: VisitaAoPosto[]): Partial<VisitaAoPosto> {
  const idas = visitas.flatMap(({ idasEVindas }) => osDe(idasEVindas).slice(-MAXIMO_DE_IDAS_E_VINDAS))
  const percebidas = new Set([
    ...visitas.filter(saidaPercebida).map(({ saidaEm }) => saidaEm),
    ...idas.filter(({ percebida }) => percebida).map(({ saiuEm }) => saiuEm),
  ])
  const emOrdem = (entra: boolean, instantes: unknown[]) =>
    [...new Set(instantes)].filter(ehInstanteValido).map(em => ({ em, entra }))
  const momentos = [
    ...emOrdem(false, [...visitas.map(({ saidaEm }) => saidaEm), ...idas.map(({ saiuEm }) => saiuEm)]),
    ...emOrdem(true, [
      ...visitas.map(({ chegadaEm }) => chegadaEm),
      ...idas.flatMap(({ chegouEm, voltouEm }) => [chegouEm, voltouEm]),
    ]),
  ].sort((a, b) => Date.parse(a.em) - Date.parse(b.em))

  let chegadaEm: string | null = null
  let saidaEm: string | null = null
  const idasEVindas: IdaEVinda[] = []
  for (const { em, entra } of momentos) {
    if (!chegadaEm) {
      if (entra) chegadaEm = em
    } else if (!entra) saidaEm ??= em
    else {
      const passagem =
        idas.some(ida => ida.passagem && ida.voltouEm === em) && idasEVindas.every(anterior => anterior.passagem)
      // Quem chega sem ter saído é o outro aparelho. Fica anotado: a saída de antes pode ainda estar por chegar.
      idasEVindas.push({
        chegouEm: chegadaEm,
        saiuEm: saidaEm ?? em,
        voltouEm: em,
        passagem,
        ...(percebidas.has(saidaEm) && { percebida: true }),
      })
      if (passagem) chegadaEm = em
      saidaEm = null
    }
  }
  const daChegada = visitas.find(visita => visita.chegadaEm === chegadaEm)
  const daSaida = saidaEm ? visitas.find(visita => visita.saidaEm === saidaEm) : undefined
  return {
    chegadaEm,
    chegadaGeo: daChegada?.chegadaGeo ?? null,
    saidaEm,
    saidaGeo: daSaida?.saidaGeo ?? null,
    ultimoSinalNoLocalEm: daSaida?.ultimoSinalNoLocalEm ?? null,
    semSinalMin: Math.max(...(daSaida ? [daSaida] : visitas).map(visita => visita.semSinalMin ?? 0)),
    ...(idasEVindas.length && { idasEVindas: idasEVindas.slice(-MAXIMO_DE_IDAS_E_VINDAS) }),
  }
}

function juntarObrigacoes(lida: VisitaAoPosto | undefined, minha: VisitaAoPosto, guardada: VisitaAoPosto) {
  return guardada.obrigacoes.map((dela, i): ObrigacaoDaVisita => {
    const feita = minha.obrigacoes[i]
    if (feita?.nome !== dela.nome) return dela
    const [feitaEm = null] = [dela.feitaEm, feita.feitaEm].filter(ehInstanteValido).sort()
    return { ...dela, feitaEm, fotos: juntarLista(lida?.obrigacoes[i]?.fotos, feita.fotos, dela.fotos) }
  })
}

/** O que se responde de uma vez, e quando: se os dois responderam, vale a última resposta. */
const RESPOSTAS: readonly [campos: (keyof VisitaAoPosto)[], quando: (visita: VisitaAoPosto) => string | null][] = [
  [['checklist'], ({ checklist }) => checklist?.em ?? null],
  [['ocorrencia'], ({ ocorrencia }) => ocorrencia?.em ?? null],
  [['resumo', 'resumoEm', 'resumoMudadoEm'], ({ resumoEm, resumoMudadoEm }) => resumoMudadoEm ?? resumoEm ?? null],
  [['assinaturaResponsavel'], ({ assinaturaResponsavel: assinatura }) => assinatura?.em ?? null],
]

function juntarRespostas(lida: VisitaAoPosto | undefined, minha: VisitaAoPosto, guardada: VisitaAoPosto) {
  return Object.fromEntries(
    RESPOSTAS.flatMap(([campos, quando]) => {
      const naoMudou = (visita: VisitaAoPosto) =>
        campos.every(campo => iguais(visita[campo] || null, lida?.[campo] || null))
      const minhaVale = !naoMudou(minha) && (naoMudou(guardada) || (quando(minha) ?? '') > (quando(guardada) ?? ''))
      const vale = minhaVale ? minha : guardada
      return campos.flatMap(campo => (vale[campo] === undefined ? [] : [[campo, vale[campo]]]))
    }),
  ) as Partial<VisitaAoPosto>
}

function juntarVisita(lida: VisitaAoPosto | undefined, minha: VisitaAoPosto, guardada: VisitaAoPosto): VisitaAoPosto {
  if (iguais(minha, lida ?? null)) return guardada
  if (iguais(guardada, lida ?? null)) return minha
  const observacoes = juntarLista(lida?.observacoes, minha.observacoes, guardada.observacoes).sort(
    (a, b) => Date.parse(a.em) - Date.parse(b.em),
  )
  const juntada: VisitaAoPosto = {
    ...guardada,
    ...juntarPresenca(guardada, minha),
    ...juntarRespostas(lida, minha, guardada),
    obrigacoes: juntarObrigacoes(lida, minha, guardada),
    observacoes,
  }
  // Um aparelho disse que não houve nada sem saber do que o outro já tinha registrado.
  if (juntada.ocorrencia && observacoes.length) juntada.ocorrencia = { ...juntada.ocorrencia, resposta: 'sim' }
  return juntada
}

/**
 * As visitas de uma rota que a mesma pessoa faz com dois telefones: o que este mudou desde que as leu, por cima do que o
 * outro já gravou. A ordem em que chegam não conta.
 */
export function juntarVisitas(
  lidas: readonly VisitaAoPosto[],
  minhas: readonly VisitaAoPosto[],
  guardadas: readonly VisitaAoPosto[],
): VisitaAoPosto[] {
  const [lidaEm, minhaEm, guardadaEm] = [lidas, minhas, guardadas].map(
    visitas => new Map(visitas.map(visita => [visita.postoId, visita])),
  ) as [Map<string, VisitaAoPosto>, Map<string, VisitaAoPosto>, Map<string, VisitaAoPosto>]
  return [
    ...guardadas.map(guardada => {
      const minha = minhaEm.get(guardada.postoId)
      return minha ? juntarVisita(lidaEm.get(guardada.postoId), minha, guardada) : guardada
    }),
    // A que este aparelho tinha lido e já não está foi tirada: só volta se ele já lá tinha ido.
    ...minhas.filter(({ postoId, chegadaEm }) => !guardadaEm.has(postoId) && (chegadaEm || !lidaEm.has(postoId))),
  ]
}
